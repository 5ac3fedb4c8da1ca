#include "bots/bot_loot.h"

#include "assembly/customized_part.h"
#include "bots/bot_loadout.h"
#include "catalogue/weapon.h"
#include "items/item_pickup.h"
#include "items/robot_items.h"
#include "robot/player.h"
#include "weapons/guns/car_gun.h"

// Players get the better parts later. Each bot has its lasting tastes as well, or all would end up with the
// same two guns.
static float WorthTo(const Player& robot, const PlayerCustomizable& part) {
  constexpr float LevelsForTaste = 12;
  const float taste = std::fmod(robot.playerID * 0.618f + part.customizationID * 0.37f, 1.f);
  return static_cast<float>(part.minLevel) + LevelsForTaste * taste;
}

static bool IsHandyGun(const PlayerCustomizable& part) {
  return part.customizationType == CustomizationType::Weapon &&
         BotsCanHandle(static_cast<const Weapon&>(part));
}

bool HasGun(const Player& robot) {
  return std::ranges::any_of(robot.carGuns, [](const CarGun* gun) { return IsHandyGun(*gun->weapon); });
}

// It drives on what it came with, and changes the rest for what it likes better.
bool WantsPart(const Player& robot, const PlayerCustomizable& part) {
  if (part.customizationType != CustomizationType::Addon && !IsHandyGun(part)) return false;
  const CustomizedPart* slot = robot.Object().Find<RobotItems>()->SlotFor(part, AnySlot);
  if (!slot) return false;
  const PlayerCustomizable& fitted = *slot->playerCustomizable;
  const bool isUseless = part.customizationType == CustomizationType::Weapon && !IsHandyGun(fitted);
  return fitted.isNone() || isUseless || WorthTo(robot, fitted) < WorthTo(robot, part);
}

void PickUpWantedPart(const Player& robot) {
  if (!ItemPickup::Instance) return;
  DroppedItem* item = ItemPickup::Instance->GetMostNearItemFromPoint(
      robot.Object().Position(), [&](const DroppedItem& one) { return WantsPart(robot, *one.customizable); },
      ItemPickup::ItemPickupRange);
  if (item) robot.Object().Find<RobotItems>()->PickedUpItem(*item);
}
