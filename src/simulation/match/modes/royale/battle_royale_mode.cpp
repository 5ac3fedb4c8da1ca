// Everybody against everybody within a border that closes in, with what lies about.
#include "base/log.h"
#include "base/random.h"
#include "bots/bot_loot.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "catalogue/weapon_data.h"
#include "environment/map_scene.h"
#include "items/item_pickup.h"
#include "items/robot_items.h"
#include "match/match_manager.h"
#include "match/modes/match_mode.h"
#include "match/modes/royale/map_border.h"
#include "network/rooms/room_client.h"
#include "objects/component_entry.h"
#include "physics/paths.h"
#include "robot/player.h"
#include "room/players.h"

class BattleRoyaleMode : public MatchMode {
  MEMBERS(BattleRoyaleMode);

 private:
  void Created() override;
  void LayOut() override;
  bool WaitsForPlayers() const override { return true; }
  float Countdown() const override { return 30; }
  bool FindsParts() const override { return true; }
  bool IsInPlay(Vector3 place) const override;
  float FightingRange() const override;
  void RoundRestarts(float) override { SpawnItemsAroundMap(); }
  std::optional<BotGoal> GoalFor(const Player& bot) const override;
  static void SpawnItemsAroundMap();
};

MATCH_MODE(BattleRoyale);

// What the master before had yet to spread is lost with it.
void BattleRoyaleMode::Created() {
  RoomClient::masterChanged.Subscribe(*this, [](int) {
    if (IsMasterClient() && MatchManager::MatchStartingSoon()) SpawnItemsAroundMap();
  });
}

// The border kills within a second, so it is fled before it comes, and what lies near it is left there.
bool BattleRoyaleMode::IsInPlay(Vector3 place) const {
  constexpr float SafeShare = 0.8f;
  const MapBorder* border = MapBorder::Instance;
  return !border || Distance(place, border->Object().Position()) < SafeShare * border->currentSize / 2;
}

// With only one life, bots let others be until the border leaves no room for that.
float BattleRoyaleMode::FightingRange() const {
  constexpr float AtFirst = 12, AtLast = 60;
  const float closed = MapBorder::Instance ? MapBorder::Instance->ShareClosed() : 1;
  return closed < 1 ? Blend(AtFirst, AtLast, closed) : NoLimit;
}

// All that a robot can be built of, guns first of all.
static std::vector<const PlayerCustomizable*> Loot() {
  constexpr int GunsForEachOther = 3;
  std::vector<const PlayerCustomizable*> loot;
  for (const auto kind : {CustomizationType::Weapon, CustomizationType::Addon, CustomizationType::Movement})
    for (const PlayerCustomizable* part : PlayerCustomizables::All(kind)) {
      const bool isGun = kind == CustomizationType::Weapon;
      if (!IsLoot(*part) || (isGun && static_cast<const Weapon*>(part)->closeRangeDamage)) continue;
      loot.insert(loot.end(), isGun ? GunsForEachOther : 1, part);
    }
  return loot;
}

void BattleRoyaleMode::SpawnItemsAroundMap() {
  constexpr int Tries = 600;
  constexpr float Above = 2;
  ItemPickup::Instance->DespawnAll();
  const std::vector<const PlayerCustomizable*> loot = Loot();
  if (!MapBorder::Instance || loot.empty()) return;
  for (int i = 0; i < Tries; i++) {
    const std::optional<Vector3> place = MapScene::Current()->DropPlace(1);
    if (!place) continue;
    const PlayerCustomizable& part = *OneOf(loot);
    ItemDrop drop{.part = part, .position = *place + Up * Above, .uniqueID = ItemPickup::GenerateRandomID()};
    if (part.customizationType == CustomizationType::Weapon) {
      const float charges =
          Chance().Real(1.5f, 2.5f) * static_cast<float>(static_cast<const Weapon&>(part).shotsPerCharge);
      drop.itemData = WeaponData{static_cast<int>(Round(charges))}.ToData();
    }
    ItemPickup::Instance->SpawnItem(drop);
  }
}

static float WayTo(Vector3 place, Vector3 from) {
  float way = 0;
  for (const Vector3 corner : Paths::Find(from, place).corners)
    way += Distance(std::exchange(from, corner), corner);
  return way;
}

// Nobody wins with a hammer, so a gun comes first. For more than that it doesn't cross half the map.
std::optional<BotGoal> BattleRoyaleMode::GoalFor(const Player& bot) const {
  constexpr float Nearby = 60;
  const bool hasGun = HasGun(bot);
  const DroppedItem* item = ItemPickup::Instance->GetMostNearItemFromPoint(
      bot.centerPosition, [&](const DroppedItem& one) { return WantsPart(bot, *one.customizable); },
      hasGun ? Nearby : ItemPickup::WholeMap);
  if (!item) return std::nullopt;
  // Where the way leads round, it would be out of reach after the first steps, and back in it after the next.
  if (hasGun && WayTo(item->Object().Position(), bot.centerPosition) > Nearby) return std::nullopt;
  return BotGoal{.place = item->Object().Position(),
                 .priority = hasGun ? GoalPriority::Objective : GoalPriority::Duty};
}

void BattleRoyaleMode::LayOut() {
  const MapScene* map = MapScene::Current();
  if (map && map->Places().border)
    MapBorder::Place(*map->Places().border, Object());
  else
    Log::WarnOnce("the map ", MatchManager::Instance->ThisScene, " has no border to close in");
}
