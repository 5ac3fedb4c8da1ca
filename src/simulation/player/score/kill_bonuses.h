// What a kill earns beside its plain points.
#pragma once
#include <vector>

#include "base/event.h"
#include "robot/moments.h"

struct KillFacts {
  static inline Event<const KillFacts&> ownKill;  // by the robot of this machine

  std::string victimName{};
  float distance = 0;
  int killsInARow = 1;        // each of these counts includes this kill
  int killsOfThisVictim = 1;  // since it last killed the killer
  int airKills = 0;           // in this life; 0 unless the victim flew
  int tracksKills = 0;        // the same for tracks
  int victimStreak = 0;
  bool isRevenge = false, isCloseCall = false, savesTeammate = false, isCritical = false;
  bool isUpsideDown = false, isOfCamper = false, isOfTopPlayer = false, isInMidAir = false;
};

std::vector<PointsEarned> BonusesFor(const KillFacts& kill);  // in the order of the feed
int PointsForAssist();
