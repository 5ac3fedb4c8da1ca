// Levels from experience, and ranks from ranked points. A level is counted from 0 and shown from 1.
#pragma once
#include <cstdint>
#include <string>

struct RankTables {
  static constexpr int totalRankTiers = 4, levelsPerRankTier = 4, matchesPerRankLevelInName = 5;

  // Of the player, or of one class of bodies.
  static int GetRankForXP(std::int64_t xp, bool forClass = false);
  static std::int64_t XPForRank(int rank, bool forClass = false);
  static std::string GetRankName(int rank, bool forClass = false);

  static int RankedModeRankTier(float points);
  static int RankedModeRankTierLevel(float points);
  static int PointsAtNextLevel(float points);
  static std::string RankedModeRankName(float points);
};
