#include "network/server/room_host.h"

#include <algorithm>

#include "base/digest.h"
#include "base/log.h"

constexpr size_t MostRooms = 1000, MostListedKeys = 32, MostRights = 100;
constexpr double SecondsBetweenLists = 0.5, SecondsToSayHello = 10;

// What a guest may send in the long run, and for how many seconds it may save that up. The master speaks for
// the whole match, and hands a newcomer hundreds of things at once.
constexpr double MessagesEachSecond = 500, BytesEachSecond = 64 * 1024, SavedSeconds = 8, MastersShare = 4;
// Each of these makes the server send a whole room or list.
constexpr double SecondsForLobbyWish = 0.1;
constexpr double SecondsForWrongPassword = 1;

void RoomHost::Arrive(GuestId id) {
  guests[id] = {.id = id, .arrivedAt = now, .heardAt = now};
}

void RoomHost::Depart(GuestId id) {
  const auto found = guests.find(id);
  if (found == guests.end()) return;
  if (Guest& guest = found->second; guest.version) {
    Unseat(guest);
    LobbyOf(guest).waiting.erase(id);
    LobbyOf(guest).due.erase(id);
    if (--LobbyOf(guest).players == 0) lobbies.erase(*guest.version);
  }
  guests.erase(found);
}

// Whoever may call may call again and again, and the log is to last.
void RoomHost::Warn(std::string_view line) {
  constexpr double SecondsForLine = 10, SavedLines = 100;
  if (loggedUntil - now > SavedLines * SecondsForLine) return;
  loggedUntil = std::max(loggedUntil, now) + SecondsForLine;
  Log::Warning(line, loggedUntil - now > SavedLines * SecondsForLine ? " (some lines are left out now)" : "");
}

void RoomHost::Dismiss(GuestId id, Disconnection reason) {
  Warn(Text("dismissed guest ", id, ": ", NameOf(reason)));
  Depart(id);
  outlet.Dismiss(id, reason);
}

void RoomHost::Complain(Guest& guest, std::string_view what) {
  constexpr int MostLines = 5;
  if (++guest.complaints > MostLines) return;
  Warn(Text("dropped from guest ", guest.id, ": ", what,
            guest.complaints == MostLines ? " (no more is said of this guest)" : ""));
}

void RoomHost::DismissIdlest(std::span<const GuestId> among) {
  const Guest* idlest = nullptr;
  for (const GuestId id : among)
    if (const Guest& guest = guests.at(id); !guest.room && (!idlest || guest.heardAt < idlest->heardAt))
      idlest = &guest;
  if (idlest) Dismiss(idlest->id, Disconnection::Unreachable);
}

// Dropping what must arrive would leave the members at odds, so who sends too much of that has to go.
bool RoomHost::Charge(Guest& guest, size_t bytes, bool mayBeLost) {
  if (serves == Serves::OwnGame) return true;
  const bool isMaster = guest.room && guest.room->State().master == guest.member;
  const double seconds = std::max(1 / MessagesEachSecond, static_cast<double>(bytes) / BytesEachSecond);
  const double until = std::max(guest.busyUntil, now) + seconds / (isMaster ? MastersShare : 1);
  if (until - now <= (mayBeLost ? SavedSeconds / 2 : SavedSeconds)) {
    guest.busyUntil = until;
    return true;
  }
  if (mayBeLost)
    Complain(guest, "states that come too fast");
  else
    Dismiss(guest.id, Disconnection::SentTooMuch);
  return false;
}

void RoomHost::Take(GuestId id, std::string_view bytes) {
  const auto found = guests.find(id);
  if (found == guests.end()) return;
  Guest& guest = found->second;
  guest.heardAt = now;
  if (!Charge(guest, bytes.size(), RoomMessage::MayBeLost(bytes))) return;
  if (bytes.size() > LargestClientMessage)
    return Complain(guest, Text("a message of ", bytes.size(), " bytes"));
  std::optional<RoomMessage::Any> message = RoomMessage::Decode(bytes);
  if (!message) return Complain(guest, "a broken message");
  Handle(guest, *message);
}

void RoomHost::Handle(Guest& guest, RoomMessage::Any& message) {
  if (const auto* time = std::get_if<RoomMessage::Time>(&message)) {
    outlet.Tell(guest.id, RoomMessage::Time{time->askedAt, now});
  } else if (!guest.version) {
    const auto* hello = std::get_if<RoomMessage::Hello>(&message);
    hello ? Greet(guest, hello->version) : Complain(guest, "a message before its hello");
  } else if (auto* create = std::get_if<RoomMessage::Create>(&message)) {
    if (const auto refusal = Create(guest, *create))
      outlet.Tell(guest.id, RoomMessage::Refused{true, *refusal});
  } else if (const auto* join = std::get_if<RoomMessage::Join>(&message)) {
    if (outlet.IsBehind(guest.id))
      guest.wish = std::move(message);
    else if (const auto refusal = Join(guest, *join))
      outlet.Tell(guest.id, RoomMessage::Refused{false, *refusal});
  } else if (std::holds_alternative<RoomMessage::Leave>(message)) {
    guest.wish.reset();
    Unseat(guest);
    outlet.Tell(guest.id, message);
    ShowLobby(guest);
  } else if (std::holds_alternative<RoomMessage::List>(message)) {
    if (!guest.room) ShowLobby(guest);
  } else if (guest.room) {
    // Each value is judged by itself, as if it had come alone.
    if (const auto* written = std::get_if<RoomMessage::Written>(&message))
      guest.busyUntil += static_cast<double>(written->changes.size()) / MessagesEachSecond;
    const size_t backlog = outlet.Backlog(guest.id);
    const std::string refused = guest.room->Take(guest.member, message, now);
    if (refused.empty()) return;
    // To be told what holds instead costs as much as saying it.
    guest.busyUntil += static_cast<double>(outlet.Backlog(guest.id) - backlog) / BytesEachSecond;
    Complain(guest, refused);
  } else if (!std::holds_alternative<RoomMessage::State>(message)) {  // those may come after the leaving
    Complain(guest, "a message that needs a room");
  }
}

void RoomHost::Greet(Guest& guest, const std::string& version) {
  guest.version = ShortName(version);
  LobbyOf(guest).players++;
  outlet.Tell(guest.id, RoomMessage::Hello{});
  ShowLobby(guest);
}

static bool AreSound(const RoomOptions& options) {
  constexpr float SlowestRate = 0.1f;  // each call at such a rate is remembered for so long
  const RoomRights& rights = options.rights;
  return options.places >= 1 && options.places <= MostPlacesInRoom &&
         options.listedKeys.size() <= MostListedKeys && options.properties.Weight() <= HeaviestProperties &&
         std::max({rights.roomProperties.size(), rights.memberProperties.size(), rights.templates.size(),
                   rights.calls.size()}) <= MostRights &&
         std::ranges::all_of(rights.calls,
                             [](const RoomRight& right) { return right.eachSecond >= SlowestRate; });
}

std::optional<RoomRefusal> RoomHost::Create(Guest& guest, RoomMessage::Create& wish) {
  if (guest.room) return RoomRefusal::NotInLobby;
  if (!AreSound(wish.options) || wish.room != ShortName(wish.room)) return RoomRefusal::BadOptions;
  if (roomCount >= MostRooms) return RoomRefusal::ServerFull;
  const std::string name = wish.room.empty() ? NewId() : wish.room;
  const auto [room, isNew] = LobbyOf(guest).rooms.try_emplace(name, outlet, name, std::move(wish.options),
                                                              std::move(wish.password), serves);
  if (!isNew) return RoomRefusal::NameTaken;
  roomCount++;
  Seat(guest, room->second, wish.memberName);
  return std::nullopt;
}

std::optional<RoomRefusal> RoomHost::Join(Guest& guest, const RoomMessage::Join& wish) {
  if (guest.room) return RoomRefusal::NotInLobby;
  const auto room = LobbyOf(guest).rooms.find(wish.room);
  if (room == LobbyOf(guest).rooms.end()) return RoomRefusal::NoSuchRoom;
  const std::optional<RoomRefusal> refusal = room->second.WhyNotJoin(wish.password);
  if (refusal == RoomRefusal::WrongPassword)
    guest.busyUntil = std::max(guest.busyUntil, now) + SecondsForWrongPassword;
  if (!refusal) Seat(guest, room->second, wish.memberName);
  return refusal;
}

void RoomHost::Seat(Guest& guest, HostedRoom& room, std::string_view name) {
  guest.busyUntil += SecondsForLobbyWish;
  LobbyOf(guest).waiting.erase(guest.id);
  LobbyOf(guest).due.erase(guest.id);
  guest.room = &room;
  guest.member = room.Admit(guest.id, name);
}

void RoomHost::Unseat(Guest& guest) {
  HostedRoom* room = std::exchange(guest.room, nullptr);
  if (!room) return;
  room->Release(guest.member);
  if (room->IsEmpty()) roomCount -= LobbyOf(guest).rooms.erase(std::string(room->State().name));
}

void RoomHost::ShowLobby(Guest& guest) {
  guest.busyUntil += SecondsForLobbyWish;
  Lobby& lobby = LobbyOf(guest);
  lobby.due.insert(guest.id);
  SendWholeLists(lobby);
}

// The list of a full server weighs megabytes, so nobody gets one before the last has left, nor many in a row.
void RoomHost::SendWholeLists(Lobby& lobby) {
  constexpr double SavedSeconds = 2 * SecondsBetweenLists;
  std::vector<GuestId> ready;
  for (const GuestId id : lobby.due)
    if (serves == Serves::OwnGame || (guests[id].listedUntil - now < SavedSeconds && !outlet.IsBehind(id)))
      ready.push_back(id);
  if (ready.empty()) return;
  for (const GuestId id : ready) {
    lobby.due.erase(id);
    lobby.waiting.erase(id);
    guests[id].listedUntil = std::max(guests[id].listedUntil, now) + SecondsBetweenLists;
  }
  // A list that is out of date would send two who search at once into two rooms.
  ListChanges(lobby);
  lobby.waiting.insert(ready.begin(), ready.end());
  RoomMessage::List list{true, lobby.players};
  for (const auto& [name, info] : lobby.listed) list.rooms.push_back(info);
  outlet.Tell(ready, std::move(list));
}

void RoomHost::ListChanges(Lobby& lobby) {
  RoomMessage::List changes{false, lobby.players};
  for (const auto& [name, info] : lobby.listed)
    if (const auto room = lobby.rooms.find(name); room == lobby.rooms.end() || !room->second.State().isListed)
      changes.gone.push_back(name);
  for (const std::string& name : changes.gone) lobby.listed.erase(name);
  for (const auto& [name, room] : lobby.rooms) {
    if (!room.State().isListed) continue;
    const RoomInfo info = room.State().Info();
    if (RoomInfo& known = lobby.listed[name]; known != info) changes.rooms.push_back(known = info);
  }
  const bool isCountNew = std::exchange(lobby.playersListed, lobby.players) != lobby.players;
  if (!isCountNew && changes.rooms.empty() && changes.gone.empty()) return;
  // Who is behind gets a whole list later, instead of all that changes meanwhile.
  std::erase_if(lobby.waiting, [&](GuestId id) {
    const bool isBehind = outlet.IsBehind(id);
    if (isBehind) lobby.due.insert(id);
    return isBehind;
  });
  outlet.Tell(std::vector(lobby.waiting.begin(), lobby.waiting.end()), std::move(changes));
}

void RoomHost::Advance(double time) {
  now = time;
  if (now < nextRound) return;
  nextRound = now + SecondsBetweenLists;
  for (auto& [version, lobby] : lobbies) {
    if (!lobby.waiting.empty()) ListChanges(lobby);
    SendWholeLists(lobby);
  }
  std::vector<GuestId> mute;
  for (auto& [id, guest] : guests) {
    if (!guest.version && now - guest.arrivedAt > SecondsToSayHello) mute.push_back(id);
    if (!guest.wish || outlet.IsBehind(id)) continue;
    Handle(guest, *guest.wish);
    guest.wish.reset();
  }
  for (const GuestId id : mute) Dismiss(id, Disconnection::WrongVersion);
}
