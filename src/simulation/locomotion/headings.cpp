/*
 * Finds angles by crossing an axis with an up direction, which leaves a direction level with the
 * ground or within the robot's own plane.
 */
#include "locomotion/headings.h"

float HeadingOf(Rotation rotation) {
  const Vector3 ahead = Cross(rotation * Right, Up);
  return std::atan2(ahead.x, ahead.z) * DegreesPerRadian;
}

Rotation LevelYaw(Rotation rotation) {
  return About(Up, EulerOf(rotation).y);
}

float GetSteerFromCamera(Rotation toRot, Rotation cameraRot) {
  const Vector3 up = toRot * Up;
  return SignedAngle(toRot * Forward, Cross(LevelYaw(cameraRot) * Right, up), up);
}

float GetSteerAngleIndependent(Rotation rotation) {
  const Vector3 up = rotation * Up;
  // With the robot upright, the cross product is the world's right.
  return SignedAngle(rotation * Forward, Cross(up, Forward), up);
}
