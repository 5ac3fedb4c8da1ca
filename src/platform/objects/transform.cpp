#include "objects/transform.h"

#include "base/arithmetic.h"

static Vector3 Unscale(Vector3 a, Vector3 scale) {
  return {Ratio(a.x, scale.x), Ratio(a.y, scale.y), Ratio(a.z, scale.z)};
}

// Most links of a tree only hold things, and the sums of a turn can be spared.
static bool Turns(const Pose& local) {
  return local.rotation != Rotation{};
}

Pose Transform::World() const {
  Pose pose = local;
  for (const Transform* above = outer; above; above = above->outer) {
    pose.position = Scale(above->localScale, pose.position);
    if (Turns(above->local))
      pose = above->local * pose;
    else
      pose.position += above->local.position;
  }
  return pose;
}

Rotation Transform::WorldRotation() const {
  if (!outer) return local.rotation;
  const Rotation around = outer->WorldRotation();
  return Turns(local) ? around * local.rotation : around;
}

Vector3 Transform::WorldScale() const {
  return outer ? Scale(outer->WorldScale(), localScale) : localScale;
}

Vector3 Transform::ToWorld(Vector3 point) const {
  for (const Transform* here = this; here; here = here->outer) {
    point = Scale(here->localScale, point);
    point = Turns(here->local) ? here->local * point : here->local.position + point;
  }
  return point;
}

Vector3 Transform::ToLocal(Vector3 worldPoint) const {
  const Vector3 inOuter = outer ? outer->ToLocal(worldPoint) : worldPoint;
  return Unscale(Inverse(local) * inOuter, localScale);
}

void Transform::MoveTo(const Pose& world) {
  if (!outer) {
    local = world;
    return;
  }
  local = {outer->ToLocal(world.position), Inverse(outer->WorldRotation()) * world.rotation};
}

void Transform::Attach(const Transform* newOuter, bool keepWorldPlace) {
  const Pose world = World();
  const Vector3 worldScale = WorldScale();
  outer = newOuter;
  if (!keepWorldPlace) return;
  MoveTo(world);
  localScale = outer ? Unscale(worldScale, outer->WorldScale()) : worldScale;
}
