// Sub-options: a gun's sight and perks, a class's perks, the set-up of wheels.
#pragma once
#include <string>

#include "base/space.h"
#include "catalogue/option_types.h"
#include "catalogue/part_types.h"
#include "catalogue/stats_change.h"

struct PlayerCustomizable;

struct Customization {
  MEMBERS(Customization);
  FIELD(std::string, name);
  FIELD(std::string, description);
  FIELD(std::string, icon);
  FIELD(Color, iconColor);
  FIELD(int, customizationID) = 0;  // within its kind; content writes the name
  FIELD(int, cost) = 0;
  FIELD(bool, costsGold) = false;
  FIELD(int, minBodyClassLevel) = 0;
  FIELD(bool, enabledForUse) = true;
  FIELD(bool, human) = false;
  FIELD(bool, alien) = false;
  int customizationType = 0;  // the number of its kind, such as Sight

  std::string FullIdentifier(const PlayerCustomizable& part) const;  // as accounts list it
};

struct WeaponCustomization : Customization {
  MEMBERS(WeaponCustomization, Customization);
  FIELD(WeaponCustomizationType, weaponCustomizationType){};
  FIELD(float, adsFOV) = 0;              // of a sight at full zoom, where that is narrower than usual
  FIELD(std::string, zoomAmountString);  // what the shop calls that
  FIELD(WeaponStats, stats);
};

struct BodyClassCustomization : Customization {
  MEMBERS(BodyClassCustomization, Customization);
  FIELD(BodyClassCustomizationType, bodyClassCustomizationType){};
  FIELD(ClassType, classType){};
  FIELD(BodyStats, stats);
};

struct MovementCustomization : Customization {
  MEMBERS(MovementCustomization, Customization);
  FIELD(MovementCustomizationType, movementCustomizationType){};
};
