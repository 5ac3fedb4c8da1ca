// The line to the room server, and what follows when it or a room fails.
#include "backend/account/account_manager.h"
#include "base/log.h"
#include "base/random.h"
#include "core/bad_words.h"
#include "core/notices.h"
#include "core/session.h"
#include "matchmaking/network_manager.h"
#include "network/rooms/room_client.h"
#include "network/server_addresses.h"
#include "robot/player.h"
#include "room/players.h"

constexpr const char* ProtocolVersion = "1.0";

void NetworkManager::ListenToRooms() {
  RoomClient::reached.Subscribe(*this, [] {
    Log::Info("Connected to master");
    Notices::statusLine.Raise("Connected to server. Joining lobby...");
  });
  RoomClient::connected.Subscribe(*this, &NetworkManager::Connected);
  RoomClient::disconnected.Subscribe(*this, &NetworkManager::Disconnected);
  RoomClient::listed.Subscribe(*this, [this](const std::vector<RoomInfo>&) { RoomsListed(); });
  RoomClient::joinFailed.Subscribe(*this, &NetworkManager::Refused);
  RoomClient::creationFailed.Subscribe(*this, &NetworkManager::Refused);
  RoomClient::joined.Subscribe(*this, &NetworkManager::JoinedRoom);
  RoomClient::lineLost.Subscribe(*this, [] { BookUnfinishedMatch(true); });
  RoomClient::left.Subscribe(*this, &NetworkManager::LeftRoom);
  RoomClient::memberJoined.Subscribe(*this,
                                     [this](const RoomMember& member) { ShowPlayerJoined(member.id); });
  RoomClient::memberPropertiesChanged.Subscribe(*this, [](int member, const Properties& changed, int writer) {
    if (Player* robot = Players::Find(member)) robot->RefreshChangedProperties(changed, writer);
  });
}

void NetworkManager::ConnectToServer() {
  const Connection state = RoomClient::State();
  if (state != Connection::None && !(RoomClient::IsOffline() && state == Connection::Lobby)) return;
  RoomClient::Connect(RoomsAddress(), ProtocolVersion);
}

void NetworkManager::RefreshNickName() {
  std::string name = AccountManager::Username();
  if (name.empty() || HasBadWord(name)) name = Text("Guest", Chance().Whole(1000, 100'000));
  const std::string& clan = Session::Current().clanTag;
  const bool showsClan = !clan.empty() && !HasBadWord(clan);
  RoomClient::SetOwnName(Text(showsClan ? Text("[", clan, "]") : "", AccountManager::Info().tag, name));
}

void NetworkManager::Connected() {
  if (RoomClient::IsOffline()) return;
  Log::Info("Joined lobby");
  Notices::statusLine.Raise("Joined lobby. Game ready.");
  if (rejoinRoomName.empty() && IsPending(&NetworkManager::TryJoinRoom)) TryJoinRoom();
}

void NetworkManager::Disconnected(Disconnection reason) {
  roomsChanged.Raise();
  if (reason == Disconnection::Wanted) return;
  Log::Info("disconnected from the room server: ", NameOf(reason));
  if (reason != Disconnection::WrongVersion) return GiveUp("Disconnected from server! ");
  Cancel(&NetworkManager::TryJoinRoom);  // which would wait for a connection that doesn't come
  GiveUp("The server has another version of the game.");
}

void NetworkManager::Refused(RoomRefusal reason) {
  if (RetryDirectStart(reason)) return;
  Log::Info("the room was refused: ", NameOf(reason));
  rejoinRoomName.clear();
  // A search that had to wait for the way back into the last room goes on.
  if (IsPending(&NetworkManager::TryJoinRoom)) return TryJoinRoom();
  if (joiningRoom && !roomThatWillBeJoinedAfterLoad.empty()) return SearchOn();
  GiveUp(reason == RoomRefusal::WrongPassword ? "Wrong password." : "Joining room failed! ");
}

void NetworkManager::GiveUp(const std::string& status) {
  joiningRoom = false;
  newsOfSearch.clear();
  if (!roomThatWillBeJoinedAfterLoad.empty() || directStart) ReturnToMenu();
  if (mainMenuLoading) failure = status;
  Notices::statusLine.Raise(status);
  // A search that waits for the connection goes on, and the menu goes on saying so.
  if (!IsPending(&NetworkManager::TryJoinRoom)) playCancelled.Raise();
}
