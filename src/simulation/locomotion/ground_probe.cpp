// The lie of the ground that the robot is about to reach. Two planes through five probes, so that a bump
// under one wheel counts little.
#include "base/easing.h"
#include "locomotion/rotation_step.h"
#include "tuning/game_settings.h"
#include "tuning/wheel_settings.h"

namespace {
// The order matters. StartOf takes an odd number for the right side and one below RearLeft for the
// front, and hands the first four to WheelPlace.
enum Probe { FrontLeft, FrontRight, RearLeft, RearRight, Middle, ProbeCount };

Vector3 StartOf(const RotationStep& step, int probe) {
  const WheelSettings& wheels = GameSettings::Wheels();
  const Vector3 lead = step.body.Velocity() * wheels.velocitySecondsToExtendForGroundNormal;
  if (probe == Middle) return step.Centre() + lead;
  const Vector3 offset{wheels.groundRaycastWheelMoveToCenter * (probe % 2 ? -1 : 1),
                       wheels.metersToExtendToGetGroundNormalUp,
                       wheels.metersToExtendToGetGroundNormal * (probe < RearLeft ? 1 : -1)};
  return step.body.Exact() * step.car.WheelPlace(probe) + step.rotation * offset + lead;
}

Vector3 UpwardNormal(const Hit& a, const Hit& b, const Hit& c) {
  const Vector3 normal = Unit(Cross(b.point - a.point, c.point - a.point));
  // The order of the points may leave the normal pointing down, so the sign of its height turns it
  // over.
  return normal * SignOf(normal.y);
}
}  // namespace

ProbedGround ProbeGround(const RotationStep& step) {
  constexpr float Reach = 800, SecondsUntilFalling = 0.3f, SmoothSeconds = 0.3f, Wall = 88;
  SimpleCarController& car = step.car;
  const bool isFalling = step.Since(car.timeLastHadAnyGround) > SecondsUntilFalling;
  // A tumbling robot's own underside may face the sky, so after 0.3 seconds without ground the
  // rays go straight down instead.
  const Vector3 down = isFalling ? -Up : step.body.Exact().rotation * -Up;
  std::array<Hit, ProbeCount> hits;
  for (int probe = 0; probe < ProbeCount; probe++) {
    const std::optional<Hit> hit = step.CastAtScenery({StartOf(step, probe), down}, Reach);
    // One miss is enough to give up. The distance and the smoothed normal in the car then keep
    // their earlier values.
    if (!hit) return {Up, step.rotation * Forward, false};
    hits[probe] = *hit;
  }
  // Both planes share the middle probe. The mean isn't made a unit again: normals 60 degrees apart
  // give a length of about 0.87.
  const Vector3 up = (UpwardNormal(hits[FrontLeft], hits[FrontRight], hits[Middle]) +
                      UpwardNormal(hits[Middle], hits[RearRight], hits[RearLeft])) /
                     2;
  car.distanceToGround =
      std::min({hits[FrontLeft].distance, hits[FrontRight].distance, hits[RearRight].distance});
  car.smoothedGroundNormal =
      Spring(car.smoothedGroundNormal, up, car.currentSmoothGroundVelocity, SmoothSeconds, step.seconds);
  return {up, Cross(step.rotation * Right, car.smoothedGroundNormal),
          Angle(car.smoothedGroundNormal, Up) <= Wall};
}
