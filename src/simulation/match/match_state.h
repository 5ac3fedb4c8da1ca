// What a match knows beside the room's properties, by concern.
#pragma once
#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "base/space.h"
#include "objects/ref.h"

class ConquestPoint;
class Player;

struct MatchClock {
  float timeRemaining = 0;  // runs in every frame, between the room's reports of it; below 0 after a round
  float timeRemainingInRoom = -1, timeLastUpdatedTimeRemaining = 0;
  bool wasStartingSoon = false;
  bool newRoundQueued = false;
  int winningTeam = -1;  // the one last announced as leading
};

enum class MatchOutcome { Won, Lost, Undecided };

// As it is for the player at this machine.
struct MatchResult {
  static constexpr int WinBonus = 2000;
  int winner = -1;           // a team, or in free-for-all a playerID; -1 is nobody
  Ref<Player> winnerPlayer;  // in free-for-all
  bool won = false;
  int xpEarned = 0;  // the score with its bonus, times the account's factor
  std::int64_t xpBeforeIncrease = 0;
  int creditsBefore = 0;

  bool IsTie() const { return winner < 0; }
  MatchOutcome Outcome() const {
    if (won) return MatchOutcome::Won;
    return IsTie() ? MatchOutcome::Undecided : MatchOutcome::Lost;
  }
};

struct MatchEnd {
  static constexpr float SecondsToOverlay = 5, SecondsToVote = 15, SecondsToNextMap = 23;
  bool matchFinished = false;  // false again if the match starts anew on the same map
  MatchResult result;
};

struct MatchPlaces {
  using SpawnGroup = std::vector<Pose>;
  std::array<std::vector<SpawnGroup>, 2> teamSpawns;
  std::array<std::vector<Vector3>, 2> teamCenters;  // of each group
  SpawnGroup ffaSpawns;
  Vector3 lowestSpawnPointPos;
  bool spawnsFlipped = false;                      // each team comes in on the other's side
  std::vector<Ref<ConquestPoint>> conquestPoints;  // by their ids; none in modes without them
};

struct TeamBalance {
  float timeLastSkillBalanced = 0, timeLastSucessfulSkillBalance = 0;
  std::vector<Ref<Player>> lastPlayersSkillbalanced;
};

struct MapVote {
  static constexpr int NoVote = -1;
  std::vector<std::string> mapsToVoteFor;
  std::string nextMapToLoad;
  bool goingToLoadNextMap = false;
  bool cameToRoomsMap = false;  // another one that the room names later is a mistake
};
