// Straight into a match: ./play --scene NEWMARS [--mode CTF] [--bots 3] [--room Ours]
#include "backend/account/account_login.h"
#include "backend/account/account_manager.h"
#include "backend/clans/clan_requests.h"
#include "backend/menu_requests.h"
#include "base/log.h"
#include "base/text.h"
#include "core/notices.h"
#include "core/scene_names.h"
#include "core/session.h"
#include "language/language_manager.h"
#include "match/match_manager.h"
#include "matchmaking/network_manager.h"
#include "matchmaking/room_judgement.h"
#include "matchmaking/room_wish.h"
#include "network/rooms/room_client.h"
#include "objects/game.h"
#include "objects/scene.h"
#include "tuning/gamemodes.h"

void NetworkManager::StartDirectly(const DirectStart& start) {
  firstLoadedScene = start.map;
  BotCount = start.bots;
  // Or the match would pay nobody. The name that others see may come a moment late.
  AccountLogin::finished.Subscribe(*this, [this](const LoginResult& result) {
    if (!result.success || result.attempt == 0) return;
    const bool isOnline = !RoomClient::IsOffline() && visit.stage != Visit::Stage::None;
    if (isOnline && AccountManager::Banned()) {  // whom the menu would not have let in
      RoomClient::Disconnect();
      return GiveUp(AccountManager::BanNotice());
    }
    RefreshNickName();
    if (const int clanID = AccountManager::Info().clanID; clanID > 0)
      ClanRequests::GetClanInfo(*this, clanID, [](const std::optional<ClanInfo>& clan) {
        if (!clan) return;
        Session::Current().clanTag = clan->tag;
        RefreshNickName();
      });
  });
  AccountLogin::LogInAsRemembered();
  MenuRequests::GetOffersAnew(*this);  // prices and everybody's factors, as the menu would
  if (start.room.empty()) return PlayOffline({.gamemode = start.gamemode, .map = start.map});
  // Who skips the menu reads here why no friend comes.
  MenuRequests::GetLatestVersion(*this, GameUpToDateVersion, "", [](const VersionVerdict& verdict) {
    if (verdict.isOutdated) Notices::chatLine.Raise(Translate("The server has another version of the game."));
  });
  visit = {.stage = Visit::Stage::Start, .start = start};
  RefreshNickName();
  ConnectToServer();
  RoomClient::Join(start.room);
}

// One that was opened in the menu has another name at the server, and shows what its founder wrote.
static const ListedRoom* RoomTitled(const std::string& title, const std::vector<ListedRoom>& rooms) {
  const ListedRoom* found = nullptr;
  for (const ListedRoom& room : rooms)
    if (IsNamed(room.state.RoomName, title) && (!found || found->state.IsPrivate())) found = &room;
  return found;
}

// Two that start together both find no room, and the slower one then finds the name taken. Who comes during a
// vote waits in the menu for the next map, as after a lost connection.
void NetworkManager::RetryDirectStart(RoomRefusal reason) {
  const auto& [map, gamemode, title, bots] = visit.start;
  const std::vector<ListedRoom> rooms = Rooms();
  const ListedRoom* room = RoomTitled(title, rooms);
  if (reason == RoomRefusal::WrongPassword || (room && room->state.IsPrivate()))
    return GiveUp("This room has a password. Join it under Rooms.");
  const std::string name = room ? room->name : title;
  if (reason == RoomRefusal::Closed) {
    visit = {.stage = Visit::Stage::WayBack, .room = name};
    return ReturnToMenu();
  }
  if (reason == RoomRefusal::NameTaken || (reason == RoomRefusal::NoSuchRoom && name != title))
    return RoomClient::Join(name);
  if (reason != RoomRefusal::NoSuchRoom) return GiveUp("Joining room failed! ");
  const RoomWish wish{.roomName = title, .gamemode = gamemode, .map = map, .customRoom = true};
  RoomClient::Create(OptionsOfNewRoom(wish, RoomSeeker::Local(MultiplayerVersion)), title);
}

static std::optional<Gamemode> ModeNamed(const std::string& name) {
  for (const Gamemode mode : Enumerators<Gamemode>())
    if (IsNamed(NameOf(mode), name)) return mode;
  return std::nullopt;
}

static void StartInAMatch(StartOptions& options) {
  if (options.scene == StartOptions().scene) options.scene = "NEWMARS";
}

static bool TakeMode(StartOptions& options, const std::string& name) {
  options.others.emplace("--mode", name);
  StartInAMatch(options);
  return ModeNamed(name).has_value();
}

static bool TakeBots(StartOptions& options, const std::string& count) {
  options.others.emplace("--bots", count);
  StartInAMatch(options);
  const int bots = NumberIn<int>(count).value_or(-1);
  return bots >= 0 && bots < MostPlacesInRoom;
}

static bool TakeRoom(StartOptions& options, const std::string& name) {
  options.others.emplace("--room", name);
  StartInAMatch(options);
  return !name.empty();
}

static std::string ModesOffered() {
  std::vector<std::string> names;
  for (const Gamemode mode : Gamemodes::Offered) names.emplace_back(NameOf(mode));
  return Join(names, ", ");
}

[[maybe_unused]] static const bool startsAreEntered[] = {
    StartOption::Enter({"--mode", "NAME", "on NEWMARS or the map of --scene: " + ModesOffered(), TakeMode}),
    StartOption::Enter(
        {"--bots", "N", "plays against so many bots, on NEWMARS or the map of --scene", TakeBots}),
    StartOption::Enter(
        {"--room", "NAME", "joins this room, or creates it on NEWMARS or the map of --scene", TakeRoom}),
};

// The machines of a level only come where somebody plays alone: a friend would take their place.
static std::string RoomWanted(const StartOptions& options, Gamemode mode) {
  const std::string room = options.Last("--room").value_or("");
  if (mode != Gamemode::Campaign || room.empty()) return room;
  Log::Warning("the campaign is played alone, without a room for others");
  return "";
}

static DirectStart StartWanted(const StartOptions& options) {
  const bool isCampaign = std::ranges::count(Gamemodes::CampaignMaps(), options.scene);
  const Gamemode usual = isCampaign ? Gamemode::Campaign : Gamemode::Conquest;
  const Gamemode mode = ModeNamed(options.Last("--mode").value_or("")).value_or(usual);
  return {options.scene, mode, RoomWanted(options, mode),
          NumberIn<int>(options.Last("--bots").value_or("")).value_or(OfflinePlay().BotCount)};
}

static struct FirstSceneWatcher : Trackable {
  FirstSceneWatcher() {
    Scenes::loaded.Subscribe(*this, [](Scene& scene) {
      if (scene.name != Game::Options().scene) return;
      const bool isMatch = MatchManager::Instance && !NetworkManager::Instance;
      if (isMatch) NetworkManager::Open().StartDirectly(StartWanted(Game::Options()));
      // The loading scene, which would bring the garage, was skipped.
      if ((isMatch || scene.name == MainScene) && !Scenes::Named(GarageScene))
        Scenes::Load(GarageScene, Beside);
    });
  }
} firstSceneWatcher;
