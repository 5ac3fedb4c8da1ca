// The moving of a robot's frame, in order.
#include "base/clock.h"
#include "base/easing.h"
#include "base/log.h"
#include "camera/car_smooth_follow.h"
#include "input/pilot.h"
#include "locomotion/driven_robot.h"
#include "locomotion/first_person_movement.h"
#include "locomotion/turbo.h"

namespace {
// Between rocks, where even its weight doesn't bring it down.
bool IsWedged(const DrivenRobot& robot) {
  constexpr float LeastUprightness = 0.85f, RestingSpeed = 0.5f;
  return robot.FallsBack() && (robot.body.Exact().rotation * Up).y < LeastUprightness &&
         Length(robot.body.Velocity()) < RestingSpeed;
}

// Also from its side, where it would rest for good.
void RightWhenOverturned(const DrivenRobot& robot) {
  constexpr float LeastUprightness = 0.4f, RestingSpeed = 5, Patience = 1.5f, SteepestPitch = 30;
  constexpr float Scraping = 18;
  const Rotation own = robot.body.Exact().rotation;
  float& time = robot.player.timeVehicleUpsideDown;
  const bool isOverturned = (own * Up).y < LeastUprightness;
  // The hull is slippery for the sake of walls; on its roof it would slide helplessly for many seconds.
  if (isOverturned && robot.player.isCollidingWithGround)
    robot.body.SetVelocity(Toward(robot.body.Velocity(), {}, Scraping * robot.seconds));
  const bool rests = isOverturned && Length(robot.body.Velocity()) < RestingSpeed;
  time = rests || IsWedged(robot) ? time + robot.seconds : 0;
  if (time <= Patience) return;
  Log::Info("flip vehicle over");
  const Vector3 angles = EulerOf(own);
  const Rotation upright = Euler({Toward(0, NormalizeAngle(angles.x), SteepestPitch), angles.y, 0});
  // About the hull's middle and a little up: its origin lies under the wheels, which now point anywhere.
  const Vector3 centre = robot.LocalCentre();
  robot.body.Place({robot.Centre() + Up * centre.y - upright * centre, upright});
  robot.body.TurnTo(upright);
  robot.body.SetSpin({});
}

void NoteLandingOnLegs(const DrivenRobot& robot) {
  Player& player = robot.player;
  if (!player.fpsMovement->grounded || robot.Since(player.timeLastJumped) <= TakeOffSeconds) return;
  if (!player.hadFlatGroundSinceJump) robot.car.timeLastHitGroundAfterJump = robot.now;
  player.hadAllGroundSinceJump = player.hadFlatGroundSinceJump = true;
}

void BurnTurbo(const DrivenRobot& robot) {
  constexpr float SecondsForBots = 2;
  Player& player = robot.player;
  Turbo& turbo = Turbo::Current();
  if (player.isMine) turbo.Advance(robot.seconds, player.statsChange.turboRechargeRateMultiplier);
  const bool isSpent =
      player.isMine ? !turbo.IsUsingTurbo() : robot.Since(player.timeLastUsedTurbo) > SecondsForBots;
  if (isSpent && std::exchange(player.turboInUse, false)) player.StopTurboEffects();
}
}  // namespace

void Player::MoveThisFrame() {
  RefreshIsFlying();
  if (IsOnDisplay()) return;
  const DrivenRobot robot(*this, Clock::FrameTime());
  if (movement->legs && IsAlive()) NoteLandingOnLegs(robot);
  if (!IsSimulatedHere()) return;

  if (CarSmoothFollow::Instance) CarSmoothFollow::Instance->DoLooking();
  if (carController->WheelsExist()) {
    carController->UpdateSteering();
    if (IsAlive()) carController->DoMoveRotation();
  }
  if (robot.Since(timeLastRespawned) > RespawnMoveInvincibilityTime()) movedSinceSpawned = true;
  if (isMine) Pilot::Current().ReadDrivingKeys();
  if (IsAlive()) RightWhenOverturned(robot);
  BurnTurbo(robot);
}

void Player::NoteGround() {
  constexpr float AboveHop = 1;
  const bool hadGround = std::exchange(hasGroundThisFrame, HasGround());
  if (hasGroundThisFrame && HasLegs()) carController->timeLastHadAnyGround = Clock::Now();
  if (!isMine) return;
  if (hadGround && !hasGroundThisFrame) UngroundedNow();
  // Where it has been set down it stands, even on a slope.
  if (hasGroundThisFrame && !movedSinceSpawned && !jumping) forceHandbrake = !HasLegs() && !IsAircraft();
  if (HasGroundAnimation() || flying || !IsAlive())
    airTime = 0;
  else if (helicopterDistanceAboveGround > AboveHop)
    airTime += Clock::FrameTime();
}
