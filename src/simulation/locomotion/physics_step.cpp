// The half of moving that runs with the physics. It neither drives nor steers.
#include "locomotion/physics_step.h"

#include "base/clock.h"
#include "base/easing.h"
#include "locomotion/robot_gravity.h"
#include "match/match_manager.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "tuning/heli_settings.h"
#include "tuning/leg_settings.h"
#include "tuning/wheel_settings.h"
#include "tuning/wing_settings.h"

namespace {
// Flying goes before legs and legs before wheels. In flight, touching the ground changes nothing.
float DragOf(const DrivenRobot& robot) {
  if (robot.player.flying) return robot.part.wings ? GameSettings::Wings().drag : GameSettings::Heli().drag;
  const LegSettings& legs = GameSettings::Legs();
  if (robot.part.legs) return robot.player.hasGroundThisFrame ? legs.dragWhenGrounded : legs.dragWhenInAir;
  const WheelSettings& wheels = GameSettings::Wheels();
  return robot.car.hasAnyGround ? wheels.dragWhenGrounded : wheels.dragWhenInAir;
}

void MeasureVelocity(const DrivenRobot& robot) {
  SimpleCarController& car = robot.car;
  const Vector3 velocity = robot.player.Velocity();
  car.localVelocity = Inverse(robot.body.Exact().rotation) * velocity;
  // Only the part along the intended heading is kept: 10 metres a second at 60 degrees to it give
  // 5 ahead and nothing sideways.
  car.intendedLocalVelocity = Forward * Dot(velocity, car.IntendedRotation() * Forward);
}

float SkidParticleRate(const DrivenRobot& robot) {
  const WheelSettings& wheels = GameSettings::Wheels();
  const Player& player = robot.player;
  const Vector3 acceleration = player.isMine ? player.acceleration : player.accelerationSmoothed;
  // Sliding left counts like sliding right, and reversing like driving ahead, because the curves
  // get absolute speeds.
  const float rate =
      wheels.wheelSkidParticlesOverDistanceVsForwardSpeed.At(std::fabs(robot.car.localVelocity.z)) +
      wheels.wheelSkidParticlesOverDistanceVsSideSpeed.At(std::fabs(robot.car.localVelocity.x)) +
      wheels.wheelSkidParticlesOverDistanceVsAccel.At(Length(acceleration));
  return player.isMine ? rate
                       : rate * wheels.wheelSkidParticlesMultVsDistanceNotMine.At(player.distanceFromCamera);
}

// From the rotations, so that it also holds the turns that were made without any spin.
Vector3 SpinBetween(Rotation before, Rotation after, float seconds) {
  const Rotation turn = after * Inverse(before);
  const Vector3 axis{turn.x, turn.y, turn.z};
  // A rotation and its negative are the same turn, so the sign of w picks the shorter way. A
  // quarter turn in 0.02 seconds has a half angle of 0.785, which gives about 78.5 radians a
  // second.
  return Unit(axis) * (SignOf(turn.w) * 2 * std::atan2(Length(axis), std::fabs(turn.w)) / seconds);
}

void RecordStep(const DrivenRobot& robot) {
  SimpleCarController& car = robot.car;
  const Rotation rotation = robot.body.Exact().rotation;
  const Vector3 spin = SpinBetween(car.actualRotationLastFixedUpdate, rotation, robot.seconds);
  // At least 1, or the share of the new spin would exceed the whole. With 5, each step counts for
  // a fifth.
  const float steps = std::max(GameSettings::General().steerVelocityRollAverageFrameCt, 1.f);
  car.angularVelRollingAverage = Blend(car.angularVelRollingAverage, spin, 1 / steps);
  if (!car.hasAnyGround && !robot.player.flying)
    car.angularVelRollingAverage *= GameSettings::Wheels().rollingVelocityMultWhenInAirPerFrame;
  car.actualRotationLastFixedUpdate = rotation;
  car.velocityLastUpdate = robot.body.Velocity();
  car.angularVelocityLastUpdate = robot.body.Spin();
}
}  // namespace

// Robots that this machine controls take every step, others only the first of a frame. The frame
// number is stored before that choice, so the next step can tell that it isn't the first.
void SimpleCarController::PhysicsStep() {
  if (!DrivenRobot::IsComplete(*player)) return;
  // What is only shown here needs no more than one step a frame.
  const bool isFirstOfFrame =
      std::exchange(lastFixedUpdateFrame, Clock::FrameNumber()) != Clock::FrameNumber();
  if (!isFirstOfFrame && !playerControlledByClient) return;

  const DrivenRobot robot(*player, Clock::StepTime());
  if (player->robotGravity) player->robotGravity->SetEnabled(playerControlledByClient);
  if (player->isMine)
    robot.body.collisionDetection = GameSettings::General().collisionDetectionModeContinuous;
  if (playerControlledByClient) {
    // Only the level speed is taken away, so a frozen robot still falls.
    if (MatchManager::FreezeMovement()) robot.body.SetVelocity(Up * robot.body.Velocity().y);
    robot.body.drag = DragOf(robot);
    GuardAgainstTunnelling(robot);
  }
  // The request is cleared as it is read, so one request gives one burst.
  if (std::exchange(turboNextFrame, false)) StartTurboBurst(robot);
  // After the freeze and the burst, so that it sees what they did to the velocity, and before the
  // skid particles, which read the local velocity.
  MeasureVelocity(robot);
  wheelSkidParticlesPerTime = SkidParticleRate(robot);
  if (player->IsAlive()) Fly(robot);
  if (robot.part.helicopter) SpinRotor(robot);
  if (WheelsExist()) {
    KeepUpWheels(robot);
    if (playerControlledByClient) CancelSidewaysVelocity(robot);
  }
  // This comes last: it stores the rotation that the next step's spin is measured from, and the
  // velocities as the stages have left them.
  RecordStep(robot);
}
