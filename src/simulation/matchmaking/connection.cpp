// The line to the room server, and what follows when it or a room fails.
#include "backend/account/account_manager.h"
#include "base/log.h"
#include "base/random.h"
#include "core/bad_words.h"
#include "core/notices.h"
#include "core/session.h"
#include "match/match_state.h"
#include "matchmaking/network_manager.h"
#include "network/rooms/room_client.h"
#include "network/server_addresses.h"
#include "objects/scene.h"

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
  RoomClient::lineLost.Subscribe(*this, [this] {
    BookUnfinishedMatch(MatchOutcome::Undecided);
    visit.stage = Visit::Stage::WayBack;
  });
  RoomClient::left.Subscribe(*this, &NetworkManager::LeftRoom);
  RoomClient::memberJoined.Subscribe(*this,
                                     [this](const RoomMember& member) { ShowPlayerJoined(member.id); });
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
  TryJoinRoom();
}

void NetworkManager::Disconnected(Disconnection reason) {
  roomsChanged.Raise();
  if (reason == Disconnection::Wanted) return;
  Log::Info("disconnected from the room server: ", NameOf(reason));
  if (reason == Disconnection::WrongVersion) return GiveUp("The server has another version of the game.");
  constexpr const char* Status = "Disconnected from server! ";
  if (visit.stage == Visit::Stage::Search && reason == Disconnection::Unreachable) {
    Say(Status);
    if (gameLoadingScreenShowing) ReturnToMenu();  // which connects anew, and the search goes on
    return;
  }
  const Visit lost = visit;
  GiveUp(Status);
  if (lost.stage == Visit::Stage::WayBack) visit = lost;  // for the next connection
}

void NetworkManager::Refused(RoomRefusal reason) {
  Log::Info("the room was refused: ", NameOf(reason));
  if (visit.stage == Visit::Stage::Start) return RetryDirectStart(reason);
  // It closes between two maps, and the list tells when it opens again.
  if (visit.stage == Visit::Stage::WayBack && reason == RoomRefusal::Closed) return RoomClient::RequestList();
  if (visit.stage == Visit::Stage::Search && !visit.room.empty()) {
    PassOver(reason == RoomRefusal::Full ? Flaw::Full : Flaw::Closed);
    if (gameLoadingScreenShowing) ReturnToMenu();
    return TryJoinRoom();
  }
  GiveUp(reason == RoomRefusal::WrongPassword ? "Wrong password." : "Joining room failed! ");
}

void NetworkManager::Say(const std::string& status) {
  if (mainMenuLoading) failure = status;
  Notices::statusLine.Raise(status);
}

void NetworkManager::GiveUp(const std::string& status) {
  visit = {};
  if (gameLoadingScreenShowing || (IsGameScene(Scenes::Active().name) && !mainMenuLoading)) ReturnToMenu();
  Say(status);
  playCancelled.Raise();
}
