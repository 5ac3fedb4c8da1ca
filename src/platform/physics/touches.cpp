#include "physics/touches.h"

#include "physics/collider_groups.h"
#include "physics/rigid_body.h"
#include "physics/solver_shapes.h"

namespace {

// The pairs of one step: in the order in which they were found, which is the same in every run, and sorted by
// address for looking them up.
class PairList {
 public:
  std::vector<TouchingPair> pairs;

  void Index() {
    keys.clear();
    for (const TouchingPair& pair : pairs) keys.push_back(KeyOf(pair));
    std::ranges::sort(keys);
  }
  bool Has(const TouchingPair& pair) const { return std::ranges::binary_search(keys, KeyOf(pair)); }

 private:
  using Key = std::tuple<const Collider*, const Collider*, bool>;
  std::vector<Key> keys;
  static Key KeyOf(const TouchingPair& pair) {
    const Collider *a = pair.a, *b = pair.b;
    return {std::min(a, b), std::max(a, b), pair.isTrigger};
  }
};

PairList present, earlier;

enum class Phase { Began, Stayed, Ended };

void TellOne(ContactListener& listener, const Contact& contact, Phase phase, bool isTrigger) {
  if (isTrigger)
    phase == Phase::Began ? listener.TriggerEntered(contact.own, contact.other)
                          : listener.TriggerLeft(contact.own, contact.other);
  else if (phase == Phase::Began)
    listener.TouchBegan(contact);
  else
    phase == Phase::Stayed ? listener.TouchStayed(contact) : listener.TouchEnded(contact);
}

void TellSide(const TouchingPair& pair, Phase phase) {
  const std::span points(pair.points.data(), phase == Phase::Ended ? 0 : pair.pointCount);
  const Contact contact{*pair.a.Get(),         *pair.b.Get(), pair.points[0].point, pair.points[0].normal,
                        pair.relativeVelocity, pair.impulse,  pair.depth,           points};
  const auto tellAt = [&](const SceneObject& object) {
    for (size_t i = 0; i < object.Components().size(); i++) {  // a listener may add components
      Component& component = *object.Components()[i];
      if (!component.IsRunning()) continue;
      if (auto* listener = As<ContactListener>(&component))
        TellOne(*listener, contact, phase, pair.isTrigger);
    }
  };
  const RigidBody* body = contact.own.Body();
  tellAt(contact.own.Object());
  if (body && &body->Object() != &contact.own.Object()) tellAt(body->Object());
}

void TellBoth(TouchingPair pair, Phase phase) {
  if (!pair.a || !pair.b || (pair.isTrigger && phase == Phase::Stayed)) return;
  TellSide(pair, phase);
  std::swap(pair.a, pair.b);
  pair.relativeVelocity = -pair.relativeVelocity;
  for (ContactPoint& point : pair.points) point.normal = -point.normal;
  TellSide(pair, phase);
}

void FindWhatIsIn(Collider& trigger) {
  const PlacedForm volume = trigger.InWorld();
  const Box bounds = volume.Bounds();
  const RigidBody* body = trigger.Body();
  const auto wanted = [&](const Collider& other) {
    return !other.isTrigger && other.Body() != body && MayMeet(trigger, other);
  };
  const auto visit = [&](Collider& other, const PlacedForm& placed) {
    if (placed.Bounds().Meets(bounds) && FormsOverlap(volume, placed)) Touches::Add({trigger, other, true});
  };
  ColliderGroups::In(bounds, std::ref(wanted), std::ref(visit));
}

}  // namespace

void Touches::Add(const TouchingPair& pair) {
  present.pairs.push_back(pair);
}

void Touches::FindTriggered() {
  for (const ColliderGroups::List* list : {&ColliderGroups::Fixed(), &ColliderGroups::Moving()})
    for (const auto& group : *list)
      for (const GroupedCollider& member : group->members)
        if (!member.isSolid && member.collider->isTrigger) FindWhatIsIn(*member.collider);
}

void Touches::Subscribe() {
  // Taken out of the lists, since a listener may step the world by hand.
  static std::vector<std::pair<TouchingPair, Phase>> spare;
  auto news = std::move(spare);
  news.clear();
  present.Index();
  earlier.Index();  // only now, so that a destroyed collider is not taken for a new one at its address
  for (const TouchingPair& pair : earlier.pairs)
    if (!present.Has(pair)) news.emplace_back(pair, Phase::Ended);
  for (const TouchingPair& pair : present.pairs)
    news.emplace_back(pair, earlier.Has(pair) ? Phase::Stayed : Phase::Began);
  std::swap(present, earlier);
  present.pairs.clear();
  for (const auto& [pair, phase] : news) TellBoth(pair, phase);
  spare = std::move(news);
}
