/*
 * Decides what a destroyed robot leaves, in one of two ways. Where the mode has robots find their
 * parts, the master alone picks random ways and ids and sends each part to all through RobotItems.
 * Elsewhere each machine drops the gun in hand and the addons for itself, with nothing sent, so
 * the ids must come from values that all share.
 */
#include "items/lost_parts.h"

#include "assembly/player_customization.h"
#include "base/easing.h"
#include "base/random.h"
#include "base/text.h"
#include "catalogue/player_customizable.h"
#include "catalogue/weapon_data.h"
#include "items/item_pickup.h"
#include "items/robot_items.h"
#include "match/modes/match_mode.h"
#include "robot/player.h"
#include "room/players.h"
#include "weapons/guns/car_gun.h"

namespace {
Vector3 PlaceOf(const CustomizedPart& slot, const Player& robot) {
  return slot.spawnedObject ? slot.spawnedObject->Position() : robot.centerPosition;
}

// Where robots live off what they find, it lies there for all until somebody takes it.
void LeaveLoot(const Player& robot) {
  constexpr float Speed = 5;
  RobotItems* items = robot.Object().Find<RobotItems>();
  for (const CustomizedPart* slot : robot.playerCustomization->Slots()) {
    const PlayerCustomizable& part = *slot->playerCustomizable;
    if (!items || !IsLoot(part) || part.customizationType == CustomizationType::Movement) continue;
    const Vector3 way = Chance().InSphere() * Speed;
    // A gun takes the shots left in its charge along, so that its finder does not get them anew.
    const auto* gun = dynamic_cast<const CarGun*>(slot);
    items->DropItem(
        {.part = part,
         .position = PlaceOf(*slot, robot),
         .velocity = {way.x, std::fabs(way.y), way.z},
         .uniqueID = ItemPickup::GenerateRandomID(),
         .itemData = gun ? WeaponData{gun->shotsRemainingInCharge}.ToData() : std::vector<Value>()});
  }
}

void Lose(const CustomizedPart& slot, const Player& robot, Vector3 velocity, ItemPickup& items) {
  if (slot.playerCustomizable->isNone()) return;
  // Machines may differ about which gun was in hand, but only one is lost.
  const bool isGun = slot.customizationType == CustomizationType::Weapon;
  // Player 7 in life 2 gives "lost 7 2 gun", or "lost 7 2 1" for the addon in slot 1. The gun's
  // slot stays out of the id, since machines may disagree on it.
  items.Drop({.part = *slot.playerCustomizable,
              .position = PlaceOf(slot, robot),
              .velocity = velocity,
              .uniqueID = Text("lost ", robot.playerID, " ", robot.respawnID, " ",
                               isGun ? "gun" : Text(slot.slotNumber)),
              .localOnly = true,
              .slotNumber = slot.slotNumber});
}
}  // namespace

void DropPartsOf(const Death& death, ItemPickup& items) {
  constexpr float MostFromRobot = 12, FromHit = 5, Rise = 4;
  const Player& robot = death.victim;
  if (!robot.hasMovedToSpawnPoint) return;
  if (MatchMode::Current().FindsParts()) {
    // With every machine doing this, each part would lie there once per machine, under different
    // random ids.
    if (IsMasterClient()) LeaveLoot(robot);
    return;
  }
  // A robot at speed 30 passes on only 12 of it, and the rise of 4 comes on top.
  const Vector3 swing = Toward({}, robot.lastVelocity, MostFromRobot) + Up * Rise;
  // Also where nobody here saw it: any machine may be the master by the time that somebody wants them.
  Lose(*robot.ActiveCarGun(), robot, swing, items);
  // The hit point is kept relative to the robot, so it is turned into a place in the world before
  // addons fly away from it.
  const Vector3 hit = robot.Object().ToWorld(robot.lastLocalHitPoint);
  for (const CustomizedPart* slot : robot.playerCustomization->Slots())
    if (slot->customizationType == CustomizationType::Addon)
      Lose(*slot, robot, swing + Unit(PlaceOf(*slot, robot) - hit) * FromHit, items);
}
