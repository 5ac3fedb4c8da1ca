// What a side has from the conquest points that it holds.
#pragma once
#include "tuning/conquest_stats.h"

int ConquestLevelOf(int team);  // -1 below the first, and in modes without points
// A factor; 1 where the side has no such perk.
float GetStatsForPerk(ConquestPerkType perk, int team);
std::string GetPerkString(const ConquestPerk& perk);  // a translated line of a list
