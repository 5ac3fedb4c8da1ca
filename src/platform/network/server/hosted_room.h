// One room where it is kept: takes what its members ask for, in one order, and tells those whom it concerns.
#pragma once
#include <set>
#include <span>

#include "network/rooms/room_messages.h"
#include "network/server/call_rates.h"

using GuestId = std::int64_t;  // a client, for as long as it is connected

// The way to the clients, over the network or within the game.
class GuestOutlet {
 public:
  virtual ~GuestOutlet() = default;
  virtual void Send(std::span<const GuestId> guests, std::string_view bytes) = 0;
  virtual void Dismiss(GuestId guest, Disconnection reason) = 0;
  virtual size_t Backlog(GuestId) const { return 0; }  // bytes that it was sent and has not confirmed yet
  virtual std::uint32_t AddressOf(GuestId) const { return 0; }
  bool IsBehind(GuestId guest) const { return Backlog(guest) > UsualBacklog; }
  void Tell(std::span<const GuestId> guests, const RoomMessage::Any& message);
  void Tell(GuestId guest, const RoomMessage::Any& message) { Tell({&guest, 1}, message); }

 private:
  static constexpr size_t UsualBacklog = 128 * 1024;
};

class HostedRoom {
 public:
  // An own game's has bots, no password, and no limit to how often something is said.
  enum class Serves { Network, OwnGame };
  HostedRoom(GuestOutlet& outlet, std::string name, RoomOptions options, std::string password, Serves serves);
  const Room& State() const { return room; }
  bool IsEmpty() const { return seats.empty(); }
  int wrongPasswords = 0;  // that were tried

  bool MustWait(GuestId guest, double now) const;  // before it is let in, or refused
  std::optional<RoomRefusal> WhyNotJoin(GuestId guest, std::string_view password, double now);
  int Admit(GuestId guest, std::string_view name, double now);  // gives the member's id
  void Release(int member);
  // Says what it refused, if anything.
  std::string Take(int sender, RoomMessage::Any& message, double now);

 private:
  GuestOutlet& outlet;
  Room room;
  const std::string password;
  const Serves serves;
  std::map<int, GuestId> seats;  // of all members but bots
  std::vector<GuestId> receivers;
  CallRates rates;
  int lastId = 0;
  double time = 0, masterHeardAt = 0, masterStaysUntil = 0, greetsUntil = 0, takersKnownUntil = 0;
  std::set<int> takers;  // of the master's role
  int newestTaker = 0;   // who has joined since must wait
  // By address: when all who have knocked from there would have done so at the permitted pace. Connections
  // cost nothing, so it doesn't help to take a new one each time.
  std::map<std::uint32_t, double> knocksUntil;

  void TellAll(const RoomMessage::Any& message, int except = 0);
  void TellOne(int member, const RoomMessage::Any& message);
  void Crown(int member);
  void NoteKnock(GuestId guest, double seconds, double now);
  bool MayTakeRole(int member);
  bool KeepsRate(const RoomRight* right, int sender, int view);

  std::string Take(int sender, RoomMessage::MemberJoined& bot);
  std::string Take(int sender, RoomMessage::MemberLeft& bot);
  std::string Take(int sender, RoomMessage::Renamed& renamed);
  std::string Take(int sender, RoomMessage::MasterChanged& wish);
  std::string Take(int sender, RoomMessage::DoorSet& door);
  std::string Take(int sender, RoomMessage::Written& written);
  std::string Take(int sender, RoomMessage::Placed& placed);
  std::string Take(int sender, RoomMessage::Removed& removed);
  std::string Take(int sender, RoomMessage::Call& call);
  std::string Take(int sender, RoomMessage::State& state);
  std::string Take(int, auto&) { return "a message that has no place in a room"; }
};
