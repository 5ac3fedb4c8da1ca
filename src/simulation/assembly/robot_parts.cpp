/*
 * Gives the catalogue id of the part that a described robot has in a slot, with the body's default
 * for whatever the description leaves open.
 */
#include "assembly/robot_parts.h"

#include "catalogue/saved_loadout.h"

int RobotParts::IdFor(CustomizationType kind, int slot) const {
  const int standard = SavedLoadout::GetDefaultCustomizable(kind, slot, bodyType);
  // A list may be shorter than the robot has slots: with two weapons named, slots 0 and 1 take
  // those and slot 2 the default. Slots count from 0.
  const auto inList = [&](const auto& ids) { return slot < std::ssize(ids) ? int(ids[slot]) : standard; };
  switch (kind) {
    case CustomizationType::Body:
      return int(bodyType);
    case CustomizationType::Movement:
      return movementType ? int(*movementType) : standard;
    case CustomizationType::Turret:
      return turretType ? int(*turretType) : standard;
    case CustomizationType::Weapon:
      return inList(weapons);
    case CustomizationType::Addon:
      return inList(addons);
    case CustomizationType::Camo:
      return int(camo);
    case CustomizationType::Thruster:
      return int(thruster);
    case CustomizationType::Effects:
      return int(effect);
    case CustomizationType::Trail:
      return int(trail);
    default:
      return standard;
  }
}
