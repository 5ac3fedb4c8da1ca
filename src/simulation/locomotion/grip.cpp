/*
 * Takes sideways speed from a robot in each physics step, so that it goes where it points instead
 * of sliding. CancelSidewaysVelocity turns the velocity into the robot's own axes, updates the
 * drift, asks CancelledVelocity how much to remove and subtracts that from the body. The drift,
 * kept on the car between steps, decides how much of the grip is left. CancelledSlide works from
 * plain numbers alone and leaves the robot untouched.
 */
#include "locomotion/grip.h"

#include "base/easing.h"
#include "locomotion/physics_step.h"
#include "locomotion/turbo.h"
#include "match/match_manager.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "tuning/heli_settings.h"
#include "tuning/wheel_settings.h"

constexpr float UsualStep = 0.02f;  // shares that are given for one step are for one of this length

float CancelledSlide(const GripSituation& situation, const Movement& part, float seconds) {
  constexpr float Crawl = 3, HoverShare = 0.1f, CollisionShare = 0.1f, DriftExponentASecond = 8.33f;
  const GameGeneralSettings& general = GameSettings::General();
  float deceleration = part.maxSidewaysVelocityToCancel;
  if (part.useSlipCurve)
    deceleration = general.maxSidewaysVelocityToCancelCurve.At(std::fabs(situation.slide)) *
                   part.slipCurveMultiplier *
                   (situation.isBraking && std::fabs(situation.forwardSpeed) < Crawl ? 2 : 1);
  const float onSlope =
      general.cancelSidewaysVelocityForGroundAngle.At(Ratio(situation.slopeDegrees, part.groundHighAngle));
  // The first factor never exceeds the slide and the others stay within 0 and 1, so a slide can
  // end but not reverse. The drift has to lie between 0 and 1: at 0 the grip is full, at 1 there
  // is none. At 0.5 and a step of 0.02 seconds, 0.5 to the power of 0.167 is 0.89, so 11% of the
  // grip remains.
  return Toward(0, situation.slide, deceleration * seconds) * (part.hover ? HoverShare : 1) *
         (1 - std::pow(situation.drift, DriftExponentASecond * seconds)) *
         Clamp01(onSlope * (situation.isBraking ? 3 : 1)) * (situation.hasJustCollided ? CollisionShare : 1);
}

namespace {
// The hand brake starts a drift. So does sheer speed, where the tuning asks for that.
void UpdateDrift(const DrivenRobot& robot) {
  constexpr float LeastSpeed = 5, OutlastsHandBrake = 0.6f, FadingRate = 5, SlipperyFrom = 33, NoGripAt = 73;
  SimpleCarController& car = robot.car;
  // The time only changes while the brake is held. Held at a crawl it is set long back, which ends
  // the 0.6 seconds of grace at once.
  if (robot.player.handBraking)
    car.timeLastHandbrake = std::fabs(car.ForwardVelocity()) > LeastSpeed && !MatchManager::FreezeMovement()
                                ? robot.now
                                : LongAgo;
  const bool drifts =
      robot.Since(car.timeLastHandbrake) < OutlastsHandBrake && !robot.player.flying && !robot.part.hover;
  car.driftDecay = drifts ? 1 : Damp(car.driftDecay, 0.f, FadingRate, robot.seconds);
  const float fromSpeed =
      car.botDriftMultiplier * ShareOf(Length(robot.body.Velocity()), SlipperyFrom, NoGripAt);
  // The stronger cause wins, they don't add up. At a speed of 53, halfway from 33 to 73, speed
  // alone gives half of botDriftMultiplier.
  car.driftValue = robot.player.flying ? 0 : Clamp01(std::max(car.driftDecay, fromSpeed));
}

// Both in the robot's own axes.
Vector3 CancelledVelocity(const DrivenRobot& robot, Vector3 velocity) {
  constexpr float NoGripAfterFlip = 1.5f, WingSideShare = 0.09f, WingUpShare = 0.1f, DescendingShare = 0.01f;
  constexpr float FullDragSpeed = 19;
  const SimpleCarController& car = robot.car;
  const Player& player = robot.player;
  const float steps = robot.seconds / UsualStep;
  if (robot.FliesOnRotor()) {
    const HeliSettings& heli = GameSettings::Heli();
    const Vector2 stick = car.RawInput();
    const float share = steps * (stick.y < StickToDescend ? DescendingShare : 1);
    // Under way a quick hull meets less drag ahead, or it would never reach its top speed.
    const float ahead = Length(stick) > StickAtRest ? Clamp01(Ratio(FullDragSpeed, robot.CruiseSpeed())) : 1;
    // The vertical part stays at 0, since climbing and sinking belong to the rotor's lift. At a
    // cruising speed of 38 the drag ahead is 19 / 38, half the usual.
    return Scale(velocity, {heli.forwardVelocityDecay, 0, heli.sideVelocityDecay * ahead}) * share;
  }
  // Without ground there is nothing to grip, and for a while after a flip the wheels mustn't catch
  // its sideways motion.
  if (!player.flying && (!car.hasAnyGround || robot.Since(player.timeLastFlipped) <= NoGripAfterFlip))
    return {};
  const float slide = CancelledSlide(
      {velocity.x, velocity.z, car.driftValue, Angle(car.steepestGroundNormal, Up), player.braking,
       car.hasAnyGround && robot.Since(player.timeLastCollidingWithObject) < 0.1f},
      robot.part, robot.seconds);
  if (!player.flying) return Right * slide;
  return {slide * WingSideShare, velocity.y * WingUpShare * steps, 0};
}
}  // namespace

void CancelSidewaysVelocity(const DrivenRobot& robot) {
  constexpr float FastSlide = 18, TurnGainPerSlide = 0.25f;
  // Leaving here also skips the drift and the turning gain, which keep their last values.
  if (!robot.part.cancelSidewaysVelocity || robot.FallsBack()) return;
  const WheelSettings& wheels = GameSettings::Wheels();
  const Rotation own = robot.body.Exact().rotation;
  const Vector3 velocity = Inverse(own) * robot.body.Velocity();
  const float slide = robot.car.hasAnyGround ? std::fabs(velocity.x) : 0;
  if (robot.player.isMine && !robot.player.flying && slide >= wheels.minSidewaysVelocityToAddTurbo)
    Turbo::Current().AddTurbo(wheels.driftTurboPerSecond * robot.seconds);
  // Sliding fast makes it turn more: a slide of 22 gives 1 + 4 * 0.25 = 2. In the air the slide
  // counts as 0, so the gain is 1.
  robot.car.rotationSpeedMultiplier =
      robot.part.helicopter ? 1 : 1 + std::max(slide - FastSlide, 0.f) * TurnGainPerSlide;
  // Has to run before CancelledVelocity, which reads the driftValue set here.
  UpdateDrift(robot);
  robot.body.SetVelocity(robot.body.Velocity() - own * CancelledVelocity(robot, velocity));
}
