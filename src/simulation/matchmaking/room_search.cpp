// From the wish to play to a room that is joined or created.
#include <algorithm>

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
#include "tuning/gamemodes.h"
#include "tuning/map_description.h"

constexpr float RetryDelay = 1;
constexpr size_t MapsInVote = 3;

void NetworkManager::PlayGame(const PlayRequest& request) {
  playRequest = request;
  Log::Info("play, while the connection is at ", NameOf(RoomClient::State()));
  if (RoomClient::State() == Connection::None) Notices::statusLine.Raise("Connecting to server...");
  ConnectToServer();
  TryJoinRoom();
}

void NetworkManager::TryJoinRoom() {
  Cancel(&NetworkManager::TryJoinRoom);
  if (RoomClient::InRoom() || gameLoadingScreenShowing) return;
  if (RoomClient::State() != Connection::Lobby) return After(RetryDelay, &NetworkManager::TryJoinRoom);
  joiningRoom = true;
  Log::Info("searching for rooms");
  Notices::statusLine.Raise("Searching for rooms...");
  // The search waits for the answer: right after connecting, the list is still empty.
  RoomClient::RequestList();
}

void NetworkManager::RoomsListed() {
  roomsChanged.Raise();
  if (LacksCompany() && MoveToCompany()) return;
  if (IsPending(&NetworkManager::LoadMapOfRoom)) return LoadMapOfRoom();
  if (RoomClient::State() != Connection::Lobby || gameLoadingScreenShowing) return;
  if (joiningRoom)
    SearchForAndJoinOrCreateRoom();
  else if (!rejoinRoomName.empty())
    ReturnToRoom();
}

// After a lost connection. Between two maps the room is closed for a while.
void NetworkManager::ReturnToRoom() {
  const auto room = std::ranges::find(RoomClient::Rooms(), rejoinRoomName, &RoomInfo::name);
  if (room == RoomClient::Rooms().end()) return Refused(RoomRefusal::NoSuchRoom);
  Notices::statusLine.Raise("Joining room...");
  if (room->isOpen) RoomClient::Join(rejoinRoomName, roomPassword);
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

std::vector<ListedRoom> NetworkManager::RoomsWorthTrying() {
  std::vector<ListedRoom> rooms = Rooms();
  // One whose door opens and closes is still a trap, and an honest one only lay between two maps.
  constexpr double SecondsToForgive = 120;
  std::erase_if(refusedRooms, [&](const auto& refused) {
    const auto room = std::ranges::find(rooms, refused.first, &ListedRoom::name);
    return Clock::Unscaled() - refused.second > SecondsToForgive || (room != rooms.end() && room->roomFull);
  });
  std::erase_if(rooms, [&](const ListedRoom& room) { return refusedRooms.contains(room.name); });
  return rooms;
}

void NetworkManager::SearchForAndJoinOrCreateRoom() {
  const std::vector<ListedRoom> rooms = RoomsWorthTrying();
  if (const ListedRoom* best = BestRoom(rooms, playRequest)) {
    if (refusedRooms.empty()) return LoadMapButJoinRoomAfter(best->name);
    // Nobody should load one map after the other in vain.
    roomThatWillBeJoinedAfterLoad = best->name;
    return RoomClient::Join(best->name);
  }
  const Gamemode gamemode = playRequest.gamemode.value_or(Gamemode::Conquest);
  if (WouldStayAlone() && !playRequest.ranked) return PlayBotsInstead(gamemode);
  CreateRoom({.gamemode = gamemode, .ranked = playRequest.ranked});
}

// Without the room that has just refused this player, or isn't what it seemed.
void NetworkManager::SearchOn() {
  refusedRooms[std::exchange(roomThatWillBeJoinedAfterLoad, "")] = Clock::Unscaled();
  if (gameLoadingScreenShowing) ReturnToMenu();
  // By the list of a moment ago, a room that has just filled up would count as a trap from now on.
  RoomClient::RequestList();
}

// Whoever fights or has chosen the room stays there.
bool NetworkManager::LacksCompany() const {
  const ScreenState& screens = ScreenState::Current();
  return hasSearched && !hadCompany && RoomClient::InRoom() && !RoomClient::IsOffline() &&
         (RoomClient::Members().size() == 1 || MatchManager::Warmup()) && !gameLoadingScreenShowing &&
         !screens.garageVisible && !screens.matchEndVisible && !screens.paused;
}

void NetworkManager::LookForCompany() {
  // Whom all others have left in the middle of a match may win it.
  hadCompany = MatchManager::MatchInProgress() && (hadCompany || RoomClient::Members().size() > 1);
  if (LacksCompany()) RoomClient::RequestList();
}

// Of several who search at the same moment, each finds no room and creates one. And a match between two maps
// takes nobody in, so who searches then would never hear of it again. Of two rooms that wait, only one moves.
bool NetworkManager::MoveToCompany() {
  const Room& own = *RoomClient::Current();
  std::vector<ListedRoom> rooms = RoomsWorthTrying();
  std::erase_if(rooms, [&](const ListedRoom& room) {
    return std::pair(-room.members, room.name) >= std::pair(-static_cast<int>(own.members.size()), own.name);
  });
  if (!BestRoom(rooms, playRequest)) return false;
  Log::Info("somebody plays in another room");
  // Whoever hasn't seen the room yet needs no explanation.
  if (!IsPending(&NetworkManager::LoadMapOfRoom))
    newsOfSearch = "Too few players were there, so the game looked for others.";
  Cancel(&NetworkManager::LoadMapOfRoom);
  joiningRoom = true;
  SearchElsewhere();
  return true;
}

void NetworkManager::SearchElsewhere() {
  constexpr float LongestLeaving = 5;
  LeaveRoomSafe();
  After(LongestLeaving, &NetworkManager::TryJoinRoom);  // or as soon as it has left
}

void NetworkManager::LoadMapButJoinRoomAfter(const std::string& roomName) {
  if (gameLoadingScreenShowing || RoomClient::State() == Connection::Joining) return;
  const std::vector<ListedRoom> rooms = Rooms();
  const auto room = std::ranges::find(rooms, roomName, &ListedRoom::name);
  if (room == rooms.end()) {
    GiveUp("Joining room failed! ");
    return ConnectToServer();
  }
  Log::Info("join room ", Quoted(roomName));
  Notices::statusLine.Raise("Joining room...");
  roomPassword.clear();
  roomThatWillBeJoinedAfterLoad = roomName;
  Gamemodes::SetCurrentGamemode(room->state.Gamemode);  // which the loading screen already tells about
  LoadUpAndGetReadyGameToJoin(room->state.Map, room->state.HardcoreMode);
}

// Only the server can say whether the password is right, and nobody should load a map for a wrong one.
void NetworkManager::JoinPrivateRoom(const std::string& roomName, const std::string& password) {
  if (gameLoadingScreenShowing || RoomClient::State() != Connection::Lobby) return;
  Cancel(&NetworkManager::TryJoinRoom);
  joiningRoom = false;
  newsOfSearch.clear();
  Notices::statusLine.Raise("Joining room...");
  RefreshNickName();
  roomPassword = password;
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
  if (RoomClient::State() == Connection::None) ConnectToServer();
  RefreshNickName();
  Notices::statusLine.Raise(RoomClient::IsOffline() ? "Loading game..." : "Creating room...");
  Log::Info("Try creating room on ", settled.map);
  roomPassword = settled.password;
  RoomClient::Create(OptionsOfNewRoom(settled, RoomSeeker::Local(MultiplayerVersion)), "", roomPassword);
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
