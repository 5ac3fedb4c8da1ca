// What a robot does in each physics step beside its controller: it measures its motion, and keeps up the
// pushes of turbo, hand brake and jump.
#include "base/clock.h"
#include "base/easing.h"
#include "camera/look_angles.h"
#include "input/pilot.h"
#include "locomotion/driven_robot.h"
#include "locomotion/movement_shakes.h"
#include "match/match_manager.h"
#include "physics/wheel.h"
#include "tuning/camera_settings.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"

namespace {
void MeasureMotion(const DrivenRobot& robot) {
  Player& player = robot.player;
  const Vector3 velocity = player.Velocity();
  constexpr float ForgottenASecond = 15, SmoothingRate = 18, CalmAfterRespawn = 0.2f;
  player.recentTopSpeed =
      std::max(Length(velocity), player.recentTopSpeed - ForgottenASecond * robot.seconds);
  if (player.hasGroundThisFrame)
    player.timeFallingInAir = 0;
  else if (velocity.y < 0)
    player.timeFallingInAir += robot.seconds;
  if (player.IsAlive())
    player.acceleration = (velocity - std::exchange(player.lastVelocity, velocity)) / robot.seconds;
  // The drive pushes once a frame, so at low frame rates every other step has none.
  player.accelerationSmoothed =
      Damp(player.accelerationSmoothed, player.acceleration, SmoothingRate, robot.seconds);
  player.smoothVelocity = Spring(player.smoothVelocity, velocity, player.smoothVelocitySpeed,
                                 GameSettings::Camera().smoothVelocityDampTime, robot.seconds);
  const Rotation rotation = robot.body.Exact().rotation;
  player.angularVelocity =
      SignedEulerOf(rotation * Inverse(std::exchange(player.previousRotation, rotation))) / robot.seconds;
  if (robot.Since(player.timeLastRespawned) < CalmAfterRespawn)
    player.acceleration = player.accelerationSmoothed = player.angularVelocity = {};
}

void FeelHardBraking(const DrivenRobot& robot) {
  const CameraSettings& camera = GameSettings::Camera();
  Player& player = robot.player;
  const bool brakesHard =
      player.hasGroundThisFrame && !robot.part.legs &&
      Dot(player.accelerationSmoothed, player.Velocity()) < 0 &&
      std::fabs(Dot(player.accelerationSmoothed, robot.body.Exact().rotation * Forward)) >=
          camera.highAccelerationSlowdown;
  float& time = player.timeWithHighAccelerationTowardsZero;
  const float before = std::exchange(time, brakesHard ? time + robot.seconds : 0);
  if (before <= camera.highAccelerationTimeUntilShake && time > camera.highAccelerationTimeUntilShake)
    ShakeForHardBraking();
}

// Legs stand by themselves, and while braked would never take the step that ends it.
void ReleaseForcedBrake(const DrivenRobot& robot) {
  constexpr float Rolling = 3;
  if (robot.part.legs || Length(robot.body.Velocity()) > Rolling ||
      Length(robot.car.ShapedInput()) > StickAtRest || robot.player.turboInUse)
    robot.player.forceHandbrake = false;
}

bool WantsHandBrake(const DrivenRobot& robot) {
  return Pilot::Current().handbrakeButtonDown || robot.player.forceHandbrake ||
         (MatchManager::FreezeMovement() && !robot.player.IsAircraft());
}

void PushByTurbo(const DrivenRobot& robot) {
  constexpr float PressOnWheel = 1000;
  const float push = robot.part.turboPushAccel * SignOf(robot.car.lastInputWithInput.y);
  robot.body.Push(robot.body.Exact().rotation * Forward * push, PushKind::Acceleration);
  if (!robot.player.isMine || !robot.car.WheelsExist()) return;
  for (const SprungWheel* wheel : robot.car.wheels)
    if (const WheelContact* contact = wheel->Touched())
      robot.body.PushAt(contact->normal * -PressOnWheel, contact->point);
}

void PullHandBrake(const DrivenRobot& robot) {
  constexpr float ForwardLossASecond = 0.5f, UpwardLossAStep = 0.3f;
  constexpr float PressOnGround = 10000, PressInAir = 105000, FastestDive = 40;
  const Rotation own = robot.body.Exact().rotation;
  const Vector3 velocity = Inverse(own) * robot.body.Velocity();
  const bool hasGround = robot.player.hasGroundThisFrame;
  if (hasGround) {
    const Vector3 loss{0, std::max(velocity.y, 0.f) * UpwardLossAStep,
                       velocity.z * ForwardLossASecond * robot.seconds};
    robot.body.SetVelocity(own * (velocity - loss));
  }
  if ((hasGround || GameSettings::General().addDownForceWhenHandbraking) && velocity.y >= -FastestDive)
    robot.body.Push(-Up * ((hasGround ? PressOnGround : PressInAir) / UsualMass), PushKind::Acceleration);
  robot.player.jumping = false;
}

void CarryJump(const DrivenRobot& robot) {
  constexpr float ThrustPerStrength = 1.808f, LongestThrust = 0.7f;
  Player& player = robot.player;
  robot.body.Push(Up * (ThrustPerStrength * player.JumpStrength()), PushKind::Acceleration);
  const float since = robot.Since(player.timeLastJumped);
  if (since > LongestThrust || (since >= TakeOffSeconds && player.hasGroundThisFrame)) player.jumping = false;
}
}  // namespace

void Player::PhysicsStep() {
  if (IsOnDisplay() || !DrivenRobot::IsComplete(*this)) return;
  const DrivenRobot robot(*this, Clock::StepTime());
  MeasureMotion(robot);
  if (!IsSimulatedHere()) {
    // Of another machine's jump only the flag arrives.
    if (!std::exchange(jumpingLastFrame, jumping) && jumping)
      timeLastJumped = timeLastDidVerticalMovement = robot.now;
    return;
  }
  if (isMine) {
    RewardAirTricks();
    FeelHardBraking(robot);
    ReleaseForcedBrake(robot);
    handBraking = WantsHandBrake(robot);
  }
  if (turboInUse) PushByTurbo(robot);
  if (handBraking && !movement->wings) PullHandBrake(robot);
  if (jumping) CarryJump(robot);
}
