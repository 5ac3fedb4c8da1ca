// Factors that the backend sets for everybody. They come with the prices.
#pragma once
#include "base/members.h"

struct GlobalConfig {
  MEMBERS(GlobalConfig);
  FIELD(float, healthMultiplier) = 1;
  FIELD(float, topSpeedMultiplier) = 1;
  FIELD(float, accelerationMultiplier) = 1;
  FIELD(float, muzzleVelocityMultiplier) = 1;
  FIELD(float, jumpMultiplier) = 1;

  static GlobalConfig& Current();
};
