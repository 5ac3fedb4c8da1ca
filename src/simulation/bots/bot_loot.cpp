#include "bots/bot_loot.h"

#include "assembly/customized_part.h"
#include "bots/bot_loadout.h"
#include "catalogue/weapon.h"
#include "items/item_pickup.h"
#include "items/robot_items.h"
#include "robot/player.h"
#include "weapons/guns/car_gun.h"

static bool IsHandyGun(const PlayerCustomizable& part) {
  return part.customizationType == CustomizationType::Weapon &&
         BotsCanHandle(static_cast<const Weapon&>(part));
}

bool HasGun(const Player& robot) {
  return std::ranges::any_of(robot.carGuns, [](const CarGun* gun) { return IsHandyGun(*gun->weapon); });
}

// It drives on what it came with, and changes the rest for what players get later.
bool WantsPart(const Player& robot, const PlayerCustomizable& part) {
  if (part.customizationType != CustomizationType::Addon && !IsHandyGun(part)) return false;
  const CustomizedPart* slot = robot.Object().Find<RobotItems>()->SlotFor(part, AnySlot);
  if (!slot) return false;
  const PlayerCustomizable& fitted = *slot->playerCustomizable;
  const bool isUseless = part.customizationType == CustomizationType::Weapon && !IsHandyGun(fitted);
  return fitted.isNone() || isUseless || fitted.minLevel < part.minLevel;
}

void PickUpWantedPart(const Player& robot) {
  if (!ItemPickup::Instance) return;
  DroppedItem* item = ItemPickup::Instance->GetMostNearItemFromPoint(
      robot.Object().Position(), [&](const DroppedItem& one) { return WantsPart(robot, *one.customizable); },
      ItemPickup::ItemPickupRange);
  if (item) robot.Object().Find<RobotItems>()->PickedUpItem(*item);
}
