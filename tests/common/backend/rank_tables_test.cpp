/*
 * Pins the conversion between experience and rank in both directions, and the name, tier and next
 * threshold of ranked points. Expected values are written out as literals, so a changed table
 * entry fails here instead of quietly moving accounts to another level. Both tests also go outside
 * the tables, where the lookups must still return a value.
 */
#include "backend/account/rank_tables.h"

#include <doctest/doctest.h>

TEST_CASE("levels begin at the experience that accounts have always needed") {
  struct Row {
    bool forClass;
    int rank;
    std::int64_t xp;
  };
  for (const Row row : {Row{false, 1, 1398},
                        {false, 2, 2378},
                        {false, 65, 2604792},
                        {false, 199, 33740480},
                        {true, 1, 16500},
                        {true, 9, 906474}}) {
    CAPTURE(row.rank);
    CHECK(RankTables::XPForRank(row.rank, row.forClass) == row.xp);
    CHECK(RankTables::GetRankForXP(row.xp, row.forClass) == row.rank);
    // A threshold is inclusive: 1398 gives rank 1, while 1397 still gives rank 0.
    CHECK(RankTables::GetRankForXP(row.xp - 1, row.forClass) == row.rank - 1);
  }
  CHECK(RankTables::GetRankForXP(-5) == 0);
  CHECK(RankTables::GetRankForXP(std::int64_t{1} << 40) == 199);
  CHECK(RankTables::XPForRank(500) == 33740480);
  // Names run one ahead of the rank, so rank 199 is shown as 200.
  CHECK(RankTables::GetRankName(199) == "200");
  CHECK(RankTables::GetRankName(200) == "MAX");
  CHECK(RankTables::GetRankName(10, true) == "MAX");
}

TEST_CASE("ranked points have a name, a tier and a next step, also beyond the table") {
  struct Row {
    float points;
    std::string name;
    int tier, level, next;
  };
  for (const Row& row : {Row{4.9f, "Bronze I", 0, 0, 5},
                         {5, "Bronze II", 0, 1, 10},
                         {20, "Silver I", 1, 0, 25},
                         {77, "Diamond IV", 3, 3, 79},
                         {1e20f, "Diamond IV", 3, 3, 79},
                         {-9, "Bronze I", 3, 3, 79}}) {
    CAPTURE(row.points);
    CHECK(RankTables::RankedModeRankName(row.points) == row.name);
    CHECK(RankTables::RankedModeRankTier(row.points) == row.tier);
    CHECK(RankTables::RankedModeRankTierLevel(row.points) == row.level);
    CHECK(RankTables::PointsAtNextLevel(row.points) == row.next);
  }
}
