/*
 * Judges a round from the rules and a Standing, without touching the match itself. IsRoundOver
 * says when to stop, by the clock or by an outright win; DecideRound then names the winner, and
 * whether the match ends with the round. Both rest on TeamAtGoal, so they agree on what winning
 * is. OvertimeGoal stands apart and only offers a higher goal.
 */
#include "match/round_rules.h"

#include <algorithm>

#include "base/space.h"
#include "tuning/gamemode_settings.h"

namespace {
constexpr float OpeningGrace = 3;  // until all robots have come in

bool IsToLastRobot(const GamemodeRules& rules) {
  return rules.winType == WinType::PlayersEliminated;
}

std::array<float, 2> LivingOf(const Standing& standing) {
  std::array<float, 2> living{};
  for (const Contender& one : standing.contenders) living[one.team != 0] += one.isAlive;
  return living;
}

// With two teams and elimination, a side wins once the other has nobody left; if both are wiped
// out, LeaderOf sees a tie and nobody wins. Otherwise scores decide, and team 0 is asked first.
int TeamAtGoal(const GamemodeRules& rules, const Standing& standing) {
  if (IsToLastRobot(rules) && rules.teamType == TeamType::TwoTeams) {
    const std::array living = LivingOf(standing);
    return std::ranges::min(living) > 0 ? NoWinner : LeaderOf(living);
  }
  for (const int team : {0, 1})
    if (standing.scores[team] >= static_cast<float>(standing.pointsToWin)) return team;
  return NoWinner;
}

// By kills, a tie goes to whoever comes first in the list, and without any kill there is no
// winner.
int BestPlayer(const GamemodeRules& rules, const Standing& standing) {
  int best = NoWinner, mostKills = 0;
  for (const Contender& one : standing.contenders)
    if (IsToLastRobot(rules) ? one.isAlive : one.kills > mostKills) {
      best = one.playerID;
      mostKills = one.kills;
    }
  return best;
}

RoundOutcome DecideInSeries(const GamemodeRules& rules, const Standing& standing) {
  int team = TeamAtGoal(rules, standing);
  // Time has run out with no side at its goal: the side with more robots alive takes an
  // elimination round, and team 0 takes it in other modes.
  if (team == NoWinner) team = IsToLastRobot(rules) ? LeaderOf(LivingOf(standing)) : 0;
  std::array scores = standing.scores;
  if (team != NoWinner) scores[team]++;
  // Over half the rounds ends it early: of 3 rounds, 3 / 2 is 1, so a second win is enough. The
  // last round ends it in any case, and equal scores then leave no winner.
  const bool endsMatch = std::ranges::max(scores) > static_cast<float>(rules.roundCount / 2) ||
                         standing.roundsPlayed + 1 >= rules.roundCount;
  return {.winner = endsMatch ? LeaderOf(scores) : team, .scoringTeam = team, .endsMatch = endsMatch};
}
}  // namespace

int LeaderOf(std::array<float, 2> scores) {
  return scores[0] == scores[1] ? NoWinner : scores[1] > scores[0];
}

bool IsWonOutright(const GamemodeRules& rules, const Standing& standing) {
  const std::array living = LivingOf(standing);
  const bool isFree = rules.teamType == TeamType::FFA;
  // The last of both sides may take each other along: that round is over, too, and nobody's.
  const bool isFoughtOut = isFree ? living[0] + living[1] < 2 : std::ranges::min(living) == 0;
  return (IsToLastRobot(rules) && isFoughtOut) || TeamAtGoal(rules, standing) != NoWinner;
}

bool IsRoundOver(const GamemodeRules& rules, const Standing& standing) {
  return standing.timeRemaining <= 0 ||
         (standing.timeSinceStart > OpeningGrace && IsWonOutright(rules, standing));
}

RoundOutcome DecideRound(const GamemodeRules& rules, const Standing& standing) {
  RoundOutcome outcome{.winner = TeamAtGoal(rules, standing), .endsMatch = true};
  // A campaign's level is won by the last machine, not by the clock.
  if (outcome.winner == NoWinner) outcome.winner = rules.cooperative ? 1 : LeaderOf(standing.scores);
  // The order matters: a series replaces the whole outcome, while free-for-all afterwards replaces
  // just the winner, with a playerID, and keeps the rest.
  if (rules.roundCount > 1) outcome = DecideInSeries(rules, standing);
  if (rules.teamType == TeamType::FFA) outcome.winner = BestPlayer(rules, standing);
  return outcome;
}

std::optional<int> OvertimeGoal(const GamemodeRules& rules, std::array<float, 2> scores, int pointsToWin) {
  constexpr float HighestGoal = 1e9f;
  if (rules.winType != WinType::PointsWon || !rules.doOvertime) return std::nullopt;
  const float goal = static_cast<float>(pointsToWin);
  const float extended = Round(goal * rules.newTotalPointsWhenOvertimePercent);
  // The weaker team must be close, too. With a goal of 20 and a share of 0.1, both need more than
  // 18; a factor of 1.5 then makes the goal 30.
  const bool isClose = std::ranges::min(scores) > (1 - rules.overtimeWithinLastPointsPercent) * goal;
  // A small goal may round back to itself, and would be announced for ever.
  if (!isClose || extended <= goal || extended > HighestGoal) return std::nullopt;
  return static_cast<int>(extended);
}
