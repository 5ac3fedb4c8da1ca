// When a round is over and who has won it, from values alone.
#pragma once
#include <array>
#include <optional>
#include <vector>

struct GamemodeRules;

constexpr int NoWinner = -1;

struct Contender {
  int playerID, team, kills;
  bool isAlive;
};

struct Standing {
  std::array<float, 2> scores{};  // points, or rounds won
  int pointsToWin = 0;
  int roundsPlayed = 0;  // before this one
  float timeRemaining = 0, timeSinceStart = 0;
  std::vector<Contender> contenders;
};

struct RoundOutcome {
  int winner = NoWinner;       // of the match if that is over, else of the round; a team or a playerID
  int scoringTeam = NoWinner;  // gets a point for the round
  bool endsMatch = false;
};

bool IsWonOutright(const GamemodeRules& rules, const Standing& standing);  // whatever the time
bool IsRoundOver(const GamemodeRules& rules, const Standing& standing);
RoundOutcome DecideRound(const GamemodeRules& rules, const Standing& standing);
int LeaderOf(std::array<float, 2> scores);

// The new goal, where both teams are close to the old one.
std::optional<int> OvertimeGoal(const GamemodeRules& rules, std::array<float, 2> scores, int pointsToWin);
