/*
 * Turns smoothly after the target's heading and looks at a point above it from behind, coming
 * closer where something is in the way.
 */
#include "proving_ground/chase_camera.h"

#include "base/clock.h"
#include "base/easing.h"
#include "objects/component_entry.h"
#include "physics/cast.h"

COMPONENT(ChaseCamera);

float ChaseCamera::TargetYaw() const {
  return SignedAngle(Forward, OnPlane(target->Ahead(), Up), Up);
}

void ChaseCamera::Follow(SceneObject& body) {
  target = body;
  yaw = TargetYaw();
  freeDistance = distance;
}

void ChaseCamera::LateUpdate() {
  constexpr float Clearance = 0.4f, BackingOutRate = 3;
  if (!target) return;
  yaw = DampAngle(yaw, TargetYaw(), turnRate, Clock::FrameTime());
  const Rotation view = Euler({pitch, yaw, 0});
  const Ray backwards{target->Position() + Up * height, view * -Forward};
  const std::optional<Hit> wall = CastSphere(backwards, Clearance, distance, {Layers::Mask({"Default"})});
  // A wall counts at once, but the way back out is damped: with a wall at 3 the camera jumps to 3,
  // then eases towards 8.5 once it is gone.
  freeDistance = std::min(Damp(freeDistance, distance, BackingOutRate, Clock::FrameTime()),
                          wall ? wall->distance : distance);
  Object().MoveTo({backwards.At(freeDistance), view});
}
