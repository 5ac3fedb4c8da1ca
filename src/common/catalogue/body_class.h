// Scout, assault and tank: what a class changes, and its ability.
#pragma once
#include <string>
#include <vector>

#include "base/members.h"
#include "catalogue/part_types.h"

struct ClassAbility {
  MEMBERS(ClassAbility);
  FIELD(float, abilityTime) = 1;
  FIELD(float, abilityTeamRadius) = 5;
  FIELD(float, abilityPower) = 1;
};

struct BodyClass {
  MEMBERS(BodyClass);
  FIELD(ClassType, classType){};
  FIELD(float, damageMultiplier) = 1;
  FIELD(float, ammoMultiplier) = 1;
  FIELD(float, speedMultiplier) = 1;
  FIELD(float, healthMultiplier) = 1;
  FIELD(std::string, abilityName);
  FIELD(std::string, abilityIcon);
  FIELD(float, requiredScoreToActivateAbility) = 0;
  FIELD(std::string, description);
  FIELD(std::string, statsDescription);
  FIELD(std::vector<ClassAbility>, abilityLevels);  // from level 0

  const ClassAbility& GetAbilityAtLevel(int level) const;  // the last row holds for all above it
};
