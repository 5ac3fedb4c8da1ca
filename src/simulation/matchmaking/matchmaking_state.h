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

// A game that begins on a map, without the menu.
struct DirectStart {
  std::string map;
  Gamemode gamemode = Gamemode::TeamDeathmatch;
  std::string room;  // joined, or else created; offline without one
  int bots = 0;
};

// The room that the player waits for, is in, or has lost. Each new wish replaces the whole visit, so that
// nothing said of one room is ever true of the next.
struct Visit {
  // Search tries one room after the other, Start is that of --room, and WayBack follows a lost connection.
  INNER_ENUMERATION(Stage, None, Search, Choice, Start, Inside, WayBack);
  Stage stage = Stage::None;
  std::string room;                        // by the server's name; a search's is the one that it tries
  std::string password;                    // that of the player's choice
  std::optional<PlayRequest> searchedFor;  // none in a room that the player has chosen
  std::string news;                        // of the search, which the match begins with
  bool hadCompany = false;                 // in the match that is under way there
  DirectStart start;                       // of which a room is made if there is none
};

// Why a search passes over a room that the list shows as if it could be joined.
ENUMERATION(Flaw, Full, Closed, Trap, OtherVersion);

struct RoomSearch {
  Visit visit;
  struct Refusal {
    Flaw flaw;
    double when;
  };
  std::map<std::string, Refusal> refusals;  // by the room's name
};

struct OfflinePlay {
  int BotCount = 7;
  bool replacesOnlineMatch = false;  // since nobody else could have come into that
};

struct MatchEntry {
  int SpawnsInMatch = 0, TimesLocalPlayerInstantiated = 0;
  float timePlayerInstantiated = 99999;
  float afkTimer = 0;        // how long the player has been idle, and not just watching
  int lifeLastTouched = -1;  // by its respawnID
  float secondsInVain = 0;   // that the master has let a newcomer wait
  float timeLastShutOut = 0;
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
