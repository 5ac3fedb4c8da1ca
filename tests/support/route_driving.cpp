/*
 * Places a map, and drives the robot along a route by steering for points on it. InShortWays cuts
 * the route into these points; DriveRoute drops each one as the robot comes near, and runs the
 * game until none is left or no progress is made.
 */
#include "support/route_driving.h"

#include "base/clock.h"
#include "base/easing.h"
#include "picture/ground.h"

void PlaceMap(const std::string& name) {
  Assets::Find<Template>("Map")->Place(
      {}, [&](SceneObject& map) { map.Find<Ground>()->map = Assets::Find<Landscape>(name); });
}

static std::vector<Vector3> InShortWays(const std::vector<Vector3>& corners) {
  std::vector<Vector3> steps;
  for (size_t i = 1; i < corners.size(); i++) {
    // A way of 2.5 m gets 3 steps of 0.83 m. The 1 added keeps the count above zero where two
    // corners coincide.
    const int count = int(Distance(corners[i - 1], corners[i])) + 1;
    for (int step = 1; step <= count; step++)
      steps.push_back(Blend(corners[i - 1], corners[i], float(step) / count));
  }
  return steps;
}

std::optional<float> DriveRoute(TestDrive& drive, const std::vector<Vector3>& corners) {
  constexpr float LookAhead = 7, Patience = 4, FullLock = 25, SharpBend = 30, SpeedInBends = 9;
  constexpr size_t BrakingSteps = 14;
  const std::vector<Vector3> steps = InShortWays(corners);
  if (steps.empty()) return std::nullopt;
  drive.Reset({corners[0] + Up * .5f, Along(OnPlane(corners[1] - corners[0], Up))});
  const float start = Clock::Now();
  float lastProgress = start;
  for (size_t next = 0; next < steps.size();) {
    // Points count as reached from 7 m away, so the driver steers for one well ahead. Several can
    // be dropped without a frame between them.
    if (Length(OnPlane(steps[next] - drive.Place(), Up)) < LookAhead) {
      next++;
      lastProgress = Clock::Now();
      continue;
    }
    if (Clock::Now() - lastProgress > Patience) return std::nullopt;
    const auto bearing = [&](size_t step) {
      const Vector3 way = steps[std::min(step, steps.size() - 1)] - drive.Place();
      return SignedAngle(About(Up, drive.Heading()) * Forward, OnPlane(way, Up), Up);
    };
    // Judges the bend 14 points ahead, so that the robot slows down before it gets there.
    const bool brakes = std::fabs(bearing(next + BrakingSteps)) > SharpBend && drive.Speed() > SpeedInBends;
    drive.Look(0, drive.Heading());
    // A bearing of 10 degrees steers by 10 / 25 = 0.4; from 25 degrees on it is full lock.
    drive.Hold({Clamp(bearing(next) / FullLock, -1, 1), brakes ? 0.f : 1.f}, drive.frameTime);
  }
  return Clock::Now() - start;
}
