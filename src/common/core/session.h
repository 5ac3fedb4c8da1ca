// What holds for this run of the game, whichever screen shows.
#pragma once

struct Session {
  bool inTutorial = false;
  bool inFirstOfflineGames = false;  // a newcomer's first matches, against bots
  bool collectDeviceData = false;    // the player's consent
  bool personalisedAds = false;

  static Session& Current();
};
