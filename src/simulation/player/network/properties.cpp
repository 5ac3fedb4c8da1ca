// What the owner's properties in the room say about a robot, and what is written there. The room's table of
// rights has seen to who wrote a key; whether its value makes sense is asked here.
#include "assembly/player_customization.h"
#include "base/clock.h"
#include "base/log.h"
#include "catalogue/addon.h"
#include "catalogue/body.h"
#include "catalogue/body_class.h"
#include "catalogue/loadout_keys.h"
#include "catalogue/player_customizables.h"
#include "match/match_manager.h"
#include "network/rooms/room_client.h"
#include "network/rooms/room_messages.h"
#include "player/team_switch.h"
#include "robot/player.h"
#include "robot/simple_car_controller.h"
#include "room/players.h"
#include "tuning/gamemodes.h"
#include "weapons/guns/car_gun.h"

namespace {
// Far beyond any match, and low enough that sums of them don't overflow.
constexpr int HighestCount = 10'000'000;
constexpr float HighestHealth = 1e6f;
constexpr float LoadoutArrivesWithin = 2;  // seconds after a respawn
constexpr float FittedWithin = 6;          // seconds after it was picked up
constexpr std::string_view PartHealthPrefix = "health_";

template <class T>
std::optional<T> Sound(const Player& player, const Properties& properties, std::string_view key, T least,
                       T most) {
  if (!properties.Has(key)) return std::nullopt;
  const std::optional<T> value = properties.Find<T>(key);
  if (value && *value >= least && *value <= most) return value;
  Log::WarnOnce("ignored from member ", player.playerID, ": the property ", Quoted(key));
  return std::nullopt;
}

void TakeAccountFacts(Player& player, const Properties& changed) {
  player.xp = Sound<std::int64_t>(player, changed, "xp", 0, INT64_MAX).value_or(player.xp);
  player.matchWins = Sound(player, changed, "matchWins", 0, HighestCount).value_or(player.matchWins);
  player.classXP = changed.Read("class_xp", player.classXP);
}

void TakeVitals(Player& player, const Properties& changed) {
  const bool wasAlive = player.IsAlive();
  player.health = Sound(player, changed, "health", -HighestHealth, HighestHealth).value_or(player.health);
  player.shield = Sound(player, changed, "shield", -HighestHealth, HighestHealth).value_or(player.shield);
  if (changed.Has("health") || changed.Has("shield")) {
    const float told = player.health + player.shield;
    player.hasGrown = told > std::exchange(player.toldByMaster, told);
  }
  if (!wasAlive && player.IsAlive()) player.timeLastRespawned = Clock::Now();
}

void TakeCounters(Player& player, const Properties& changed, const Properties& all) {
  // The room has none yet where it refuses the first, from a master that has just lost its role.
  const auto take = [&](std::string_view key, int& count, int least) {
    if (changed.Has(key))
      count = all.Has(key) ? Sound(player, all, key, least, HighestCount).value_or(count) : least;
  };
  take("kills", player.kills, 0);
  take("deaths", player.deaths, 0);
  take("killstreak", player.killstreak, 0);
  take("burnerPlayerID", player.burnerPlayerID, -1);

  int score = player.score;
  take("score", score, 0);
  player.SetScore(score);
}

// What the master writes, it has taken already: a difference there is the owner's wish.
void TakeTeam(Player& player, const Properties& all) {
  const int wanted = Sound(player, all, "team", NoTeam, AlienTeam).value_or(player.team);
  if (wanted == player.team) return;
  const bool isRefused = IsMasterClient() && player.team != NoTeam &&
                         (wanted == NoTeam ? player.hasSpawned : WhyNoTeamSwitch(player) != nullptr);
  if (isRefused) return player.PublishTeam(player.team);
  player.team = wanted;
  player.refreshTeam = true;
}

// In the order of the slots, since the body says how the other parts look. Says whether any is new.
bool FitParts(PlayerCustomization& slots, const Properties& changed) {
  bool isChanged = false;
  for (const CustomizedPart* slot : slots.Slots()) {
    const auto entry = changed.find(
        LoadoutKeys::GetIdentifierKeyWithSlotForProperties(slot->customizationType, slot->slotNumber));
    if (entry == changed.end() || entry->second.As<int>() == slot->playerCustomizable->customizationID)
      continue;
    if (slots.FitFromProperty(entry->first, entry->second))
      isChanged = true;
    else
      Log::WarnOnce("ignored from member ", slots.player->playerID, ": the part ", Quoted(entry->first));
  }
  return isChanged;
}

// Parts change with a respawn, or where they lie about to be picked up. At any other time, changing them
// must not be a way to heal.
void SuitVitalsToNewParts(Player& player, bool hasNewChassis) {
  const bool isArriving = Clock::Since(player.timeLastRespawned) < LoadoutArrivesWithin;
  const bool hasFoundIt = Clock::Since(player.timeLastFoundChassis) < FittedWithin;
  if (isArriving || (hasNewChassis && (hasFoundIt || player.IsSimulatedHere()))) {
    player.timeLastFoundChassis = -FittedWithin;
    return player.SetMaxHealth();
  }
  player.health = std::min(player.health, player.maxHealthCached);
  player.shield = std::min(player.shield, player.maxShieldCached);
  player.PublishVitals();
}

void TakeParts(Player& player, const Properties& changed) {
  PlayerCustomization& slots = *player.playerCustomization;
  const std::pair chassis{player.body, player.movement};
  const bool hasNewParts = FitParts(slots, changed);
  player.countOfRegen = slots.GetCountOfPartsOfTypeOnVehicle(PlayerCustomizables::Get(AddonType::Regen));
  player.countOfRadar = slots.GetCountOfPartsOfTypeOnVehicle(PlayerCustomizables::Get(AddonType::Radar));
  if (!hasNewParts) return;

  player.FinishAssembly();
  player.carController->SetCarEnabled(player.carController->IsEnabled());
  player.SetVisible(player.visible);
  if (player.ActiveCarGun()->weaponType != player.activeWeaponType || !player.ActiveCarGun()->enabledForUse)
    player.EquipWeapon(player.activeCarGunIndex, 0);
  if (IsMasterClient() && player.IsAlive())
    SuitVitalsToNewParts(player, chassis != std::pair{player.body, player.movement});
}

bool HasKeyThatBegins(const Properties& properties, std::string_view prefix) {
  const auto entry = properties.lower_bound(prefix);
  return entry != properties.end() && entry->first.starts_with(prefix);
}

void TakeLoadout(Player& player, const Properties& changed, const Properties& all, bool isMastersWord) {
  constexpr std::string_view PartPrefix = "customization_";
  for (const auto& [key, value] : changed)
    if (!key.starts_with(PartPrefix)) player.playerCustomization->FitFromProperty(key, value);  // sub-options
  if (HasKeyThatBegins(changed, PartPrefix)) {
    for (const auto& [key, value] : changed) player.newParts.Change(key, value);
    // Who changes them more often makes nobody else work more.
    if (std::exchange(player.frameOfLastFitting, Clock::FrameNumber()) != Clock::FrameNumber())
      player.FitNewParts();
  }
  if (HasKeyThatBegins(changed, "acc_")) player.playerCustomization->ReadAccessories(all);
  if (changed.Has("color")) player.RefreshCamoEtc();

  for (const auto& [key, value] : changed) {
    if (!key.starts_with(PartHealthPrefix)) continue;
    const std::optional<int> index = NumberIn<int>(key.substr(PartHealthPrefix.size()));
    const std::optional<float> health = Sound(player, changed, key, -HighestHealth, HighestHealth);
    if (index && health) player.TakePartHealth(*index, *health, isMastersWord);
  }
}
}  // namespace

void Player::RefreshChangedProperties(const Properties& changed, int writer) {
  if (!OwnerMember()) return;
  const Properties& all = RoomClient::PropertiesOf(playerID);
  TakeAccountFacts(*this, changed);
  // The master's own values are newer than any that come back to it.
  if (!IsMasterClient()) TakeVitals(*this, changed);
  TakeTeam(*this, all);
  TakeCounters(*this, changed, all);
  TakeLoadout(*this, changed, all, writer == RoomClient::MasterId() && !IsMasterClient());
  if (changed.Has("abilities_in_use")) LoadAbilitiesInUse();
}

void Player::FitNewParts() {
  if (!newParts.empty()) TakeParts(*this, std::exchange(newParts, {}));
}

void Player::Publish(const Properties& changes) const {
  if (const RoomMember* owner = OwnerMember()) RoomClient::SetMemberProperties(owner->id, changes);
}

void Player::PublishVitals() {
  if (IsMasterClient()) Publish({{"health", health}, {"shield", shield}});
}

void Player::SetScore(int newScore) {
  const int before = std::exchange(score, newScore), gain = newScore - before;
  if (newScore <= 0) {
    // What was earned while the match waited for players is no part of it.
    if (before > 0) scoreForClasses = {}, pointsForMatch.clear();
    return;
  }
  if (isMine && gain < 0) Log::Info("DELTA ", gain, " BEFORE ", before, " NOW ", newScore);
  scoreForClasses[int(body->bodyClass->classType)] += gain;
  if (gain > 0 && team != NoTeam && IsMasterClient() && MatchManager::Instance &&
      MatchManager::MatchInProgress() && Gamemodes::CurrentGamemode().winsWithXP)
    MatchManager::Instance->AddPoints(team, static_cast<float>(gain));
}

void Player::PublishScore(int newScore) {
  SetScore(newScore);
  Publish({{"score", score}});
}

void Player::PublishKillstreak(int streak) {
  killstreak = streak;
  if (IsMasterClient()) Publish({{"killstreak", streak}});
}

void Player::PublishBurner(int burnerID) {
  if (std::exchange(burnerPlayerID, burnerID) != burnerID && IsMasterClient())
    Publish({{"burnerPlayerID", burnerID}});
}

static void FollowProperties(int member, const Properties& changed, int writer) {
  if (Player* robot = Players::Find(member)) robot->RefreshChangedProperties(changed, writer);
}

static struct PropertyFollower : Trackable {
  PropertyFollower() { RoomClient::memberPropertiesChanged.Subscribe(*this, FollowProperties); }
} propertyFollower;
