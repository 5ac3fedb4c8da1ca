// Inside of physics: between our vectors and Bullet's. The formulas are the same for either hand.
#pragma once
#include <LinearMath/btTransform.h>

#include "base/space.h"

inline btVector3 ToSolver(Vector3 a) {
  return {a.x, a.y, a.z};
}
inline btTransform ToSolver(const Pose& pose) {
  const Rotation turn = Unit(pose.rotation);
  return btTransform(btQuaternion(turn.x, turn.y, turn.z, turn.w), ToSolver(pose.position));
}
inline Vector3 FromSolver(const btVector3& a) {
  return {a.x(), a.y(), a.z()};
}
inline Pose FromSolver(const btTransform& transform) {
  const btQuaternion turn = transform.getRotation();
  return {FromSolver(transform.getOrigin()), Unit(Rotation{turn.x(), turn.y(), turn.z(), turn.w()})};
}
