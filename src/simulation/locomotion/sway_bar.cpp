#include "locomotion/sway_bar.h"

#include "base/clock.h"
#include "base/content.h"
#include "locomotion/driven_robot.h"
#include "objects/component_entry.h"
#include "physics/wheel.h"

COMPONENT(SwayBar);

static const std::string SwayBarFile = "tuning/SwayBar";
static const bool swayBarIsKnown = ContentKind::Enter<SwayBar>(SwayBarFile);

void SwayBar::Created() {
  Content::Read(SwayBarFile, *this);
  controller = Object().Find<SimpleCarController>();
}

SwayBar::WheelGround SwayBar::GroundUnder(const DrivenRobot& robot, int index) const {
  const SprungWheel& wheel = *robot.car.wheels[index];
  if (wheel.travel <= 0) return {};
  if (!useWheelControllers) {
    const WheelContact* contact = wheel.Touched();
    return contact ? WheelGround{contact->point, wheel.Extension() / wheel.travel} : WheelGround{};
  }
  const float radius = wheel.radius * wheel.Object().WorldScale().y;
  const Pose pose = robot.body.Exact();
  const std::optional<Hit> hit =
      robot.CastAtScenery({pose * robot.car.WheelPlace(index), pose.rotation * -Up}, radius + wheel.travel);
  return hit ? WheelGround{hit->point, std::max(hit->distance - radius, 0.f) / wheel.travel} : WheelGround{};
}

void SwayBar::PhysicsStep() {
  const SimpleCarController& car = *controller;
  if (!useSwayBar || !car.IsEnabled() || !car.playerControlledByClient || !car.WheelsExist() ||
      !DrivenRobot::IsComplete(*car.player))
    return;
  const DrivenRobot robot(*car.player, Clock::StepTime());
  const Vector3 up = robot.body.Exact().rotation * Up;
  const auto push = [&](const WheelGround& ground, float force) {
    if (ground.point) robot.body.PushAt(up * force, *ground.point);
  };
  float force = 0;
  for (const int first : {0, 2}) {
    const WheelGround left = GroundUnder(robot, first), right = GroundUnder(robot, first + 1);
    const float strength = first == 0 ? robot.part.antiRollForceFront : robot.part.antiRollForceRear;
    force = strength * forceMultiplier * (left.extendedShare - right.extendedShare);
    push(left, -force);
    push(right, force);
  }
  // A middle axle has no bar of its own. The rear one's lifts both of its wheels alike.
  for (int i = 4; i < std::ssize(car.wheels); i++) push(GroundUnder(robot, i), force);
}
