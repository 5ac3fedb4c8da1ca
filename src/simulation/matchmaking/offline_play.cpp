// Rooms without a server, and the bots that fill them.
#include <algorithm>

#include "base/random.h"
#include "base/store.h"
#include "catalogue/saved_loadout.h"
#include "core/colors.h"
#include "core/session.h"
#include "core/ui_settings.h"
#include "environment/map_scene.h"
#include "matchmaking/network_manager.h"
#include "matchmaking/room_wish.h"
#include "network/rooms/network_view.h"
#include "network/rooms/room_client.h"
#include "robot/player.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "tuning/gamemodes.h"

constexpr int BotsInFirstGames = 7;
constexpr const char* BotNames[] = {"T-94",        "Alpha West", "Monic S2", "KNIGHT",
                                    "Predator LX", "TORS-2143",  "ATRG",     "Finesec 3",
                                    "MX-MM20",     "Razor Z3",   "TARUS T7", "UGVR-Micro"};

void NetworkManager::PlayOffline(const RoomWish& wish) {
  visit = {.stage = Visit::Stage::Choice};
  replacesOnlineMatch = false;
  RoomClient::PlayOffline();
  CreateRoom(wish);
}

// What a search turns to when nobody else could come into its room.
void NetworkManager::PlayBotsInstead(Gamemode gamemode) {
  BotCount = OfflinePlay().BotCount;
  PlayOffline({.gamemode = gamemode});
  replacesOnlineMatch = true;
}

void NetworkManager::BotPractice(const std::string& map) {
  if (Session::Current().inFirstOfflineGames) {
    BotCount = BotsInFirstGames;
    const bool isVeryFirst = SealedStore().Read("FirstOfflineGamesPlayed", 0) == 0;
    return PlayOffline({.gamemode = Gamemode::Conquest, .map = isVeryFirst ? "NEWMARS" : "MarsBase"});
  }
  // Other modes may end its life for good, or give it other parts.
  if (Session::Current().testsRobot) return PlayOffline({.gamemode = Gamemode::TeamDeathmatch, .map = map});
  const size_t chosen = UISettings::Current().offlineGamemode;
  PlayOffline(
      {.gamemode = Gamemodes::Offered[chosen < std::size(Gamemodes::Offered) ? chosen : 0], .map = map});
}

void NetworkManager::Campaign() {
  const std::vector<std::string>& levels = Gamemodes::CampaignMaps();
  if (levels.empty()) return GiveUp("Joining room failed! ");
  const int level = std::clamp(SavedLoadout::ReadOwn(PlainStore(), "CAMPAIGN_LEVEL", 0), 0,
                               static_cast<int>(levels.size()) - 1);
  PlayOffline({.gamemode = Gamemode::Campaign, .map = levels[level]});
}

void NetworkManager::DoTutorial() {
  Session::Current().inTutorial = true;
  PlayOffline({.gamemode = Gamemode::TeamDeathmatch, .map = GameSettings::General().tutorialScene});
}

bool NetworkManager::IsPractice() {
  return RoomClient::IsOffline() && !ReplacesOnlineMatch();
}

std::string NetworkManager::GetRandomBotName() {
  return OneOf(BotNames);
}

// Twins would make the scoreboard and the kill feed ambiguous, so names that have run out get a number.
static std::string NewBotName() {
  const auto& members = RoomClient::Members();
  const auto isTaken = [&](const std::string& name) {
    return std::ranges::count(members, name, &RoomMember::name) > 0;
  };
  std::string plain;
  do plain = "BOT " + NetworkManager::GetRandomBotName();
  while (members.size() <= std::size(BotNames) && isTaken(plain));
  std::string name = plain;
  for (int number = 2; isTaken(name); number++) name = plain + " #" + std::to_string(number);
  return name;
}

static Properties FirstPropertiesOfBot(int team) {
  const Color paint{Chance().Real(), Chance().Real(), Chance().Real(), 1};
  return {{"health", 0.f}, {"team", team}, {"respawnID", 0},  {"kills", 0},
          {"deaths", 0},   {"score", 0},   {"killstreak", 0}, {"color", Colors::RGBToHex(paint)}};
}

// Those of the last level stay, and only the difference comes or goes.
static int BotsMissingOnLevel(int spare, int otherwise) {
  const MapScene* map = MapScene::Current();
  const int places = map ? static_cast<int>(map->Places().bots.size()) : 0;
  // A map that is no level has no places for them, and they come from the other base.
  const int wanted = places > 0 ? places + spare : otherwise;
  return wanted - static_cast<int>(RoomClient::Members().size() - 1);
}

void NetworkManager::SpawnBots(int count) {
  const bool isCampaign = Gamemodes::CurrentGamemode().cooperative;
  if (isCampaign && count < 0) count = BotsMissingOnLevel(count, BotCount);
  const std::vector<RoomMember>& members = RoomClient::Members();
  for (size_t last = members.size(); count < 0; count++) RoomClient::RemoveBot(members[--last].id);
  for (; count > 0; count--) {
    const int id = RoomClient::AddBot(NewBotName());
    if (!id) return;
    RoomClient::SetMemberProperties(id, FirstPropertiesOfBot(isCampaign ? AlienTeam : NoTeam));
    SpawnsInMatch = 0;
    if (const NetworkView* view = NetworkView::PlaceFor(id, "Player", {}))
      botPlaced.Raise(*view->Object().Find<Player>());
  }
}
