// The lobby and all rooms, without a network: the room server puts one around it, and an offline game has one
// to itself. It takes any bytes from its guests.
#pragma once
#include <set>
#include <unordered_map>

#include "network/server/hosted_room.h"

class RoomHost {
 public:
  // A game's own host takes bots, and sets no limit to how much is said.
  enum class Serves { Network, OwnGame };
  RoomHost(GuestOutlet& outlet, Serves serves) : outlet(outlet), serves(serves) {}

  void Arrive(GuestId id);
  void Take(GuestId id, std::string_view bytes);
  void Depart(GuestId id);
  void Dismiss(GuestId id, Disconnection reason);
  void Advance(double time);  // the time that all rooms share

 private:
  struct Guest {
    GuestId id = 0;
    std::optional<std::string> version;  // once it has said hello
    HostedRoom* room = nullptr;
    int member = 0;
    double arrivedAt = 0;
    double busyUntil = 0;  // when all that it has sent would have been sent at the permitted rate
    int complaints = 0;
  };
  struct Lobby {
    std::map<std::string, HostedRoom> rooms;
    std::map<std::string, RoomInfo> listed;  // as those who wait here know it
    std::set<GuestId> waiting;
    int players = 0, playersListed = 0;
  };

  GuestOutlet& outlet;
  const Serves serves;
  std::unordered_map<GuestId, Guest> guests;
  std::map<std::string, Lobby> lobbies;  // by version
  size_t roomCount = 0;
  double now = FirstRoomTime, nextRound = 0;

  bool Charge(Guest& guest, size_t bytes, bool mayBeLost);
  void Complain(Guest& guest, std::string_view what);
  void Handle(Guest& guest, RoomMessage::Any& message);
  void Greet(Guest& guest, const std::string& version);
  std::optional<RoomRefusal> Create(Guest& guest, RoomMessage::Create& wish);
  std::optional<RoomRefusal> Join(Guest& guest, const RoomMessage::Join& wish);
  void Seat(Guest& guest, HostedRoom& room, std::string_view name);
  void Unseat(Guest& guest);
  void ShowLobby(Guest& guest);
  void ListChanges(Lobby& lobby);
  Lobby& LobbyOf(const Guest& guest) { return lobbies[*guest.version]; }
};
