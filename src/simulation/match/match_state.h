// What a match knows beside the room's properties, by concern.
#pragma once
#include <array>
#include <string>
#include <vector>

#include "base/space.h"
#include "objects/ref.h"

class ConquestPoint;
class Player;

struct MatchClock {
  bool matchFinished = false;
  bool newRoundQueued = false;
  int winningTeam = -1;  // the one last announced as leading
  float timeStarted = 0;
};

struct MatchPlaces {
  using SpawnGroup = std::vector<Pose>;
  std::array<std::vector<SpawnGroup>, 2> teamSpawns;
  std::array<std::vector<Vector3>, 2> teamCenters;  // of each group
  SpawnGroup ffaSpawns;
  Vector3 lowestSpawnPointPos;
  bool spawnsFlipped = false;                      // each team comes in on the other's side
  std::vector<Ref<ConquestPoint>> conquestPoints;  // by their ids
};

struct TeamBalance {
  float timeLastSkillBalanced = 0, timeLastSucessfulSkillBalance = 0;
  std::vector<Ref<Player>> lastPlayersSkillbalanced;
};

struct MapVote {
  std::vector<std::string> mapsToVoteFor;
  std::string nextMapToLoad;
  bool goingToLoadNextMap = false;
};
