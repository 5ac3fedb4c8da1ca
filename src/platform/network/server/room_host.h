// The lobby and all rooms, without a network: the room server puts one around it, and an offline game has one
// to itself. It takes any bytes from its guests.
#pragma once
#include <set>
#include <unordered_map>

#include "network/rooms/sending_limit.h"
#include "network/server/hosted_room.h"

class RoomHost {
 public:
  using Serves = HostedRoom::Serves;
  RoomHost(GuestOutlet& outlet, Serves serves) : outlet(outlet), serves(serves) {}

  void Arrive(GuestId id);
  void Take(GuestId id, std::string_view bytes);
  void Depart(GuestId id);
  void Dismiss(GuestId id, Disconnection reason);
  void DismissIdlest(std::span<const GuestId> guests);  // of those outside of rooms
  void Advance(double time);                            // the time that all rooms share

 private:
  struct Guest {
    GuestId id = 0;
    std::optional<std::string> version;  // once it has said hello
    HostedRoom* room = nullptr;
    int member = 0;
    double arrivedAt = 0, heardAt = 0;
    double busyUntil = 0;    // when all that it has sent would have been sent at the permitted rate
    double listedUntil = 0;  // the same for the whole lists that it got
    double judgedAt = 0;     // when a room last let it in or refused it, or else when it came
    int complaints = 0;
    std::optional<RoomMessage::Join> wish;  // until it is granted or refused
  };
  struct Listing {
    RoomInfo info;
    bool isUntold = false;  // to those who wait
    double toldAt = 0;
  };
  struct Lobby {
    std::map<std::string, HostedRoom> rooms;
    std::map<std::string, Listing> listed;
    std::set<std::string> gone;  // from the list, which those who wait must still hear
    std::set<GuestId> waiting;   // know the list, and hear what changes
    std::set<GuestId> due;       // are to get the whole list
    int players = 0, playersListed = 0;
  };

  GuestOutlet& outlet;
  const Serves serves;
  std::unordered_map<GuestId, Guest> guests;
  std::map<std::string, Lobby> lobbies;  // by version
  size_t roomCount = 0;
  std::int64_t lastRoomNumber = 1'000'000'000;  // all have as many digits
  double now = FirstRoomTime, lastRound = FirstRoomTime, loggedUntil = 0;

  static double PriceFor(const Guest& guest, size_t messages, size_t bytes);
  bool Charge(Guest& guest, size_t bytes, bool mayBeLost);
  void Warn(std::string_view line);
  void Complain(Guest& guest, std::string_view what);
  void Handle(Guest& guest, RoomMessage::Any& message);
  void Greet(Guest& guest, const std::string& version);
  std::optional<RoomRefusal> Create(Guest& guest, RoomMessage::Create& wish);
  std::optional<RoomRefusal> Join(Guest& guest, const RoomMessage::Join& wish);
  bool MustWait(const Guest& guest, double time);
  void TryToJoin(Guest& guest, double time);
  void LetWaitingJoin();
  void Seat(Guest& guest, HostedRoom& room, std::string_view name);
  void Unseat(Guest& guest);
  void ShowLobby(Guest& guest);
  void SendWholeLists(Lobby& lobby);
  void ListChanges(Lobby& lobby);
  static void RefreshListings(Lobby& lobby);
  std::vector<RoomInfo> NextChanges(Lobby& lobby) const;
  Lobby& LobbyOf(const Guest& guest) { return lobbies[*guest.version]; }
};
