// Armour, gadgets and the like as the catalogue describes them.
#pragma once
#include <string>

#include "catalogue/player_customizable.h"

struct Movement;

struct Addon : PlayerCustomizable {
  MEMBERS(Addon, PlayerCustomizable);
  FIELD(AddonType, TypeOfAddon){};
  FIELD(int, usesPerLife) = 0;
  FIELD(int, maxUsesAtATime) = -1;  // -1: no limit
  FIELD(float, timeBetweenUses) = 0;
  FIELD(float, timeBetweenUseReload) = 0;
  FIELD(float, multiplierWheels) = 1;
  FIELD(float, multiplierLegs) = 1;
  FIELD(float, multiplierWings) = 1;
  FIELD(float, multiplierHeli) = 1;
  FIELD(std::string, spawnGameObject);  // the template of its effect
  FIELD(std::string, audioToPlayWhenReady);

  float GetMovementMult(const Movement& movement) const;
};
