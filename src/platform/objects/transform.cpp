#include "objects/transform.h"

static float Share(float value, float whole) {
  return whole == 0 ? 0 : value / whole;
}
static Vector3 Unscale(Vector3 a, Vector3 scale) {
  return {Share(a.x, scale.x), Share(a.y, scale.y), Share(a.z, scale.z)};
}

Pose Transform::World() const {
  Pose pose = local;
  for (const Transform* above = outer; above; above = above->outer)
    pose = above->local * Pose{Scale(above->localScale, pose.position), pose.rotation};
  return pose;
}

Rotation Transform::WorldRotation() const {
  return outer ? outer->WorldRotation() * local.rotation : local.rotation;
}

Vector3 Transform::WorldScale() const {
  return outer ? Scale(outer->WorldScale(), localScale) : localScale;
}

Vector3 Transform::ToWorld(Vector3 localPoint) const {
  const Vector3 inOuter = local * Scale(localScale, localPoint);
  return outer ? outer->ToWorld(inOuter) : inOuter;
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
