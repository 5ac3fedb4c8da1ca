/*
 * Checks the rules of rounds, overtime and team balance as plain functions, without a match or a
 * network. Each round is described by a row of scores, robots and time, from which a standing is
 * built. That standing is first asked whether the round is over, and if so, who has won and
 * whether the match ends with it.
 */
#include "match/round_rules.h"

#include <doctest/doctest.h>

#include "match/skill_balance.h"
#include "tuning/gamemode_settings.h"

// A digit is a living robot of that team, a or b a dead one of team 0 or 1. Ids count from 1.
static std::vector<Contender> Field(std::string_view robots, const std::vector<int>& kills) {
  // Kills may be listed for fewer robots than there are; the rest have 0. In "0b01" with {3, 7, 7,
  // 1}, robot 2 is dead, of team 1, and has 7 kills.
  std::vector<Contender> field;
  for (const char robot : robots)
    field.push_back({.playerID = int(field.size()) + 1,
                     .team = robot == '1' || robot == 'b',
                     .kills = field.size() < kills.size() ? kills[field.size()] : 0,
                     .isAlive = robot <= '1'});
  return field;
}

static GamemodeRules Rules(TeamType teamType, WinType winType, int pointsToWin, int roundCount = 1) {
  GamemodeRules rules;
  rules.teamType = teamType;
  rules.winType = winType;
  rules.pointsToWin = pointsToWin;
  rules.roundCount = roundCount;
  return rules;
}

TEST_CASE("a round is decided by its rules, scores, living robots and time") {
  // Where points shouldn't decide, the goal is set at 1000, out of reach of the scores in the
  // rows.
  const GamemodeRules ToPoints = Rules(TeamType::TwoTeams, WinType::PointsWon, 60),
                      MostKills = Rules(TeamType::FFA, WinType::TimeOut, 1000),
                      Rounds = Rules(TeamType::TwoTeams, WinType::PlayersEliminated, 5, 9),
                      LastOne = Rules(TeamType::FFA, WinType::PlayersEliminated, 1000);
  GamemodeRules Machines = Rules(TeamType::TwoTeams, WinType::PointsWon, 12);
  // When time runs out the machines, team 1, win even from behind, as at 3 to 2.
  Machines.cooperative = true;
  enum Verdict { GoesOn, EndsRound, EndsMatch };
  struct Row {
    std::string what;
    const GamemodeRules& rules;
    std::array<float, 2> scores;
    std::string robots;
    float timeRemaining;
    Verdict verdict;
    // The winner is a team number in team modes but a player's id in a free-for-all. The rounds
    // played don't include the one being decided: at 4 to 1 five are over and this is the sixth.
    int winner = NoWinner, roundsPlayed = 0;
    std::vector<int> kills{};
    // A minute is well past the time in which robots still come in; the row with 2.9 seconds lies
    // within it.
    float timeSinceStart = 60;
  };
  // With both at the goal, team 0 wins even at 60 to 61. In the ninth and last round, 4 to 3
  // becomes 4 to 4 and nobody wins, while 4 to 2 becomes 4 to 3 and team 0 does.
  const Row rows[] = {
      {"just short of the goal", ToPoints, {59, 40}, "ab", 9, GoesOn},
      {"at the goal", ToPoints, {40, 60}, "01", 9, EndsMatch, 1},
      {"both at the goal", ToPoints, {60, 61}, "01", 9, EndsMatch, 0},
      {"ahead when time is up", ToPoints, {10, 10.4f}, "01", 0, EndsMatch, 1},
      {"level when time is up", ToPoints, {2, 2}, "00b", 0, EndsMatch},
      {"machines still stand when time is up", Machines, {3, 2}, "01", 0, EndsMatch, 1},
      {"most kills, the first of equals", MostKills, {}, "0b01", 0, EndsMatch, 2, 0, {3, 7, 7, 1}},
      {"nobody has a kill", MostKills, {}, "01", 0, EndsMatch},
      {"kills end nothing", MostKills, {}, "01", 9, GoesOn, NoWinner, 0, {5000, 0}},
      {"a side is wiped out", Rounds, {}, "aa1b", 9, EndsRound, 1},
      {"the last of both sides fall together", Rounds, {}, "aabb", 9, EndsRound},
      {"not while robots come in", Rounds, {}, "aa1b", 9, GoesOn, NoWinner, 0, {}, 2.9f},
      {"more are left at the end", Rounds, {}, "00011", 0, EndsRound, 0},
      {"as many are left", Rounds, {}, "00a11", 0, EndsRound},
      {"the fifth round won", Rounds, {4, 1}, "0b", 9, EndsMatch, 0, 5},
      {"the last round evens it", Rounds, {4, 3}, "a1", 9, EndsMatch, NoWinner, 8},
      {"the last round is not enough", Rounds, {4, 2}, "a1", 9, EndsMatch, 0, 8},
      {"the last one standing, at level scores", LastOne, {1, 1}, "ab0", 9, EndsMatch, 3},
      {"the last two fall together", LastOne, {}, "ab", 9, EndsMatch},
      {"two of one team number fight on", LastOne, {}, "0b0", 9, GoesOn},
      {"the last rival has left the room", LastOne, {}, "0", 9, EndsMatch, 1},
  };
  for (const Row& row : rows) {
    INFO(row.what);
    const Standing standing{row.scores,        row.rules.pointsToWin, row.roundsPlayed,
                            row.timeRemaining, row.timeSinceStart,    Field(row.robots, row.kills)};
    CHECK(IsRoundOver(row.rules, standing) == (row.verdict != GoesOn));
    // A round that goes on has no outcome to ask for.
    if (row.verdict == GoesOn) continue;
    const RoundOutcome outcome = DecideRound(row.rules, standing);
    CHECK(outcome.endsMatch == (row.verdict == EndsMatch));
    CHECK(outcome.winner == row.winner);
  }
}

TEST_CASE("overtime is due when both teams are close to the goal") {
  GamemodeRules rules;
  rules.winType = WinType::PointsWon;
  rules.doOvertime = true;
  rules.overtimeWithinLastPointsPercent = 0.25f;
  rules.newTotalPointsWhenOvertimePercent = 1.25f;
  // The last quarter of 100 begins at 75, and both must be beyond it: 76 is enough, 75 is not.
  CHECK(OvertimeGoal(rules, {76, 99}, 100) == 125);
  CHECK(!OvertimeGoal(rules, {75, 99}, 100));
  // 50 times 1.25 is 62.5, cut down to 62.
  CHECK(OvertimeGoal(rules, {49, 49}, 50) == 62);
  // 1.25 would be cut down to 1, which is no new goal.
  CHECK(!OvertimeGoal(rules, {1, 1}, 1));
  rules.doOvertime = false;
  CHECK(!OvertimeGoal(rules, {99, 99}, 100));
}

TEST_CASE("the pair that changes sides is the one that evens the teams best") {
  using Swap = std::pair<size_t, size_t>;
  // The sides stand at 250 and 90. Changing 90 for 10 brings both to 170.
  CHECK(FairestSwap({100, 60, 90}, {10, 50, 30}, 20) == Swap{2, 0});
  // Of 30 against 140, changing 10 for 50 leaves a gap of 30. So would 20 for 90, but that would
  // put the other side ahead.
  CHECK(FairestSwap({10, 20}, {50, 90}, 20) == Swap{0, 0});
  // 110 against 75 is left as it is, though a swap could bring the gap from 35 down to 5.
  CHECK(!FairestSwap({60, 50}, {40, 35}, 20));
  CHECK(!FairestSwap({100}, {0}, 20));
  CHECK(!FairestSwap({100, 10}, {10, 10}, 20));  // it would only turn the lead round
  // An empty side has nobody to give in return.
  CHECK(!FairestSwap({100, 100}, {}, 20));
}
