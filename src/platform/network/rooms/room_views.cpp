#include "network/rooms/room_views.h"

#include <algorithm>

#include "base/log.h"
#include "network/rooms/client_session.h"
#include "network/rooms/room_client.h"
#include "network/rooms/state_stream.h"
#include "objects/scene.h"
#include "objects/template.h"

static std::map<int, Ref<NetworkView>> views;

// A view on a hidden object isn't created yet, but calls must reach it.
static struct SceneViewFinder : Trackable {
  SceneViewFinder() { Scenes::loaded.Subscribe(*this, &SceneViewFinder::Search); }
  void Search(Scene& scene) {
    for (const auto& root : scene.Roots())
      for (NetworkView* view : root->AllBelow<NetworkView>(Which::InactiveToo)) RoomViews::Enter(*view);
  }
} sceneViewFinder;

void RoomViews::Enter(NetworkView& view) {
  if (view.id == 0) return;
  if (view.id < 0 || (view.id >= ViewsOfEachMember && !view.placedFor))
    return Log::Error("the view of ", view.Object().name, " needs an id from 1 to ", ViewsOfEachMember - 1);
  // The next map may stand beside the old one for a moment: its views take over.
  const NetworkView* old = std::exchange(views[view.id], view);
  if (old && old != &view && !view.placedFor && old->Object().InScene() == view.Object().InScene())
    Log::Error("the views of ", old->Object().name, " and ", view.Object().name, " have the same id");
}

void RoomViews::Forget(NetworkView& view) {
  if (Find(view.id) != &view) return;
  views.erase(view.id);
  RoomStay* stay = ClientSession::Current().ActiveStay();
  if (!stay || !view.placedFor || !view.IsRunHere()) return;
  stay->room.RemoveView(view.id);
  ClientSession::Current().Send(RoomMessage::Removed{view.id});
}

NetworkView* RoomViews::Find(int id) {
  const auto found = views.find(id);
  return found == views.end() ? nullptr : found->second.Get();
}

void RoomViews::Reset() {
  views.clear();
  NetworkView::sendsEachSecond = NetworkView::UsualSendsEachSecond;
}

static bool HasView(const Template& wanted) {
  return std::ranges::count(wanted.recipe.components, &ComponentType::Of<NetworkView>(),
                            &ComponentRecipe::type);
}

NetworkView* RoomViews::Place(const PlacedTemplate& placed, const NetworkView::Prepare& prepare) {
  const Asset<Template> wanted = Assets::Find<Template>(placed.name);
  if (!wanted || !HasView(*wanted)) {
    Log::WarnOnce("not placed: ", Quoted(placed.name), " is no template with a NetworkView");
    return nullptr;
  }
  NetworkView* view = nullptr;
  wanted->Place(placed.pose, [&](SceneObject& object) {
    view = object.Find<NetworkView>();
    view->id = placed.view;
    view->placedFor = placed.owner;
    Enter(*view);
    if (prepare) prepare(object);
  });
  return view;
}

// Hidden at once, so that nothing in them runs another update without an owner.
void RoomViews::RemoveOwnerless() {
  const Room* room = RoomClient::Current();
  if (!room)  // the next room may count another server's time
    for (const auto& [id, view] : views)
      if (view) view->newestStateAt = 0;
  std::vector<Ref<NetworkView>> ownerless;
  std::erase_if(views, [&](const auto& entry) {
    if (entry.first < ViewsOfEachMember || (room && room->OwnerOf(entry.first))) return false;
    ownerless.push_back(entry.second);
    return true;
  });
  for (const Ref<NetworkView>& view : ownerless) {
    if (!view) continue;
    view->Object().SetActive(false);
    view->Object().Destroy();
  }
}

void RoomViews::Take(const RoomMessage::Call& call) {
  if (NetworkView* view = Find(call.view))
    view->Run(call.operation, call.arguments, {call.sender, call.wasMaster, call.sentAt});
  else
    Log::WarnOnce("dropped from member ", call.sender, ": the call ", Quoted(call.operation),
                  " has no view here");
}

// By index, since whoever is visited may add components.
static void ForEachSender(SceneObject& object, auto&& visit) {
  for (size_t i = 0; i < object.Components().size(); i++)
    if (auto* sender = As<StateSender>(object.Components()[i].get())) visit(*sender);
}

void RoomViews::Take(const RoomMessage::State& state) {
  NetworkView* view = Find(state.view);
  if (!view || !view->IsEnabled() || view->IsMine() || state.sentAt <= view->newestStateAt) return;
  view->newestStateAt = state.sentAt;
  size_t next = 0;
  ForEachSender(view->Object(), [&](StateSender& sender) {
    const std::string_view part = next < state.parts.size() ? std::string_view(state.parts[next++]) : "";
    if (!part.empty() && !sender.TakeState(part, state.sentAt))
      Log::WarnOnce("dropped from member ", view->OwnerId(), ": a broken state of ", view->Object().name);
  });
}

void RoomViews::SendState(NetworkView& view) {
  RoomMessage::State state{view.id, RoomClient::Time()};
  bool hasNews = false;
  ForEachSender(view.Object(), [&](StateSender& sender) {
    WireWriter writer;
    sender.PutState(writer);
    if (!writer.IsSound()) Log::WarnOnce("not sent: a state of ", view.Object().name, " isn't finite");
    hasNews |= !state.parts.emplace_back(writer.IsSound() ? std::move(writer.bytes) : "").empty();
  });
  if (hasNews) ClientSession::Current().Send(std::move(state), "a state");
}

void RoomViews::SendStates() {
  double& due = ClientSession::Current().stay->nextStatesAt;
  const double now = RoomClient::Time(), interval = 1 / std::max(NetworkView::sendsEachSecond, 1.f);
  const bool isDue = now >= due || now < due - 1;  // the clock may have been set back
  // Counted on from when it was due, so that the rate holds whatever the frames are.
  if (isDue) due = std::clamp(due + interval, now + interval / 2, now + interval);
  // By id, since whoever writes a state may place or remove views.
  for (auto next = views.begin(); next != views.end();) {
    const auto [id, view] = *next;
    if (view && view->IsRunning() && view->IsMine() && (std::exchange(view->isStateUrgent, false) || isDue))
      SendState(*view);
    next = views.upper_bound(id);
  }
}
