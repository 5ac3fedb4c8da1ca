#include "network/rooms/network_view.h"

#include "base/log.h"
#include "network/rooms/client_session.h"
#include "network/rooms/room_client.h"
#include "network/rooms/room_views.h"
#include "objects/component_entry.h"

COMPONENT(NetworkView);

void NetworkView::Created() {
  if (!placedFor) RoomViews::Enter(*this);
}

void NetworkView::Destroyed() {
  RoomViews::Forget(*this);
}

NetworkView* NetworkView::Place(const std::string& templateName, const Pose& pose) {
  return PlaceFor(RoomClient::OwnId(), templateName, pose);
}

// Ids go round, so that a call to a view that has just gone doesn't reach the next one.
static int NextViewId(RoomStay& stay) {
  int id = 0;
  for (int tries = 0; tries < ViewsOfEachMember && (id == 0 || stay.room.OwnerOf(id)); tries++)
    id = stay.ownId * ViewsOfEachMember + stay.viewsPlaced++ % ViewsOfEachMember;
  return id;
}

NetworkView* NetworkView::PlaceFor(int owner, const std::string& templateName, const Pose& pose,
                                   const Prepare& prepare) {
  ClientSession& session = ClientSession::Current();
  RoomStay* stay = session.ActiveStay();
  if (!stay) return nullptr;
  const PlacedTemplate placed{NextViewId(*stay), owner, templateName, pose};
  if (!stay->room.MayPlace(stay->ownId, placed)) {
    Log::WarnOnce("not placed: the room doesn't allow ", Quoted(templateName));
    return nullptr;
  }
  // The room hears of it before anything in it is created, and so before its first calls.
  const RoomMessage::Placed message{placed};
  if (!ClientSession::CanBeSent(message, "the placing of " + templateName)) return nullptr;
  return RoomViews::Place(placed, [&](SceneObject& object) {
    stay->room.placed.push_back(placed);
    session.Send(message);
    if (prepare) prepare(object);
  });
}

int NetworkView::OwnerId() const {
  return placedFor || id == 0 ? placedFor : RoomClient::MasterId();
}

bool NetworkView::IsMine() const {
  return OwnerId() != 0 && OwnerId() == RoomClient::OwnId();
}

bool NetworkView::IsRunHere() const {
  return IsMine() || (RoomClient::Current() && RoomClient::Current()->IsBot(OwnerId()));
}

void NetworkView::Send(To receivers, std::string_view operation, Arguments arguments) {
  const bool isAlone = id == 0 || !RoomClient::Current();
  if (receivers == To::All || receivers == To::Others)
    Deliver(receivers == To::All, RoomMessage::Call::ToOthers, operation, arguments);
  else if (isAlone || (receivers == To::Master && RoomClient::IsMaster()))
    Deliver(true, std::nullopt, operation, arguments);
  else if (receivers == To::Master)
    Deliver(false, RoomMessage::Call::ToMaster, operation, arguments);
  else
    Send(OwnerId(), operation, arguments);
}

void NetworkView::Send(int member, std::string_view operation, Arguments arguments) {
  if (!RoomClient::FindMember(member)) return;
  const bool isOwn = member == RoomClient::OwnId();
  Deliver(isOwn, isOwn ? std::nullopt : std::optional(member), operation, arguments);
}

// Sent before it runs here, so that the others get what it causes after it. What they would not get doesn't
// run here either, also offline, where such a mistake is found soonest.
void NetworkView::Deliver(bool runsHere, std::optional<int> receiver, std::string_view operation,
                          Arguments arguments) {
  ClientSession& session = ClientSession::Current();
  const RoomStay* stay = id == 0 ? nullptr : session.ActiveStay();
  const RoomRight* right = stay ? stay->room.RightOfCall(operation) : nullptr;
  if (stay && !stay->room.MayCall(stay->ownId, id, right, receiver == RoomMessage::Call::ToOthers))
    return Log::WarnOnce("not sent: the room doesn't allow the call ", operation);
  RoomMessage::Any message = RoomMessage::Call{id, receiver.value_or(0), Spares<std::string>::Take(),
                                               Spares<std::vector<Value>>::Take(), RoomClient::Time()};
  RoomMessage::Call& call = std::get<RoomMessage::Call>(message);
  call.operation = operation;
  call.arguments = arguments;
  const bool leaves = stay && receiver && !session.isOffline;
  // A robot comes back with the health that was written before, and a match ends with its score.
  if (leaves && right && right->isForAll) session.SendWaitingWrites(true);
  const bool isSound =
      leaves ? session.Send(message, operation) : ClientSession::CanBeSent(message, operation);
  if (isSound && runsHere)
    Run(operation, call.arguments, {RoomClient::OwnId(), RoomClient::IsMaster(), RoomClient::Time()});
  Spares<std::string>::Give(std::move(call.operation));
  Spares<std::vector<Value>>::Give(std::move(call.arguments));
}

void NetworkView::Run(std::string_view operation, const std::vector<Value>& arguments, CallOrigin origin) {
  const CallOrigin outer = std::exchange(caller, origin);
  CallResult result = CallResult::UnknownOperation;
  for (size_t i = 0; i < Object().Components().size() && result == CallResult::UnknownOperation; i++) {
    Component& component = *Object().Components()[i];
    result = component.Type().call(&component, operation, arguments, CallableFrom::Peers);
  }
  caller = outer;
  if (result == CallResult::Done) return;
  Log::WarnOnce("dropped from member ", origin.sender, ": the call ", Quoted(operation), " at ",
                Object().name,
                result == CallResult::WrongArguments ? " has the wrong arguments" : " is unknown");
}

NetworkView& NetworkComponent::View() const {
  if (!ownView) ownView = Object().Find<NetworkView>();
  if (!ownView) ownView = Object().Add<NetworkView>();
  return *ownView;
}
