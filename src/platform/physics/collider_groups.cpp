#include "physics/collider_groups.h"

#include "base/easing.h"
#include "physics/layer_rules.h"
#include "physics/rigid_body.h"
#include "physics/solver_body.h"

namespace {

struct Groups {
  ColliderGroups::List moving, fixed;
  std::vector<Ref<Collider>> waiting;
  BoxTree fixedTree;
  LayerMask fixedLayers = 0;  // of all that is in the tree
  bool isTreeStale = false, hasNewsOfFixed = false;
  void FixedChanged() { isTreeStale = hasNewsOfFixed = true; }
};
// Never freed, since objects with static storage end in no known order.
Groups& groups = *new Groups;

float Volume(const Box& box) {
  const Vector3 size = box.Size();
  return size.x * size.y * size.z;
}

// Of a box that has the mass 1, about a point at this offset from its middle.
Vector3 InertiaOf(Vector3 size, Vector3 offset) {
  const Vector3 spread = Scale(size, size) / 12 + Scale(offset, offset);
  return {spread.y + spread.z, spread.x + spread.z, spread.x + spread.y};
}

ColliderGroup::Core CoreOf(const GroupedCollider& member) {
  constexpr float Share = 0.7f;
  const auto& [pose, form] = member.placed;
  const Vector3 size = form.Bounds().Size();
  float radius = std::min({size.x, size.y, size.z}) / 2;
  Vector3 middle;
  if (form.kind == ColliderForm::Shaped) {
    if (!form.IsConvex()) return {};
    const std::span<const Vector3> corners = form.shape->HullCorners();
    for (const Vector3 corner : corners)
      middle += Scale(corner, form.scale) / static_cast<float>(corners.size());
    form.TrianglesIn(form.Bounds(), [&](const CollisionTriangle& face) {
      radius = std::min(radius, Distance(face.Nearest(middle), middle));
    });
  }
  return {member.collider, pose * middle, Share * radius};
}

PlacedForm Placed(const Pose& root, const PlacedForm& within) {
  return {root * within.pose, within.form};
}

constexpr float Slack = 2;  // for members that moved within a root since they were read

// Saves reading each of a robot's colliders for each ray in the world. The root's place is fresh.
bool MayReach(const ColliderGroup& group, const Ray& ray, float thickness, float length) {
  const float reach = group.radius + Slack + thickness;
  const Vector3 toRoot = group.root.Position() - ray.start;
  const Vector3 gap = toRoot - ray.direction * Clamp(Dot(toRoot, ray.direction), 0, length);
  return Dot(gap, gap) <= reach * reach;
}

bool Passes(const Collider& collider, const CastFilter& filter) {
  return HasLayer(filter.layers, collider.Object().layer) && !collider.isTrigger &&
         std::ranges::find(filter.skipped, &collider) == filter.skipped.end() &&
         (!filter.accepts || filter.accepts(collider));
}

template <class Wanted>
void VisitMembers(const ColliderGroup& group, const Wanted& wanted, const ColliderGroups::Visit& visit) {
  for (const GroupedCollider& member : group.members) {
    if (!wanted(*member.collider)) continue;
    if (group.isFixed)
      visit(*member.collider, group.fixedForm);
    else
      visit(*member.collider, Placed(group.root.World(), member.collider->Within(group.root)));
  }
}

}  // namespace

ColliderGroup::ColliderGroup(SceneObject& root, RigidBody* body, bool isFixed)
    : root(root), body(body), isFixed(isFixed), inSolver(std::make_unique<SolverBody>(*this)) {}

ColliderGroup::~ColliderGroup() = default;

// Casts look at hit boxes themselves, so those only take turns in telling how far the group reaches.
bool ColliderGroup::IsDue(const GroupedCollider& member) const {
  constexpr size_t Turns = 8;
  const Collider& collider = *member.collider;
  return !member.wasRead || member.isSolid || isFixed || !(collider.isHitBox || collider.isTrigger) ||
         member.layer != collider.Object().layer || (&member - members.data() + readings) % Turns == 0;
}

void ColliderGroup::Read() {
  pose = root.World();
  bool hasChanged = isReshaped;
  readings++;
  for (GroupedCollider& member : members) {
    if (!IsDue(member)) continue;
    member.wasRead = true;
    const Collider& collider = *member.collider;
    const PlacedForm placed = collider.Within(root);
    const bool isSolid = !collider.isTrigger && !collider.isHitBox && placed.form != ColliderForm{};
    const int layer = collider.Object().layer;
    if (placed == member.placed && isSolid == member.isSolid && layer == member.layer) continue;
    hasChanged = true;
    isRearranged |= isSolid;
    isReshaped |= isSolid != member.isSolid ||
                  (isSolid && (placed.form != member.placed.form || layer != member.layer));
    member = {member.collider, placed, layer,
              isSolid,         true,   placed.form.shape ? placed.form.shape->shared_from_this() : nullptr,
              placed.Bounds()};
  }
  if (hasChanged) Measure();
  if (isFixed) fixedForm = Placed(pose, members[0].placed);
}

void ColliderGroup::Measure() {
  constexpr float LeastVolume = 1e-6f;
  constexpr int SceneryLayer = 0;
  Box bounds{{}, {}};
  core = {};
  layers = 0;
  Vector3 moment, inertiaAtOrigin;
  float volume = 0;
  for (const GroupedCollider& member : members) {
    bounds.Grow(member.bounds);
    layers |= LayerBit(member.layer);
    if (!member.isSolid) continue;
    const float weight = std::max(Volume(member.placed.form.Bounds()), LeastVolume);
    volume += weight;
    moment += member.bounds.Middle() * weight;
    inertiaAtOrigin += InertiaOf(member.bounds.Size(), member.bounds.Middle()) * weight;
    if (!body || !HasLayer(LayersMetBy(member.layer), SceneryLayer)) continue;
    if (const Core inner = CoreOf(member); inner.radius > core.radius) core = inner;
  }
  radius = Length(Absolute(bounds.Middle()) + bounds.Size() / 2);
  centre = volume > 0 ? moment / volume : Vector3{};
  inertiaPerMass = volume > 0 ? inertiaAtOrigin / volume - InertiaOf({}, centre) : Vector3{1, 1, 1};
}

void ColliderGroups::Enter(Collider& collider) {
  Leave(collider);
  groups.waiting.push_back(collider);
}

void ColliderGroups::Leave(Collider& collider) {
  ColliderGroup* group = std::exchange(collider.group, nullptr);
  if (!group) return;
  const auto member = std::ranges::find(group->members, &collider, &GroupedCollider::collider);
  group->isReshaped |= member->isSolid;
  group->members.erase(member);
  if (!group->body) Close(*group);
}

ColliderGroup& ColliderGroups::Open(RigidBody& body) {
  for (Collider* collider : body.Object().AllBelow<Collider>())
    if (collider->group) Enter(*collider);
  return *groups.moving.emplace_back(std::make_unique<ColliderGroup>(body.Object(), &body, false));
}

void ColliderGroups::Close(ColliderGroup& group) {
  while (!group.members.empty()) Enter(*group.members.back().collider);
  if (group.isFixed) groups.FixedChanged();
  List& list = group.isFixed ? groups.fixed : groups.moving;
  list.erase(std::ranges::find(list, &group, &std::unique_ptr<ColliderGroup>::get));
}

void ColliderGroups::Settle() {
  for (size_t i = 0; i < groups.waiting.size(); i++) {
    Collider* collider = groups.waiting[i];
    if (!collider || !collider->IsRunning() || collider->group) continue;
    if (RigidBody* body = RigidBody::Above(collider->Object())) {
      collider->group = body->group;
    } else {
      auto group = std::make_unique<ColliderGroup>(collider->Object(), nullptr, collider->isFixed);
      collider->group =
          (collider->isFixed ? groups.fixed : groups.moving).emplace_back(std::move(group)).get();
      if (collider->isFixed) groups.FixedChanged();
    }
    collider->group->members.push_back({collider});
    collider->group->Read();
  }
  groups.waiting.clear();

  if (!std::exchange(groups.isTreeStale, false)) return;
  std::vector<Box> boxes;
  groups.fixedLayers = 0;
  for (const auto& group : groups.fixed) {
    boxes.push_back(group->fixedForm.Bounds());
    groups.fixedLayers |= group->layers;
  }
  groups.fixedTree = BoxTree(boxes, true);
}

void ColliderGroups::ReadFixedAgain() {
  for (const auto& group : groups.fixed) group->Read();
  groups.FixedChanged();
}

const ColliderGroups::List& ColliderGroups::Moving() {
  return groups.moving;
}

const ColliderGroups::List& ColliderGroups::Fixed() {
  return groups.fixed;
}

bool ColliderGroups::TakeNewsOfFixed() {
  return std::exchange(groups.hasNewsOfFixed, false);
}

void ColliderGroups::Along(const Ray& ray, float thickness, const float& length, const CastFilter& filter,
                           const Visit& visit) {
  Settle();
  const auto wanted = [&](const Collider& collider) { return Passes(collider, filter); };
  if (groups.fixedLayers & filter.layers)
    groups.fixedTree.Along(
        ThickRay(ray, {thickness, thickness, thickness}), length,
        [&](int number, ThickRay::Stretch) { VisitMembers(*groups.fixed[number], wanted, visit); });
  for (const auto& group : groups.moving) {
    if (!(group->layers & filter.layers)) continue;
    const RigidBody* body = group->body;
    if (body && (body == filter.skippedBody || (filter.meets && !filter.meets(*body)))) continue;
    if (MayReach(*group, ray, thickness, length)) VisitMembers(*group, wanted, visit);
  }
}

void ColliderGroups::In(const Box& region, const Wanted& wanted, const Visit& visit) {
  groups.fixedTree.In(region, [&](int number) { VisitMembers(*groups.fixed[number], wanted, visit); });
  for (const auto& group : groups.moving)
    if (Grown(region, Vector3{1, 1, 1} * (group->radius + Slack)).Holds(group->root.Position()))
      VisitMembers(*group, wanted, visit);
}

bool MayMeet(const Collider& a, const Collider& b) {
  return HasLayer(LayersMetBy(a.Object().layer), b.Object().layer) && !a.Ignores(b);
}
