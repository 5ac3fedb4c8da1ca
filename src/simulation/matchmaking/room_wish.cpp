#include "matchmaking/room_wish.h"

#include <algorithm>

#include "backend/account/rank_tables.h"
#include "core/ui_settings.h"
#include "matchmaking/room_judgement.h"
#include "room/room_rights.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "tuning/gamemodes.h"

constexpr float MostRankedPoints =
    RankTables::totalRankTiers * RankTables::levelsPerRankTier * RankTables::matchesPerRankLevelInName;

static RoomState FirstState(const RoomWish& wish, const RoomSeeker& creator) {
  RoomState state;
  state.Version = creator.version;
  state.RoomName = wish.roomName;
  if (!wish.password.empty()) state.Password = "set";
  state.Map = wish.map;
  state.Gamemode = wish.ranked ? Gamemode::Conquest : wish.gamemode;
  if (const GamemodeRules* rules = Gamemodes::GetGamemode(state.Gamemode))
    state.PointsToWin = rules->pointsToWin;
  if (wish.ranked) state.RankPoints = std::clamp(creator.rankedPoints, 0.f, MostRankedPoints);

  const int beginnersLimit = GameSettings::General().noobMatchMaxLevel;
  if (state.IsPrivate()) {
    state.MapVoting = wish.allowMapVoting;
    state.PlayerHealth = UISettings::Current().matchPlayerHealth;
  } else if (!wish.customRoom && creator.rank <= beginnersLimit) {
    state.MaxLevel = beginnersLimit;
  }
  state.MobileOnly = creator.isOnPhone && (wish.customRoom || !UISettings::Current().roomAllowPcPlayers);
  return state;
}

RoomOptions OptionsOfNewRoom(const RoomWish& wish, const RoomSeeker& creator) {
  RoomOptions options;
  options.places = wish.ranked ? MostPlacesInRoom : std::clamp(wish.maxPlayers, 1, MostPlacesInRoom);
  options.properties = FirstState(wish, creator).AsProperties();
  options.properties.erase("TimeScale");
  // The lobby shows only so much of a room, and the names come last since they may be many.
  options.listedKeys = {"Version",    "Map",      "Gamemode",   "RoomName",     "Password",
                        "RankPoints", "MaxLevel", "MobileOnly", "HardcoreMode", "PlayersOnline"};
  options.rights = MatchRights();
  return options;
}
