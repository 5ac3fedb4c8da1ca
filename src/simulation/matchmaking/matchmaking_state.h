// What the network manager knows, by concern.
#pragma once
#include <map>
#include <optional>
#include <string>

#include "base/members.h"
#include "tuning/gamemode.h"

struct GameVersions {
  MEMBERS(GameVersions);
  FIELD(std::string, MultiplayerVersion);  // only rooms of the same one are joined
  FIELD(std::string, GameUpToDateVersion);
  FIELD(std::string, TestVersion);
  FIELD(bool, IsTestVersion) = false;
};

// What the search is to find.
struct PlayRequest {
  bool ranked = false;
  std::optional<Gamemode> gamemode;  // any, unless set
};

struct RoomSearch {
  PlayRequest playRequest;
  bool joiningRoom = false;                    // a search is under way, until it is in a room or given up
  bool hasSearched = false;                    // for the room that it is in
  bool hadCompany = false;                     // in the match that is under way there
  std::map<std::string, double> refusedRooms;  // and when; the list shows them as if they could be joined
  std::string newsOfSearch;                    // which the next match begins with
  std::string roomThatWillBeJoinedAfterLoad;   // from its choice until it is joined or refuses
  std::string rejoinRoomName;                  // after a lost connection
  std::string roomPassword;                    // of the room that was last created or chosen
};

struct OfflinePlay {
  int BotCount = 7;
  bool replacesOnlineMatch = false;  // since nobody else could have come into that
};

// A game that begins on a map, without the menu.
struct DirectStart {
  std::string map;
  Gamemode gamemode = Gamemode::TeamDeathmatch;
  std::string room;  // joined, or else created; offline without one
  int bots = 0;
};

struct MatchEntry {
  int SpawnsInMatch = 0, TimesLocalPlayerInstantiated = 0;
  float timePlayerInstantiated = 99999;
  float afkTimer = 0;  // how long the player has been idle, and not just watching
  int framesCaptured = 0;
  float totalFrameTime = 0;
};

// How the player comes into the match, once the robot is there.
struct MatchOpening {
  bool dropsIn = false;  // from the sky, a second from now
  bool choosesTeam = false;
};

struct SceneSwitch {
  std::string firstLoadedScene;  // the map of a direct start, which may be none of the game's own
  bool gameLoadingScreenShowing = false, mainMenuLoading = false;
  float levelLoadingProgress = 0;
  float timeSceneLoaded = 0, timeGameSceneLoaded = 0;
  float timeScale = 1;
};
