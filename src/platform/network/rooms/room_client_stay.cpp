// Within a room: members, the master, properties.
#include "base/log.h"
#include "network/rooms/client_session.h"
#include "network/rooms/room_client.h"
#include "network/rooms/room_views.h"
#include "network/rooms/watch.h"

static ClientSession& Session() {
  return ClientSession::Current();
}

const Room* RoomClient::Current() {
  return Session().stay ? &Session().stay->room : nullptr;
}

bool RoomClient::HasGivenPassword() {
  return Session().hasGivenPassword;
}

int RoomClient::OwnId() {
  return Session().stay ? Session().stay->ownId : 0;
}

const std::vector<RoomMember>& RoomClient::Members() {
  static const std::vector<RoomMember> nobody;
  return Current() ? Current()->members : nobody;
}

const RoomMember* RoomClient::FindMember(int id) {
  return Current() ? Current()->Find(id) : nullptr;
}

int RoomClient::MasterId() {
  return Current() ? Current()->master : 0;
}

bool RoomClient::IsMaster() {
  return Current() && MasterId() == OwnId();
}

void RoomClient::SetMaster(int member) {
  if (InRoom()) Session().Send(RoomMessage::MasterChanged{MasterId(), member});
}

void RoomClient::SetOpen(bool isOpen) {
  if (!InRoom() || !IsMaster()) return;
  Session().stay->room.isOpen = isOpen;
  Session().Send(RoomMessage::DoorSet{isOpen});
}

int RoomClient::AddBot(const std::string& name) {
  RoomStay* stay = Session().ActiveStay();
  if (!stay || !IsOffline()) return 0;
  const RoomMember bot{.id = Members().back().id + 1, .name = ShortName(name), .isLocalOnly = true};
  stay->room.members.push_back(bot);
  Session().Send(RoomMessage::MemberJoined{bot});
  return bot.id;
}

void RoomClient::RemoveBot(int id) {
  if (InRoom() && Current()->IsBot(id)) Session().Send(RoomMessage::MemberLeft{id});
}

const Properties& RoomClient::PropertiesOf(int member) {
  static const Properties none;
  const Properties* found = Session().stay ? Session().stay->room.PropertiesOf(member) : nullptr;
  return found ? *found : none;
}

void RoomClient::SetMemberProperties(int member, const Properties& changes) {
  if (member != TheRoomItself) Write(member, changes);
}

void RoomClient::Write(int holder, const Properties& changes) {
  RoomStay* stay = Session().ActiveStay();
  Properties* properties = stay ? stay->room.PropertiesOf(holder) : nullptr;
  if (!properties) return;
  const Properties allowed = stay->room.Permitted(stay->ownId, holder, changes);
  for (const auto& [key, value] : changes)
    if (!allowed.Has(key)) Log::WarnOnce("not sent: the room doesn't allow this write of ", Quoted(key));
  if (allowed.empty()) return;
  // Whoever is kept busy sends what holds in the end, and not each value on the way there.
  const bool waits = stay->account.IsBusy(WatchTime());
  const RoomMessage::Any message = RoomMessage::Written{holder, allowed};
  if (const auto& name = allowed.begin()->first;
      !(waits ? ClientSession::CanBeSent(message, name) : Session().Send(message, name)))
    return;
  for (const auto& [key, value] : allowed) {
    properties->Change(key, value);
    if (!waits || stay->unsent.emplace(holder, key).second) stay->unanswered[{holder, key}]++;
  }
}

void ClientSession::SendWaitingWrites(bool areDue) {
  constexpr size_t LargestShare = LargestClientMessage / 2;
  std::set<std::pair<int, std::string>>& unsent = stay->unsent;
  while (!unsent.empty() && (areDue || !stay->account.IsBusy(WatchTime()))) {
    RoomMessage::Written written{unsent.begin()->first};
    const Properties* properties = stay->room.PropertiesOf(written.holder);
    size_t weight = 0;
    for (auto next = unsent.begin(); next != unsent.end() && next->first == written.holder;
         next = unsent.erase(next)) {
      if (!properties) continue;  // the member has left
      const Value value = properties->Read(next->second, Value());
      weight += Properties::Weight(next->second, value);
      if (weight > LargestShare && !written.changes.empty()) break;
      written.changes.emplace(next->second, value);
    }
    if (properties) Send(written, "a write that had to wait");
  }
}

// Each of these raises its event last, since the stay may be over afterwards.

static void Take(RoomStay& stay, const RoomMessage::Written& written) {
  Properties* properties = stay.room.PropertiesOf(written.holder);
  if (!properties) return;
  for (const auto& [key, value] : written.changes) {
    if (const auto own = stay.unanswered.find(std::pair{written.holder, key}); own != stay.unanswered.end()) {
      if (written.writer != stay.ownId || --own->second > 0) continue;
      stay.unanswered.erase(own);
    }
    properties->Change(key, value);
  }
  if (written.holder == TheRoomItself)
    RoomClient::roomPropertiesChanged.Raise(written.changes);
  else
    RoomClient::memberPropertiesChanged.Raise(written.holder, written.changes, written.writer);
}

static void Take(RoomStay& stay, const RoomMessage::MemberJoined& joined) {
  const RoomMember* known = stay.room.Find(joined.member.id);
  if (known && !known->isLocalOnly)
    return Log::WarnOnce("dropped from the room server: a member who is here");
  if (!known) stay.room.members.push_back(joined.member);
  RoomClient::memberJoined.Raise(RoomMember(known ? *known : joined.member));
}

static void Take(RoomStay& stay, const RoomMessage::MemberLeft& left) {
  const RoomMember* found = stay.room.Find(left.member);
  if (!found || left.member == stay.ownId) return;
  const RoomMember member = *found;
  stay.room.RemoveMember(member.id);
  std::erase_if(stay.unanswered, [&](const auto& write) { return write.first.first == member.id; });
  stay.account.Forget(member.id);
  RoomClient::memberLeft.Raise(member);
  if (RoomClient::Current()) RoomViews::RemoveOwnerless();
}

static void Take(RoomStay& stay, const RoomMessage::Renamed& renamed) {
  if (RoomMember* member = stay.room.Find(renamed.member)) member->name = renamed.name;
}

static void Take(RoomStay& stay, const RoomMessage::MasterChanged& change) {
  if (stay.room.Find(change.to) && std::exchange(stay.room.master, change.to) != change.to)
    RoomClient::masterChanged.Raise(change.to);
}

static void Take(RoomStay& stay, const RoomMessage::DoorSet& door) {
  stay.room.isOpen = door.isOpen;
}

static void Take(RoomStay& stay, const RoomMessage::Placed& placed) {
  if (placed.what.view < ViewsOfEachMember || stay.room.OwnerOf(placed.what.view) ||
      !stay.room.Find(placed.what.owner))
    return Log::WarnOnce("dropped from the room server: the placing of ", Quoted(placed.what.name));
  stay.room.placed.push_back(placed.what);
  RoomViews::Place(placed.what);
}

static void Take(RoomStay& stay, const RoomMessage::Removed& removed) {
  stay.room.RemoveView(removed.view);
  RoomViews::RemoveOwnerless();
}

static void Take(RoomStay& stay, const RoomMessage::Call& call) {
  if (!stay.account.MayAsk(call.sender, WatchTime()))
    return Log::WarnOnce("dropped from member ", call.sender, ": calls that make this game send too much");
  RoomViews::Take(call);
}

static void Take(RoomStay&, const RoomMessage::State& state) {
  RoomViews::Take(state);
}

static void Take(RoomStay&, const auto&) {
  Log::WarnOnce("dropped from the room server: a message that has no place in a room");
}

void ClientSession::TakeInRoom(RoomMessage::Any& message) {
  const auto* call = std::get_if<RoomMessage::Call>(&message);
  const auto* written = std::get_if<RoomMessage::Written>(&message);
  const int asker = call ? call->sender : written ? written->writer : 0;
  stay->account.asker = asker == stay->ownId ? 0 : asker;
  std::visit([this](const auto& one) { Take(*stay, one); }, message);
  if (stay) stay->account.asker = 0;  // whoever hears of a message may disconnect
}
