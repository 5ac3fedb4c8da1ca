/*
 * Converts directions and rotations to pitch and yaw in degrees, and measures or eases angles
 * against the robot's stance, without keeping any state.
 */
#include "camera/look_angles.h"

#include "base/easing.h"
#include "catalogue/movement.h"
#include "robot/player.h"

// The signed excess over the limit, whose own sign is ignored: 50 against 30 gives 20, -50 gives
// -20, and 10 gives 0.
static float Beyond(float angle, float limit) {
  return angle - Clamp(angle, -std::abs(limit), std::abs(limit));
}

Vector3 Wrapped(Vector3 angles) {
  return {NormalizeAngle(angles.x), NormalizeAngle(angles.y), NormalizeAngle(angles.z)};
}

Vector3 SignedEulerOf(Rotation rotation) {
  return Wrapped(EulerOf(rotation));
}

Vector3 LookAngles(Vector3 direction) {
  const float level = std::hypot(direction.x, direction.z);
  return Vector3{-std::atan2(direction.y, level), std::atan2(direction.x, direction.z), 0} * DegreesPerRadian;
}

Vector2 SizeSeenBy(Rotation view, const Player& robot) {
  const Rotation toView = Inverse(view) * robot.Object().WorldRotation();
  Vector2 size;
  // The box's extent along an axis of the view is the sum of its three edges' shares there,
  // whatever their signs.
  for (const Vector3 axis : {Right, Up, Forward}) {
    const Vector3 edge = toView * Scale(axis, robot.dimensionsCached);
    size = size + Vector2{std::abs(edge.x), std::abs(edge.y)};
  }
  return size;
}

Vector3 WithinSoftLimits(Vector3 angles, Rotation robot, const Movement& movement, float seconds) {
  const float share = Clamp01(seconds * movement.angleLimitSoften);
  angles.y -= Beyond(NormalizeAngle(angles.y - EulerOf(robot).y), movement.yAngleLimit) * share;
  // Pitch is taken in the robot's own frame, after the yaw has been eased, so on a slope its
  // limits tilt with the robot.
  const float pitch = LookAngles(Inverse(robot) * (Euler(angles) * Forward)).x;
  angles.x -= Beyond(pitch, pitch > 0 ? movement.xAngleMin : movement.xAngleMax) * share;
  return angles;
}

float RollSeenFrom(float yaw, Rotation robot) {
  const Vector3 top = About(Up, -yaw) * (robot * Up);
  return std::atan2(-top.x, std::abs(top.y)) * DegreesPerRadian;
}
