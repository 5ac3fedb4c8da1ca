#include "network/server/hosted_room.h"

#include <algorithm>

#include "base/text.h"

constexpr double SecondsBetweenWishedMasters = 3;
constexpr double LongestWay = 10;  // seconds; a client that takes longer has been given up

void GuestOutlet::Tell(std::span<const GuestId> guests, const RoomMessage::Any& message) {
  if (guests.empty()) return;
  std::optional<std::string> bytes = RoomMessage::Encode(message);
  if (!bytes) return;
  Send(guests, *bytes);
  Spares<std::string>::Give(std::move(*bytes));
}

HostedRoom::HostedRoom(GuestOutlet& outlet, std::string name, RoomOptions options, std::string password,
                       Serves serves)
    : outlet(outlet), password(std::move(password)), serves(serves) {
  std::erase_if(options.properties, [](const auto& property) { return property.second.IsNothing(); });
  static_cast<RoomOptions&>(room) = std::move(options);
  room.name = std::move(name);
}

void HostedRoom::TellAll(const RoomMessage::Any& message, int except) {
  receivers.clear();
  for (const auto& [member, guest] : seats)
    if (member != except) receivers.push_back(guest);
  outlet.Tell(receivers, message);
}

void HostedRoom::TellOne(int member, const RoomMessage::Any& message) {
  if (const auto seat = seats.find(member); seat != seats.end()) outlet.Tell(seat->second, message);
}

// A whole room may come back at once, from a school too, and somebody there may have mistyped the password.
bool HostedRoom::MustWait(GuestId guest, double now) const {
  constexpr double SavedSeconds = 3, SavedSecondsOfAddress = 20;
  const auto knocks = knocksUntil.find(outlet.AddressOf(guest));
  return greetsUntil - now > SavedSeconds ||
         (knocks != knocksUntil.end() && knocks->second - now > SavedSecondsOfAddress);
}

void HostedRoom::NoteKnock(GuestId guest, double seconds, double now) {
  std::erase_if(knocksUntil, [&](const auto& knocks) { return knocks.second <= now; });
  double& until = knocksUntil[outlet.AddressOf(guest)];
  until = std::max(until, now) + seconds;
}

std::optional<RoomRefusal> HostedRoom::WhyNotJoin(GuestId guest, std::string_view tried, double now) {
  constexpr double SecondsForWrongPassword = 4;  // four digits last for an evening
  if (tried != password && !password.empty()) {
    if (tried.empty()) return RoomRefusal::WrongPassword;  // no guess: the list may hide that there is one
    NoteKnock(guest, SecondsForWrongPassword, now);
    wrongPasswords++;
    return RoomRefusal::WrongPassword;
  }
  if (!room.isOpen || lastId >= LastMemberId) return RoomRefusal::Closed;
  if (std::ssize(room.members) >= room.places) return RoomRefusal::Full;
  return std::nullopt;
}

// The master has so much to tell each newcomer that it could do nothing else if they came faster.
int HostedRoom::Admit(GuestId guest, std::string_view name, double now) {
  constexpr double SecondsForNewcomer = 0.1, SecondsForNeighbour = 0.5;
  greetsUntil = std::max(greetsUntil, now) + SecondsForNewcomer;
  NoteKnock(guest, SecondsForNeighbour, now);
  const RoomMember member{++lastId, ShortName(name)};
  TellAll(RoomMessage::MemberJoined{member});
  if (seats.empty()) room.master = member.id;
  room.members.push_back(member);
  seats[member.id] = guest;
  outlet.Tell(guest, RoomMessage::Entered{room, member.id});
  for (const PlacedTemplate& placed : room.placed) outlet.Tell(guest, RoomMessage::Placed{placed});
  return member.id;
}

// The role moves first, so that there is a master to see the member go.
void HostedRoom::Release(int member) {
  seats.erase(member);
  if (member == room.master && !seats.empty()) Crown(seats.begin()->first);
  room.RemoveMember(member);
  TellAll(RoomMessage::MemberLeft{member});
}

void HostedRoom::Crown(int member) {
  masterHeardAt = time;
  TellAll(RoomMessage::MasterChanged{std::exchange(room.master, member), member});
}

std::string HostedRoom::Take(int sender, RoomMessage::Any& message, double now) {
  time = now;
  if (sender == room.master) masterHeardAt = now;
  return std::visit([&](auto& one) { return Take(sender, one); }, message);
}

std::string HostedRoom::Take(int, RoomMessage::MemberJoined& bot) {
  if (serves != Serves::OwnGame) return "a bot";
  room.members.push_back(bot.member);
  TellAll(bot);
  return {};
}

std::string HostedRoom::Take(int, RoomMessage::MemberLeft& bot) {
  if (!room.IsBot(bot.member)) return "the removal of a member";
  Release(bot.member);
  return {};
}

std::string HostedRoom::Take(int sender, RoomMessage::Renamed& renamed) {
  if (!room.ActsFor(sender, renamed.member)) return "a name for another member";
  room.Find(renamed.member)->name = renamed.name = ShortName(renamed.name);
  TellAll(renamed, sender);
  return {};
}

// Or somebody could take it, see to nothing, and have it again as soon as another has helped the match on.
// Nor does it help to leave and come back. But where one machine after the other hangs, anybody may help,
// once those who may at any time have had theirs.
bool HostedRoom::MayTakeRole(int member) {
  constexpr double SecondsToForget = 60, LongestPause = 5;
  if (time - masterHeardAt > LongestPause) return true;
  if (time >= takersKnownUntil) {
    takers.clear();
    newestTaker = lastId;
    takersKnownUntil = time + SecondsToForget;
  }
  return member <= newestTaker && takers.insert(member).second;
}

std::string HostedRoom::Take(int sender, RoomMessage::MasterChanged& wish) {
  // Of several who reach for the role at once, the first gets it.
  if (wish.from != room.master || wish.to == room.master || !seats.contains(wish.to)) return {};
  if (sender != room.master && sender != wish.to) return "the master's role for another member";
  // Whoever gets it has the whole match to see to at once, and must not be kept at that.
  if (time < masterStaysUntil || (sender == wish.to && !MayTakeRole(sender))) return {};
  masterStaysUntil = time + SecondsBetweenWishedMasters;
  Crown(wish.to);
  return {};
}

std::string HostedRoom::Take(int sender, RoomMessage::DoorSet& door) {
  if (sender != room.master) {
    TellOne(sender, RoomMessage::DoorSet{room.isOpen});
    return "opening or closing the room";
  }
  room.isOpen = door.isOpen;
  TellAll(door, sender);
  return {};
}

std::string HostedRoom::Take(int sender, RoomMessage::Written& written) {
  Properties* properties = room.PropertiesOf(written.holder);
  if (!properties) return {};  // the member has just left
  Properties taken = room.Permitted(sender, written.holder, written.changes), kept;
  for (const auto& [key, value] : written.changes) {
    if (taken.Has(key))
      properties->Change(key, value);
    else
      kept[key] = properties->Read(key, Value());
  }
  if (!taken.empty()) TellAll(RoomMessage::Written{written.holder, std::move(taken), sender});
  if (kept.empty()) return {};
  TellOne(sender, RoomMessage::Written{written.holder, kept, sender});
  return Text("the property ", Quoted(kept.begin()->first));
}

bool HostedRoom::KeepsRate(const RoomRight* right, int sender, int view) {
  return !right || serves == Serves::OwnGame || rates.Take(*right, sender, view, time);
}

std::string HostedRoom::Take(int sender, RoomMessage::Placed& placed) {
  if (!room.MayPlace(sender, placed.what) ||
      !KeepsRate(room.RightOfTemplate(placed.what.name), sender, TheRoomItself)) {
    TellOne(sender, RoomMessage::Removed{placed.what.view});
    return Text("the template ", Quoted(placed.what.name));
  }
  room.placed.push_back(placed.what);
  TellAll(placed, sender);
  return {};
}

std::string HostedRoom::Take(int sender, RoomMessage::Removed& removed) {
  if (removed.view < ViewsOfEachMember || !room.ActsFor(sender, room.OwnerOf(removed.view)))
    return "the removal of another's view";
  room.RemoveView(removed.view);
  TellAll(removed, sender);
  return {};
}

std::string HostedRoom::Take(int sender, RoomMessage::Call& call) {
  if (!room.OwnerOf(call.view)) return {};  // it has just been removed
  const RoomRight* right = room.RightOfCall(call.operation);
  if (!room.MayCall(sender, call.view, right, call.receiver == RoomMessage::Call::ToOthers))
    return Text("the call ", Quoted(call.operation));
  if (!KeepsRate(right, sender, call.view)) return Text("too many of the call ", Quoted(call.operation));
  call.sender = sender;
  call.wasMaster = sender == room.master;
  call.sentAt = std::clamp(call.sentAt, time - LongestWay, time);
  const int receiver = call.receiver == RoomMessage::Call::ToMaster ? room.master : call.receiver;
  if (receiver == RoomMessage::Call::ToOthers)
    TellAll(std::move(call), sender);
  else
    TellOne(receiver, std::move(call));
  return {};
}

std::string HostedRoom::Take(int sender, RoomMessage::State& state) {
  // States overtake placements, and a master sends on until it hears of its successor: no fault of theirs.
  if (room.OwnerOf(state.view) != sender) return {};
  // A stamp far ahead would make all later states look old. Clocks differ by less than this.
  constexpr double ClockError = 0.1;
  state.sentAt = std::min(state.sentAt, time + ClockError);
  TellAll(std::move(state), sender);
  return {};
}
