/*
 * Finds levels by searching tables of experience thresholds, and ranks by dividing ranked points.
 * The tables are built once, at first use, and the functions for experience all go through
 * Thresholds, so they agree on the limits.
 */
#include "backend/account/rank_tables.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>

constexpr int RankedLevels = RankTables::totalRankTiers * RankTables::levelsPerRankTier;
// The last point of the top level: 4 * 4 * 5 - 1 = 79, and 79 / 5 = 15. With 80 the level would be
// 16, past the last tier name.
constexpr int MostRankedPoints = RankedLevels * RankTables::matchesPerRankLevelInName - 1;

// Accounts have their levels by these very roundings: single precision, rounded once.
static float Power(float base, float exponent) {
  return static_cast<float>(std::pow(double{base}, double{exponent}));
}

static std::span<const std::int64_t> Thresholds(bool forClass) {
  // Each threshold builds on the one before: level 1 takes 398 + 1000 = 1398, level 2 another 980,
  // so 2378.
  static const auto ranks = [] {
    std::array<std::int64_t, 200> table{};
    for (size_t i = 1; i < table.size(); i++)
      table[i] = static_cast<std::int64_t>(Power(100.f * i, 1.3f) + (i == 1 ? 1000.f : table[i - 1]));
    return table;
  }();
  // These don't add up: level 1 takes 16500, and each further one about 1.65 times the last.
  static const auto ranksClasses = [] {
    std::array<std::int64_t, 10> table{};
    for (size_t i = 1; i < table.size(); i++) table[i] = static_cast<std::int64_t>(Power(1.65f, i) * 10000);
    return table;
  }();
  if (forClass) return ranksClasses;
  return ranks;
}

int RankTables::GetRankForXP(std::int64_t xp, bool forClass) {
  const auto table = Thresholds(forClass);
  // The entry before the first threshold above xp is the level reached: 1398 gives 1, 1397 gives
  // 0. Negative xp would give -1, hence the max.
  return std::max<int>(0, std::ranges::upper_bound(table, xp) - table.begin() - 1);
}

std::int64_t RankTables::XPForRank(int rank, bool forClass) {
  const auto table = Thresholds(forClass);
  return table[std::clamp<int>(rank, 0, table.size() - 1)];
}

std::string RankTables::GetRankName(int rank, bool forClass) {
  return rank >= std::ssize(Thresholds(forClass)) ? "MAX" : std::to_string(rank + 1);
}

static int LevelOf(float points) {
  // Written this way round so that NaN gives 0 as well.
  if (!(points >= 0)) return 0;
  return static_cast<int>(std::min<float>(points, MostRankedPoints)) / RankTables::matchesPerRankLevelInName;
}

// Points outside the table count as its last entry, also those below it.
static int ListedLevelOf(float points) {
  return points >= 0 ? LevelOf(points) : RankedLevels - 1;
}

int RankTables::RankedModeRankTier(float points) {
  return ListedLevelOf(points) / levelsPerRankTier;
}

int RankTables::RankedModeRankTierLevel(float points) {
  return ListedLevelOf(points) % levelsPerRankTier;
}

int RankTables::PointsAtNextLevel(float points) {
  // 12 points are level 2, so the next begins at 15. On the top level 80 is cut to 79.
  return std::min((ListedLevelOf(points) + 1) * matchesPerRankLevelInName, MostRankedPoints);
}

std::string RankTables::RankedModeRankName(float points) {
  constexpr const char* Tiers[totalRankTiers] = {"Bronze ", "Silver ", "Gold ", "Diamond "};
  constexpr const char* Numerals[levelsPerRankTier] = {"I", "II", "III", "IV"};
  const int level = LevelOf(points);
  return std::string(Tiers[level / levelsPerRankTier]) + Numerals[level % levelsPerRankTier];
}
