// The kinds of hit box on a robot, and how much a hit on each hurts.
#pragma once
#include <vector>

#include "base/enumeration.h"
#include "base/members.h"

ENUMERATION(PartType, Body, Wheel, Gun, ShootThrough, Engine, FallOff, StayWhenDestroyed, Antenna, Legs, Weak,
            VeryWeak, Strong, VeryStrong);

struct PartInfo {
  MEMBERS(PartInfo);
  FIELD(PartType, partType){};
  FIELD(float, damageMultiplier) = 1;
};

struct PlayerPartStats {
  MEMBERS(PlayerPartStats);
  FIELD(std::vector<PartInfo>, partInfos);

  PartInfo GetPartInfo(PartType type) const;  // the first row stands in for a kind that has none
  static PlayerPartStats& Current();
};
