// What holds for this run of the game, whichever screen shows.
#pragma once
#include <string>

#include "base/space.h"

struct Session {
  bool inTutorial = false;
  bool inFirstOfflineGames = false;  // a newcomer's first matches, against bots
  bool testsRobot = false;           // the garage sent it into a match, and waits for it
  std::string clanTag;               // the clans menu writes it

  static Session& Current();
};
