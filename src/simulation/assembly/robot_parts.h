// A whole robot by the names of its parts, as scenes and tests write it.
#pragma once
#include <optional>
#include <vector>

#include "base/members.h"
#include "catalogue/part_types.h"

// What is not named is what the body comes with.
struct RobotParts {
  MEMBERS(RobotParts);
  FIELD(BodyType, bodyType){};
  FIELD(std::optional<MovementType>, movementType){};
  FIELD(std::optional<TurretType>, turretType){};
  FIELD(std::vector<WeaponType>, weapons){};  // by slot
  FIELD(std::vector<AddonType>, addons){};
  FIELD(CamoType, camo){};
  FIELD(ThrusterType, thruster){};
  FIELD(EffectType, effect){};
  FIELD(TrailType, trail){};

  int IdFor(CustomizationType kind, int slot) const;
};
