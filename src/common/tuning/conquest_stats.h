// What a side gains and loses by holding conquest points.
#pragma once
#include <string>
#include <vector>

#include "base/enumeration.h"
#include "tuning/updatable_scriptable.h"

ENUMERATION(ConquestPerkType, PlayerHealth, GunShotsBeforeOverheat, RespawnDelay, GunAmmo, HealthRegenDelay,
            HealthRegenSpeed);

struct ConquestPerk {
  MEMBERS(ConquestPerk);
  FIELD(ConquestPerkType, perkType){};
  FIELD(bool, showInHUD) = true;
  FIELD(float, percentage) = 1;    // a factor
  FIELD(std::string, perkString);  // [x] is the amount, [y] one of the two words
  FIELD(std::string, moreString) = "more";
  FIELD(std::string, lessString) = "less";
};

struct ConquestLevel {
  MEMBERS(ConquestLevel);
  FIELD(float, percentageOfPointsCaptured) = 0;  // a share
  FIELD(std::vector<ConquestPerk>, perks);
};

struct ConquestStats : UpdatableScriptable {
  MEMBERS(ConquestStats, UpdatableScriptable);
  FIELD(std::vector<ConquestLevel>, conquestLevels);

  int GetConquestLevel(int pointsOwned, int pointsOnMap) const;         // -1 below the first
  std::vector<ConquestPerk> GetConquestPerksForLevel(int level) const;  // with those of the levels below
  float FactorAtLevel(ConquestPerkType perk, int level) const;
};
