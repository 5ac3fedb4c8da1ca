// From the wish to play to a room that is joined or created.
#include <algorithm>
#include <cmath>

#include "base/clock.h"
#include "base/log.h"
#include "base/random.h"
#include "core/notices.h"
#include "core/screen_state.h"
#include "match/match_manager.h"
#include "matchmaking/network_manager.h"
#include "matchmaking/room_judgement.h"
#include "matchmaking/room_wish.h"
#include "network/rooms/room_client.h"
#include "network/rooms/room_messages.h"
#include "network/server_addresses.h"
#include "objects/scene.h"
#include "robot/player.h"
#include "room/players.h"
#include "tuning/gamemodes.h"
#include "tuning/map_description.h"

constexpr size_t MapsInVote = 3;
constexpr double ShortestMatch = 120;

void NetworkManager::PlayGame(const PlayRequest& request) {
  if (RoomClient::InRoom() || gameLoadingScreenShowing) return;
  Log::Info("play, while the connection is at ", NameOf(RoomClient::State()));
  if (RoomClient::State() == Connection::None) Notices::statusLine.Raise("Connecting to server...");
  // The last wish counts. The server answers with a list, and the search goes on by that.
  if (RoomClient::State() == Connection::Joining) RoomClient::Leave();
  visit = {.stage = Visit::Stage::Search, .searchedFor = request};
  ConnectToServer();
  TryJoinRoom();
}

void NetworkManager::TryJoinRoom() {
  if (visit.stage != Visit::Stage::Search || RoomClient::State() != Connection::Lobby) return;
  Log::Info("searching for rooms");
  Notices::statusLine.Raise("Searching for rooms...");
  // The search waits for the answer: right after connecting, the list is still empty.
  RoomClient::RequestList();
}

void NetworkManager::RoomsListed() {
  roomsChanged.Raise();
  if (LacksCompany()) MoveToCompany();
  if (RoomClient::State() != Connection::Lobby || gameLoadingScreenShowing) return;
  if (visit.stage == Visit::Stage::Search)
    SearchForAndJoinOrCreateRoom();
  else if (visit.stage == Visit::Stage::WayBack)
    ReturnToRoom();
}

// After a lost connection. Between two maps the room is closed for a while.
void NetworkManager::ReturnToRoom() {
  const auto room = std::ranges::find(RoomClient::Rooms(), visit.room, &RoomInfo::name);
  if (room == RoomClient::Rooms().end()) return GiveUp("Joining room failed! ");
  Notices::statusLine.Raise("Joining room...");
  if (room->isOpen) RoomClient::Join(visit.room, visit.password);
}

std::vector<ListedRoom> NetworkManager::Rooms() const {
  const RoomSeeker seeker = RoomSeeker::Local(MultiplayerVersion);
  std::vector<ListedRoom> rooms;
  for (const RoomInfo& info : RoomClient::Rooms())
    if (std::optional<ListedRoom> room = GetRoomResults(info, seeker)) rooms.push_back(std::move(*room));
  return rooms;
}

bool NetworkManager::WouldStayAlone() {
  return IsRoomServerOwn() && RoomClient::PlayersOnServer() <= 1;
}

static double SecondsToForgive(Flaw flaw) {
  if (flaw == Flaw::Full || flaw == Flaw::Closed) return 10;
  return flaw == Flaw::Trap ? 900 : INFINITY;  // after all others, or never
}

static double Age(const RoomSearch::Refusal& refusal) {
  return Clock::Unscaled() - refusal.when;
}

// A room closes between two maps, and stays open for the next match. Only a trap's door swings.
void NetworkManager::PassOver(Flaw flaw) {
  const auto last = refusals.find(visit.room);
  const bool closesAgain =
      flaw == Flaw::Closed && last != refusals.end() && last->second.flaw == Flaw::Closed;
  refusals[visit.room] = {closesAgain ? Flaw::Trap : flaw, Clock::Unscaled()};
}

std::vector<ListedRoom> NetworkManager::RoomsWorthTrying() {
  std::erase_if(refusals, [](const auto& room) {
    return Age(room.second) > std::max(SecondsToForgive(room.second.flaw), ShortestMatch);
  });
  std::vector<ListedRoom> rooms = Rooms();
  std::erase_if(rooms, [&](const ListedRoom& room) {
    const auto last = refusals.find(room.name);
    return last != refusals.end() && Age(last->second) <= SecondsToForgive(last->second.flaw);
  });
  return rooms;
}

void NetworkManager::SearchForAndJoinOrCreateRoom() {
  const PlayRequest request = *visit.searchedFor;
  const std::vector<ListedRoom> rooms = RoomsWorthTrying();
  const ListedRoom* best = BestRoom(rooms, request);
  visit.room = best ? best->name : "";
  if (best && refusals.empty()) return LoadMapFirst(*best);
  if (best) return RoomClient::Join(best->name);  // nobody should load one map after the other in vain
  const Gamemode gamemode = request.gamemode.value_or(Gamemode::Conquest);
  if (WouldStayAlone() && !request.ranked) return PlayBotsInstead(gamemode);
  CreateRoom({.gamemode = gamemode, .ranked = request.ranked});
}

// With this player. Who was there before and still has no robot may only hold a place. Robots come along to
// the next map, however long that loads.
static int Company() {
  const auto counts = [](const RoomMember& member) {
    return !Player::LocalPlayer || member.id >= RoomClient::OwnId() || Players::Find(member.id);
  };
  return static_cast<int>(std::ranges::count_if(RoomClient::Members(), counts));
}

// Whoever fights or has chosen the room stays there.
bool NetworkManager::LacksCompany() const {
  const ScreenState& screens = ScreenState::Current();
  return visit.searchedFor && !visit.hadCompany && RoomClient::InRoom() && !RoomClient::IsOffline() &&
         (Company() == 1 || MatchManager::Warmup()) && !gameLoadingScreenShowing && !screens.garageVisible &&
         !screens.matchEndVisible && !screens.paused;
}

void NetworkManager::LookForCompany() {
  // Whom all others have left in the middle of a match may win it.
  visit.hadCompany = MatchManager::MatchInProgress() && (visit.hadCompany || Players::All().size() > 1);
  if (LacksCompany()) RoomClient::RequestList();
}

// Of several who search at the same moment, each finds no room and creates one. And a match between two maps
// takes nobody in, so who searches then would never hear of it again. Of two rooms that wait, only one moves.
void NetworkManager::MoveToCompany() {
  const Room& own = *RoomClient::Current();
  const int company = Company();
  std::vector<ListedRoom> rooms = RoomsWorthTrying();
  std::erase_if(rooms, [&](const ListedRoom& room) {
    return room.name == own.name || std::pair(-room.members, room.name) >= std::pair(-company, own.name);
  });
  if (!BestRoom(rooms, *visit.searchedFor)) return;
  if (company < std::ssize(own.members)) PassOver(Flaw::Trap);  // or the search would lead back here
  Log::Info("somebody plays in another room");
  const bool hasSeenRoom = IsGameScene(Scenes::Active().name);  // or no word is needed
  SearchElsewhere(hasSeenRoom ? "Too few players were there, so the game looked for others." : visit.news);
}

void NetworkManager::SearchElsewhere(const std::string& news) {
  BookUnfinishedMatch(MatchOutcome::Undecided);
  RoomClient::Leave();
  visit = {.stage = Visit::Stage::Search, .searchedFor = visit.searchedFor, .news = news};
}

void NetworkManager::LoadMapButJoinRoomAfter(const std::string& roomName) {
  if (gameLoadingScreenShowing || RoomClient::State() == Connection::Joining) return;
  const std::vector<ListedRoom> rooms = Rooms();
  const auto room = std::ranges::find(rooms, roomName, &ListedRoom::name);
  if (room == rooms.end() || room->roomClosed) {
    GiveUp("Joining room failed! ");
    return ConnectToServer();
  }
  visit = {.stage = Visit::Stage::Choice, .room = roomName};
  LoadMapFirst(*room);
}

void NetworkManager::LoadMapFirst(const ListedRoom& room) {
  Log::Info("join room ", Quoted(room.name));
  Notices::statusLine.Raise("Joining room...");
  Gamemodes::SetCurrentGamemode(room.state.Gamemode);  // which the loading screen already tells about
  LoadUpAndGetReadyGameToJoin(room.state.Map, room.state.HardcoreMode);
}

// Only the server can say whether the password is right, and nobody should load a map for a wrong one.
void NetworkManager::JoinPrivateRoom(const std::string& roomName, const std::string& password) {
  if (gameLoadingScreenShowing || RoomClient::State() != Connection::Lobby) return;
  visit = {.stage = Visit::Stage::Choice, .room = roomName, .password = password};
  Notices::statusLine.Raise("Joining room...");
  RefreshNickName();
  RoomClient::Join(roomName, password);
}

void NetworkManager::CreateRoom(const RoomWish& wish) {
  if (gameLoadingScreenShowing && !RoomClient::IsOffline()) return;
  if (RoomClient::State() == Connection::Joining) return;
  RoomWish settled = wish;
  if (settled.map.empty()) settled.map = GetRandomMap(settled.gamemode);
  if (!IsPlayableMap(settled.map)) {
    Log::Warning("no room can be made on the map ", Quoted(settled.map));
    return GiveUp("Joining room failed! ");
  }
  if (wish.customRoom) visit = {.stage = Visit::Stage::Choice, .password = wish.password};
  if (RoomClient::State() == Connection::None) ConnectToServer();
  RefreshNickName();
  Notices::statusLine.Raise(RoomClient::IsOffline() ? "Loading game..." : "Creating room...");
  Log::Info("Try creating room on ", settled.map);
  RoomClient::Create(OptionsOfNewRoom(settled, RoomSeeker::Local(MultiplayerVersion)), "", wish.password);
}

static bool IsDrawnFor(Gamemode mode, const MapDescription& map) {
  return map.enabled && (map.drawnFor.empty() || std::ranges::count(map.drawnFor, mode) > 0);
}

static std::vector<std::string> DrawMaps(Gamemode mode, size_t most) {
  std::vector<std::string> left, drawn;
  for (const MapDescription& map : Gamemodes::Maps())
    if (IsDrawnFor(mode, map) && NetworkManager::IsPlayableMap(map.name)) left.push_back(map.name);
  while (drawn.size() < most && !left.empty()) {
    const auto pick = left.begin() + Chance().Whole(0, static_cast<int>(left.size()));
    drawn.push_back(*pick);
    left.erase(pick);
  }
  return drawn;
}

std::string NetworkManager::GetRandomMap(Gamemode mode) {
  const std::vector<std::string> drawn = DrawMaps(mode, 1);
  return drawn.empty() ? "" : drawn.front();
}

std::vector<std::string> NetworkManager::GetRandomMapsToVote(Gamemode mode) {
  return DrawMaps(mode, MapsInVote);
}
