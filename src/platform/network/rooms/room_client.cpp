// Connecting, the lobby, entering and leaving, and the frame.
#include "network/rooms/room_client.h"

#include <algorithm>
#include <set>

#include "base/log.h"
#include "network/rooms/client_session.h"
#include "network/rooms/room_views.h"
#include "network/rooms/watch.h"

constexpr size_t MostHeldBytes = 8 * LargestServerMessage;
constexpr std::int64_t WireCounts::*SummedCounts[] = {&WireCounts::bytesIn, &WireCounts::bytesOut,
                                                      &WireCounts::packetsIn, &WireCounts::packetsOut,
                                                      &WireCounts::resent};

static ClientSession session;
static std::string ownName;
// Events of sessions that have ended, and of wishes that never left this machine.
static std::vector<std::function<void()>> dueEvents;

ClientSession& ClientSession::Current() {
  return session;
}

static std::optional<std::string> Encode(const RoomMessage::Any& message, std::string_view what) {
  std::optional<std::string> bytes = RoomMessage::Encode(message);
  if (bytes && bytes->size() <= LargestClientMessage) return bytes;
  Log::WarnOnce("not sent: ", what, bytes ? " is too large" : " holds a number that isn't finite");
  return std::nullopt;
}

bool ClientSession::CanBeSent(const RoomMessage::Any& message, std::string_view what) {
  std::optional<std::string> bytes = Encode(message, what);
  if (bytes) Spares<std::string>::Give(std::move(*bytes));
  return bytes.has_value();
}

bool ClientSession::Send(const RoomMessage::Any& message, std::string_view what) {
  std::optional<std::string> bytes = link ? Encode(message, what) : std::nullopt;
  if (!bytes) return false;
  if (stay && !isOffline) {
    const auto* written = std::get_if<RoomMessage::Written>(&message);
    const size_t values = written ? written->changes.size() : 0;
    stay->account.Book(SendingLimit::PriceOf(1 + values, bytes->size(), RoomClient::IsMaster()), WatchTime());
  }
  link->Send(std::move(*bytes));
  traffic.messagesOut++;
  return true;
}

// The placed objects are still there while the game hears of it.
static void AnnounceLeaving() {
  RoomClient::left.Raise();
  RoomViews::RemoveOwnerless();
}

static void EndSession(Disconnection reason) {
  if (!session.link) return;
  if (RoomClient::InRoom() && reason != Disconnection::Wanted) RoomClient::lineLost.Raise();
  if (session.stay) dueEvents.push_back(AnnounceLeaving);
  dueEvents.push_back([reason] { RoomClient::disconnected.Raise(reason); });
  session = {};
}

static void BeginSession(std::unique_ptr<RoomLink> link) {
  session.link = std::move(link);
  RoomClient::ResetTraffic();
}

void RoomClient::Connect(const std::string& address, const std::string& version) {
  Disconnect();
  BeginSession(RoomLink::Online(address, *RoomMessage::Encode(RoomMessage::Hello{version})));
}

void RoomClient::PlayOffline() {
  Disconnect();
  session.isOffline = true;
  session.arrivals.time = FirstRoomTime;
  BeginSession(RoomLink::Offline());
  session.Send(RoomMessage::Hello{});
}

void RoomClient::Disconnect() {
  EndSession(Disconnection::Wanted);
}

void RoomClient::Reset() {
  session = {};
  dueEvents.clear();
  ownName.clear();
  RoomViews::Reset();
}

Connection RoomClient::State() {
  if (!session.link) return Connection::None;
  if (session.isLeaving) return Connection::Leaving;
  if (session.stay) return Connection::Room;
  if (session.isJoining) return Connection::Joining;
  return session.isGreeted || session.isOffline ? Connection::Lobby : Connection::Connecting;
}

bool RoomClient::IsOffline() {
  return session.isOffline;
}

const std::vector<RoomInfo>& RoomClient::Rooms() {
  return session.rooms;
}

int RoomClient::PlayersOnServer() {
  return session.players;
}

void RoomClient::RequestList() {
  session.Send(RoomMessage::List{});
}

template <class Wish>
static void AskToEnter(const Wish& wish, Event<RoomRefusal>& failed) {
  const bool isInLobby =
      RoomClient::State() == Connection::Lobby || RoomClient::State() == Connection::Connecting;
  if (isInLobby && session.Send(wish, "the room")) {
    session.isJoining = true;
    session.hasGivenPassword = !wish.password.empty();
  } else {
    dueEvents.push_back([&failed, isInLobby] {
      failed.Raise(isInLobby ? RoomRefusal::BadOptions : RoomRefusal::NotInLobby);
    });
  }
}

void RoomClient::Create(const RoomOptions& options, const std::string& name, const std::string& password) {
  AskToEnter(RoomMessage::Create{name, ownName, options, password}, creationFailed);
}

void RoomClient::Join(const std::string& name, const std::string& password) {
  AskToEnter(RoomMessage::Join{name, ownName, password}, joinFailed);
}

void RoomClient::Leave() {
  if (State() != Connection::Room && State() != Connection::Joining) return;
  session.Send(RoomMessage::Leave{});
  session.isLeaving = true;
  session.isPaused = false;
}

const std::string& RoomClient::OwnName() {
  return ownName;
}

void RoomClient::SetOwnName(const std::string& name) {
  ownName = ShortName(name);
  RoomStay* stay = session.ActiveStay();
  RoomMember* member = stay ? stay->room.Find(stay->ownId) : nullptr;
  if (member && std::exchange(member->name, ownName) != ownName)
    session.Send(RoomMessage::Renamed{member->id, ownName});
}

double RoomClient::Time() {
  return session.arrivals.time;
}

int RoomClient::RoundTrip() {
  return session.arrivals.counts.roundTrip;
}

void RoomClient::Pause() {
  session.isPaused = session.link && !session.isLeaving;
}

void RoomClient::Resume() {
  session.isPaused = false;
}

bool RoomClient::IsPaused() {
  return session.isPaused;
}

static void TakeList(RoomMessage::List& list) {
  session.players = list.players;
  if (list.isWhole) session.rooms.clear();
  std::set<std::string_view> outdated(list.gone.begin(), list.gone.end());
  for (const RoomInfo& room : list.rooms) outdated.insert(room.name);
  std::erase_if(session.rooms, [&](const RoomInfo& room) { return outdated.contains(room.name); });
  std::ranges::move(list.rooms, std::back_inserter(session.rooms));
  std::ranges::sort(session.rooms, {}, &RoomInfo::name);
  RoomClient::listed.Raise(std::vector(session.rooms));  // a copy, since a listener may disconnect
}

static void Enter(RoomMessage::Entered& entered) {
  if (!session.isJoining || entered.ownId < 1 || entered.ownId > LastMemberId ||
      !entered.room.Find(entered.ownId))
    return Log::WarnOnce("dropped from the room server: a room that this client is not in");
  session.isJoining = false;
  session.rooms.clear();
  session.stay = {std::move(entered.room), entered.ownId};
  RoomClient::SetOwnName(std::string(ownName));  // it may have changed since the wish was sent
  RoomClient::joined.Raise();
}

static void FinishLeaving() {
  session.isLeaving = session.isJoining = false;
  if (std::exchange(session.stay, std::nullopt)) AnnounceLeaving();
}

static void Take(RoomMessage::Any& message) {
  if (std::holds_alternative<RoomMessage::Hello>(message)) {
    if (!std::exchange(session.isGreeted, true)) RoomClient::connected.Raise();
  } else if (std::holds_alternative<RoomMessage::Leave>(message)) {
    FinishLeaving();
  } else if (session.isLeaving) {
    return;
  } else if (auto* list = std::get_if<RoomMessage::List>(&message)) {
    TakeList(*list);
  } else if (session.stay) {
    session.TakeInRoom(message);
  } else if (auto* entered = std::get_if<RoomMessage::Entered>(&message)) {
    Enter(*entered);
  } else if (const auto* refused = std::get_if<RoomMessage::Refused>(&message)) {
    session.isJoining = false;
    (refused->wasCreation ? RoomClient::creationFailed : RoomClient::joinFailed).Raise(refused->reason);
  }
}

static void Fetch() {
  session.link->Receive(session.arrivals);
  for (std::string& bytes : session.arrivals.messages) {
    session.traffic.messagesIn++;
    std::optional<RoomMessage::Any> message = RoomMessage::Decode(bytes);
    if (!message) {
      Log::WarnOnce("dropped from the room server: a broken message");
    } else if (auto* state = std::get_if<RoomMessage::State>(&*message); state && session.isPaused) {
      const int view = state->view;
      if (session.stay && session.stay->heldStates.insert_or_assign(view, std::move(*state)).second)
        session.heldBytes += sizeof *message + bytes.size();
    } else {
      session.heldBytes += sizeof *message + bytes.size();
      session.inbox.push_back(std::move(*message));
    }
    Spares<std::string>::Give(std::move(bytes));
  }
  session.arrivals.messages.clear();
}

static bool AnswersThisClient(const RoomMessage::Any& message) {
  return std::holds_alternative<RoomMessage::Hello>(message) ||
         std::holds_alternative<RoomMessage::List>(message) ||
         std::holds_alternative<RoomMessage::Refused>(message) ||
         std::holds_alternative<RoomMessage::Entered>(message) ||
         std::holds_alternative<RoomMessage::Leave>(message);
}

// Whoever hears of a message may pause, leave or connect anew.
static void EmptyInbox() {
  if (session.stay && !session.isPaused)
    for (auto& [view, state] : std::exchange(session.stay->heldStates, {}))
      session.inbox.push_back(std::move(state));
  while (!session.inbox.empty() && !session.isPaused) {
    RoomMessage::Any message = std::move(session.inbox.front());
    session.inbox.pop_front();
    const double start = WatchTime();
    const int kind = static_cast<int>(message.index());
    const bool isReply = AnswersThisClient(message);
    Take(message);
    RoomTraffic::Handling& longest = isReply ? session.traffic.longestReply : session.traffic.longestEvent;
    if (const double took = WatchTime() - start; took > longest.seconds) longest = {took, kind};
  }
  if (!session.isPaused) session.heldBytes = 0;
}

static void NoteGap(double& last, double& longest) {
  if (session.isOffline) return;
  const double now = WatchTime();
  longest = std::max(longest, now - std::exchange(last, now));
}

void RoomClient::Dispatch() {
  for (const auto& raise : std::exchange(dueEvents, {})) raise();
  if (!session.link) return;
  NoteGap(session.dispatchedAt, session.traffic.longestBetweenDispatches);
  const bool wasReached = session.arrivals.isReached;
  Fetch();
  if (session.arrivals.isReached && !wasReached) reached.Raise();
  EmptyInbox();
  if (session.heldBytes > MostHeldBytes)
    EndSession(Disconnection::FellBehind);
  else if (session.arrivals.end && !session.isPaused)
    EndSession(*session.arrivals.end);
}

void RoomClient::SendNow() {
  if (!session.link) return;
  NoteGap(session.sentAt, session.traffic.longestBetweenSends);
  session.link->Flush();
}

void RoomClient::Flush() {
  if (InRoom()) session.SendWaitingWrites();
  if (InRoom() && !session.isOffline && !session.isPaused && Members().size() > 1) RoomViews::SendStates();
  SendNow();
}

RoomTraffic RoomClient::Traffic() {
  if (session.trafficAtPause) return *session.trafficAtPause;
  RoomTraffic traffic = session.traffic;
  static_cast<WireCounts&>(traffic) = session.arrivals.counts;
  for (const auto count : SummedCounts) traffic.*count -= session.countsAtReset.*count;
  traffic.duration = session.link ? WatchTime() - session.countedSince : 0;
  return traffic;
}

void RoomClient::CountTraffic(bool isWanted) {
  if (CountsTraffic() == isWanted) return;
  if (!isWanted) {
    session.trafficAtPause = Traffic();
    return;
  }
  session.traffic = *std::exchange(session.trafficAtPause, std::nullopt);
  for (const auto count : SummedCounts)
    session.countsAtReset.*count = session.arrivals.counts.*count - session.traffic.*count;
  session.countedSince = WatchTime() - session.traffic.duration;
  session.sentAt = session.dispatchedAt = WatchTime();
}

bool RoomClient::CountsTraffic() {
  return !session.trafficAtPause;
}

void RoomClient::ResetTraffic() {
  session.traffic = {};
  session.trafficAtPause.reset();
  session.countsAtReset = session.arrivals.counts;
  session.countedSince = session.sentAt = session.dispatchedAt = WatchTime();
}
