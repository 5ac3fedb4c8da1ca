// What the network manager knows, by concern.
#pragma once
#include <string>

#include "base/members.h"

struct GameVersions {
  MEMBERS(GameVersions);
  FIELD(std::string, MultiplayerVersion);  // only rooms of the same one are joined
  FIELD(std::string, GameUpToDateVersion);
  FIELD(std::string, TestVersion);
  FIELD(bool, IsTestVersion) = false;
};

struct RoomSearch {
  bool joiningRoom = false;  // a search is under way
  bool joiningRanked = false, playSpecificGamemode = false;
  bool isLoadingMapAndThenJoinRoom = false;
  std::string rejoinRoomName;  // after a lost connection
};

struct OfflinePlay {
  int BotCount = 7;
  bool DisconnectingToOffline = false, PlayingCampaign = false;
};

struct MatchEntry {
  bool HasSpawnedPlayerSinceJoinedRoom = false;
  int SpawnsInMatch = 0, TimesLocalPlayerInstantiated = 0;
  float timePlayerInstantiated = 99999;
  float afkTimer = 0;  // how long the player has been dead and idle
  int framesCaptured = 0;
  float totalFrameTime = 0;
};

struct SceneSwitch {
  bool gameLoadingScreenShowing = false;
  float levelLoadingProgress = 0;
  float timeSceneLoaded = 0, timeGameSceneLoaded = 0;
};
