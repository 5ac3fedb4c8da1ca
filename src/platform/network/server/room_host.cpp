#include "network/server/room_host.h"

#include <algorithm>

#include "base/digest.h"
#include "base/log.h"

constexpr size_t MostRooms = 1000, MostListedKeys = 32, MostRights = 100;
constexpr double SecondsBetweenLists = 0.5, SecondsToSayHello = 10;

// Each of these makes the server send a whole room or list.
constexpr double SecondsForLobbyWish = 0.1;

void RoomHost::Arrive(GuestId id) {
  guests[id] = {.id = id, .arrivedAt = now, .heardAt = now, .judgedAt = now};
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

double RoomHost::PriceFor(const Guest& guest, size_t messages, size_t bytes) {
  const bool isMaster = guest.room && guest.room->State().master == guest.member;
  return SendingLimit::PriceOf(messages, bytes, isMaster);
}

// Dropping what must arrive would leave the members at odds, so who sends too much of that has to go.
bool RoomHost::Charge(Guest& guest, size_t bytes, bool mayBeLost) {
  if (serves == Serves::OwnGame) return true;
  constexpr double SavedSeconds = SendingLimit::SavedSeconds;
  const double until = std::max(guest.busyUntil, now) + PriceFor(guest, 1, bytes);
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
  } else if (auto* join = std::get_if<RoomMessage::Join>(&message)) {
    guest.wish = std::move(*join);
    // What has become free since then is for those who have waited.
    TryToJoin(guest, lastRound);
  } else if (std::holds_alternative<RoomMessage::Leave>(message)) {
    guest.wish.reset();
    Unseat(guest);
    outlet.Tell(guest.id, message);
    ShowLobby(guest);
  } else if (std::holds_alternative<RoomMessage::List>(message)) {
    ShowLobby(guest);
  } else if (guest.room) {
    // Each value is judged by itself, as if it had come alone.
    if (const auto* written = std::get_if<RoomMessage::Written>(&message))
      guest.busyUntil += PriceFor(guest, written->changes.size(), 0);
    const size_t backlog = outlet.Backlog(guest.id);
    const std::string refused = guest.room->Take(guest.member, message, now);
    if (refused.empty()) return;
    // To be told what holds instead costs as much as saying it.
    guest.busyUntil += PriceFor(guest, 0, outlet.Backlog(guest.id) - backlog);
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

static bool AreSound(const std::vector<RoomRight>& rights) {
  constexpr float SlowestRate = 0.1f;  // what comes at such a rate is remembered for so long
  return rights.size() <= MostRights &&
         std::ranges::all_of(rights, [](const RoomRight& right) { return right.eachSecond >= SlowestRate; });
}

static bool AreSound(const RoomOptions& options) {
  const RoomRights& rights = options.rights;
  return options.places >= 1 && options.places <= MostPlacesInRoom &&
         options.listedKeys.size() <= MostListedKeys && options.properties.Weight() <= HeaviestProperties &&
         AreSound(rights.roomProperties) && AreSound(rights.memberProperties) && AreSound(rights.templates) &&
         AreSound(rights.calls);
}

std::optional<RoomRefusal> RoomHost::Create(Guest& guest, RoomMessage::Create& wish) {
  if (guest.room) return RoomRefusal::NotInLobby;
  if (!AreSound(wish.options) || wish.room != ShortName(wish.room)) return RoomRefusal::BadOptions;
  if (roomCount >= MostRooms) return RoomRefusal::ServerFull;
  // The oldest comes first in every list, so that all who must choose among equal rooms choose the same.
  const std::string name = wish.room.empty() ? Text(++lastRoomNumber, "-", NewId()) : wish.room;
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
  const std::optional<RoomRefusal> refusal = room->second.WhyNotJoin(guest.id, wish.password, now);
  constexpr int Suspicious = 20;
  if (refusal == RoomRefusal::WrongPassword && room->second.wrongPasswords == Suspicious)
    Warn(Text("somebody guesses the password of the room ", Quoted(wish.room), ", lately guest ", guest.id));
  if (!refusal) Seat(guest, room->second, wish.memberName);
  return refusal;
}

// Until it has taken in what it was sent before, and the room has time for it.
bool RoomHost::MustWait(const Guest& guest, double time) {
  const auto room = LobbyOf(guest).rooms.find(guest.wish->room);
  return outlet.IsBehind(guest.id) ||
         (room != LobbyOf(guest).rooms.end() && room->second.MustWait(guest.id, time));
}

void RoomHost::TryToJoin(Guest& guest, double time) {
  if (MustWait(guest, time)) return;
  guest.judgedAt = now;
  const RoomMessage::Join wish = *std::exchange(guest.wish, std::nullopt);
  if (const auto refusal = Join(guest, wish)) outlet.Tell(guest.id, RoomMessage::Refused{false, *refusal});
}

// Whoever hasn't had a turn for longest is next, or those who ask again and again would keep out the others.
void RoomHost::LetWaitingJoin() {
  std::vector<Guest*> waiting;
  for (auto& [id, guest] : guests)
    if (guest.wish) waiting.push_back(&guest);
  std::ranges::sort(waiting, {}, &Guest::judgedAt);
  for (Guest* guest : waiting) TryToJoin(*guest, now);
}

void RoomHost::Seat(Guest& guest, HostedRoom& room, std::string_view name) {
  guest.busyUntil += SecondsForLobbyWish;
  LobbyOf(guest).waiting.erase(guest.id);
  LobbyOf(guest).due.erase(guest.id);
  guest.room = &room;
  guest.member = room.Admit(guest.id, name, now);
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
  RefreshListings(lobby);
  for (const GuestId id : ready)
    if (!guests[id].room) lobby.waiting.insert(id);
  RoomMessage::List list{true, lobby.players};
  for (const auto& [name, listing] : lobby.listed) list.rooms.push_back(listing.info);
  outlet.Tell(ready, std::move(list));
}

void RoomHost::RefreshListings(Lobby& lobby) {
  std::erase_if(lobby.listed, [&](const auto& listing) {
    const auto room = lobby.rooms.find(listing.first);
    const bool isGone = room == lobby.rooms.end() || !room->second.State().isListed;
    if (isGone) lobby.gone.insert(listing.first);
    return isGone;
  });
  for (const auto& [name, room] : lobby.rooms) {
    if (!room.State().isListed) continue;
    RoomInfo info = room.State().Info();
    Listing& listing = lobby.listed[name];
    if (listing.info == info) continue;
    listing.info = std::move(info);
    listing.isUntold = true;
  }
}

// Everybody in the lobby gets these, so a few bad rooms must not fill their lines. New rooms go first, and
// then those that nothing was said of for longest.
std::vector<RoomInfo> RoomHost::NextChanges(Lobby& lobby) const {
  constexpr size_t MostBytes = 8 * 1024;
  std::vector<RoomInfo> changes;
  std::vector<Listing*> untold;
  for (auto& [name, listing] : lobby.listed)
    if (listing.isUntold) untold.push_back(&listing);
  std::ranges::stable_sort(untold, {}, &Listing::toldAt);
  size_t weight = 0;
  for (Listing* listing : untold) {
    weight += listing->info.properties.Weight();
    if (weight > MostBytes && !changes.empty()) break;
    changes.push_back(listing->info);
    listing->isUntold = false;
    listing->toldAt = now;
  }
  return changes;
}

void RoomHost::ListChanges(Lobby& lobby) {
  RefreshListings(lobby);
  RoomMessage::List changes{false, lobby.players, NextChanges(lobby)};
  const std::set<std::string> gone = std::exchange(lobby.gone, {});
  changes.gone.assign(gone.begin(), gone.end());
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
  if (now < lastRound + SecondsBetweenLists) return;
  lastRound = now;
  for (auto& [version, lobby] : lobbies) {
    if (!lobby.waiting.empty()) ListChanges(lobby);
    SendWholeLists(lobby);
  }
  LetWaitingJoin();
  std::vector<GuestId> mute;
  for (const auto& [id, guest] : guests)
    if (!guest.version && now - guest.arrivedAt > SecondsToSayHello) mute.push_back(id);
  for (const GuestId id : mute) Dismiss(id, Disconnection::WrongVersion);
}
