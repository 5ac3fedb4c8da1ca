// Which side the robot fights for, and what it has achieved in this match.
#pragma once
#include <array>
#include <map>
#include <string>
#include <vector>

#include "base/clock.h"
#include "base/space.h"
#include "catalogue/part_types.h"
#include "objects/ref.h"

class Player;

constexpr int NoTeam = -1, HumanTeam = 0, AlienTeam = 1;

struct AbilityInUse {
  Ref<Player> starter;
  ClassType classType{};
  double startTime = 0;  // network time
  bool InUse() const;
};

struct PointsForMatch {
  int count = 0, pointsTotal = 0;
};

// What the master has seen of the last leap of another machine's robot.
struct SeenFlight {
  float timeTookOff = 0, timeLastAloft = LongAgo;
  float yaw = 0, degreesTurned = 0;
  int spinsPaid = 0;
  bool hasTumbled = false;
};

struct TeamScore {
  int team = NoTeam;
  bool SameTeamAsLocalPlayer = false;
  bool refreshTeam = false;  // what depends on the team is redone in the next frame
  int lastRefreshedTeam = NoTeam;
  float timeLastSwitchedTeams = -1000;
  Vector3 teamCenter;
  std::vector<Ref<Player>> teamList, enemyList;

  int score = 0, kills = 0, deaths = 0, killstreak = 0;  // as the master counts them
  std::array<int, 3> scoreForClasses{};
  bool hasCarriedFlag = false;  // which brings no points, but wins the match
  // Of this machine's robot, for the roundup: "kills", "kills_extra", "assists", "objective", "win".
  std::map<std::string, PointsForMatch> pointsForMatch;
  // What bonuses go by is kept on every machine, since any may be the master by the next kill.
  int killsInARow = 0, airKillsThisLife = 0, tracksKillsThisLife = 0;
  int killstreakBeforeDeathCached = 0;
  std::map<int, int> unansweredKills;  // by the victim's playerID
  std::vector<Ref<Player>> playersWhoCanBeRevenged;
  float timeLastKilledAPlayer = 0;
  SeenFlight seenFlight;

  // An ability charges with the score that was earned since.
  int scoreAtRespawnOrLastAbilityUsed = 0;
  bool isChargeKnown = false;  // not to who joined in the middle of this life
  float timeLastUsedAbility = -1000;
  std::vector<AbilityInUse> abilitiesInUse;
};
