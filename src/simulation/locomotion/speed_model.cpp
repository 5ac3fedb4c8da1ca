/*
 * Works out the forward speed that the robot should have after the frame, from its measured speed,
 * throttle, contact and tuning. ModelSpeed gathers these into a SpeedSituation, lets NextSpeed
 * advance it, and returns a SpeedChange for the drive stages. The velocity itself is not touched
 * here; only the spin is, when pitching is damped. The controller keeps the last acceleration, the
 * intended speed and the time of the last change of direction, so ModelSpeed should run once a
 * frame, after the rotation has been settled.
 */
#include "locomotion/speed_model.h"

#include "assembly/player_customization.h"
#include "base/easing.h"
#include "locomotion/rotation_step.h"
#include "match/match_manager.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "tuning/wheel_settings.h"

// A top of 30 falls to 24 at 10 degrees and to 18 from 20 degrees on. A top of 15 stops at 13
// instead of 9, and one that is below 13 already loses nothing.
float TopSpeedOnSteeredTracks(float top, float steerDegrees) {
  constexpr float NeverBelow = 13, MostLoss = 0.4f, DegreesOfMostLoss = 20;
  const float loss = MostLoss * ShareOf(std::fabs(steerDegrees), 0, DegreesOfMostLoss);
  return std::max(std::min(top, NeverBelow), top * (1 - loss));
}

// Below 0.1 the robot counts as standing, so starting off is not taken for a change of direction.
static bool OpposesMotion(float acceleration, float speed) {
  return std::fabs(speed) > 0.1f && acceleration * speed < 0;
}

bool IsSwitchingDirection(const SpeedSituation& situation) {
  return situation.hasContact && !situation.isBraking &&
         OpposesMotion(situation.acceleration, situation.speed);
}

// A third of the excess each second, before the multiplier: 50 over a top of 20 loses 10 a second.
// Below the top the rate would be negative, so callers ask only at the top or above.
static float RateBackToTop(const SpeedSituation& situation, const Movement& part) {
  return (std::fabs(situation.speed) - situation.top) / 3 * part.slowDownToMaxSpeedMultiplier;
}

static float UnderThrottle(const SpeedSituation& situation, const Movement& part, float seconds) {
  constexpr float SlowGroundRate = 3;
  const float speed = situation.speed, top = situation.top;
  // One degree already counts as full steering; the angle beyond that changes nothing here.
  const float steering = std::min(std::fabs(situation.steerDegrees), 1.f);
  // The inner limit keeps tuning from raising the top speed through steering. A top of 20 with a
  // multiplier of 0.8 gives 16.
  const float limit = top * std::min(Blend(1, part.maxSpeedMultiplierForFullSteer, steering), 1.f);
  // What is above the top speed is not cut off at once: after a turbo that would be a wall.
  if (IsSwitchingDirection(situation))
    return speed + situation.acceleration * part.switchDirectionSpeedMult * seconds;
  // Going from zero towards the new speed by at most the top caps it in both directions: 19.9 + 1
  // becomes 20, and -20.9 becomes -20.
  if (std::fabs(speed) < limit) return Toward(0, speed + situation.acceleration * seconds, top);
  // Between the limit and the top it is steering that slows the robot; from the top on, it is slow
  // ground or the excess speed.
  const float rate = std::fabs(speed) < top     ? part.fullSteerVehicleSlowdownSpeed * steering
                     : situation.isOnSlowGround ? SlowGroundRate
                                                : RateBackToTop(situation, part);
  return Toward(speed, limit * SignOf(speed), rate * seconds);
}

// Without contact the throttle does nothing: speed is kept up to the top and only the excess
// fades.
float NextSpeed(const SpeedSituation& situation, const Movement& part, float seconds) {
  float speed = situation.speed;
  if (!situation.hasContact) {
    if (std::fabs(speed) <= situation.top) return speed;
    return Toward(speed, situation.top * SignOf(speed), RateBackToTop(situation, part) * seconds);
  }
  // Braking replaces the throttle and adds to coasting. A brakeSpeed of 20 with an acceleration of
  // 10 slows by 40 a second, and Toward stops at zero, so brakes never turn into reverse.
  float slowing = situation.isCoasting ? part.slowDownToZeroSpeed : 0;
  if (situation.isBraking)
    slowing += GameSettings::Wheels().brakeSpeed + 2 * std::fabs(situation.acceleration);
  else
    speed = UnderThrottle(situation, part, seconds);
  return Toward(speed, 0, slowing * seconds);
}

namespace {
bool TouchesGround(const RotationStep& step) {
  return step.car.hasAnyGround || step.player.isCollidingWithGround;
}

// Level gives 0, straight up 90 and straight down -90.
float ClimbOf(Vector3 direction) {
  return 90 - Angle(Up, direction);
}

// Without turbo.
float CruisingTopSpeed(const RotationStep& step) {
  const SimpleCarController& car = step.car;
  float top = step.player.playerCustomization->LevelSpeed(step.player.flying);
  if (step.FliesOnWings()) top *= car.wingsTargetSpeedNormalized;
  if (car.hasAnyGround) top *= car.wheelSpeedMultiplier;
  // There may be no match manager, and then nothing scales the speed.
  return MatchManager::Instance ? top * MatchManager::Instance->MaxSpeedMultiplier : top;
}

// The addition comes after turbo and is not boosted: 20 with a boost of 1.5 and 2 added gives 32.
float LevelTopSpeed(const RotationStep& step) {
  return CruisingTopSpeed(step) * (step.player.turboInUse ? step.part.turboBoostMultiplier : 1) +
         step.part.maxSpeedAdd;
}

// What a blast or a push has given beyond this is gone at once.
float HighestSpeed(const RotationStep& step, float top) {
  constexpr float Excess = 3, DiveShare = 10, SuperTurboSeconds = 4, SuperTurboSpeed = 40;
  // Steepness counts the same up and down: a nose at 30 degrees adds 5 to three times the top.
  if (step.FliesOnWings()) return std::fabs((step.rotation * Forward).y) * DiveShare + Excess * top;
  const bool isSuper = step.Since(step.player.timeLastUsedSuperTurbo) < SuperTurboSeconds;
  // A recent super turbo replaces the cruising speed, so with a boost of 1.5 the cap is 180
  // whatever the body's own speed.
  return Excess * (isSuper ? SuperTurboSpeed : CruisingTopSpeed(step)) * step.part.turboBoostMultiplier;
}

float MeasuredSpeed(const RotationStep& step) {
  const SimpleCarController& car = step.car;
  const Vector3 velocity = step.body.Velocity();
  if (step.FliesOnRotor()) return 0;
  // The cross product points forward along the ground, so speed on a slope is measured in full and
  // sideways sliding is left out.
  if (car.hasAnyGround) return Dot(velocity, Cross(step.wanted * Right, car.shallowestGroundAngle));
  return Blend(car.localVelocity.z, Dot(velocity, step.wanted * Forward), Clamp01(car.movementIntendedLerp));
}

// Downhill, gravity does a part of the work.
float DownhillRelief(const RotationStep& step, float throttle) {
  const bool isOnSlope = step.car.hasAnyGround || (step.tilt > 25 && step.player.isCollidingWithGround);
  // Follows the throttle: backing down a slope is a descent as well, driving up it is none.
  const float descent = -ClimbOf(step.car.rotationLastFixedUpdate * Forward * SignOf(throttle));
  if (!isOnSlope || descent <= 0) return 0;
  // At 30 degrees, cruising speed, full throttle and a gravity of 10 the relief is about 5.8. It
  // grows with speed, so a robot that stands still starts with its full acceleration.
  return std::tan(std::min(descent, 45.f) / DegreesPerRadian) *
         Clamp01(Ratio(std::fabs(step.car.ForwardVelocity()), step.CruiseSpeed())) *
         std::fabs(throttle * GameSettings::General().gravity.y);
}

// Scraping is asked first and wins whatever the wheels do. Otherwise one wheel gives 0.25, two
// give 0.5 and three or more give 1.
float ContactShare(const RotationStep& step) {
  constexpr float WhileScraping = 3, WhileFalling = 0.3f, PerLoneWheel = 0.25f;
  const int wheels = step.car.wheelsGrounded;
  if (step.player.isCollidingWithGround) return WhileScraping;
  if (wheels == 0) return step.player.flying ? 1 : WhileFalling;
  return wheels <= 2 ? wheels * PerLoneWheel : 1;
}

float Acceleration(const RotationStep& step, float speed, float top) {
  const SimpleCarController& car = step.car;
  const float throttle = step.FliesOnWings() ? 1 : step.input.y;
  // The pitch can count twice: at a cosPitch of 0.8 and a factor of 1, 0.64 of the acceleration is
  // left.
  float acceleration = throttle * car.vehicleAcceleration * step.part.accelerationMultiplier * step.cosPitch *
                       Blend(1, step.cosPitch, Clamp01(car.groundAngleSpeedFactor));
  // Against the motion the curve is read at standstill, or a fast robot would get the weak pull of
  // high speed just when it wants to turn back.
  acceleration *=
      step.part.accelerationCurve.At(OpposesMotion(acceleration, speed) ? 0 : Ratio(std::fabs(speed), top));
  if (step.FliesOnWings() && step.Since(step.player.timeLastCollidingWithObject) < 1) acceleration /= 2;
  if (step.player.turboInUse) acceleration *= step.part.turboAccelerationMultiplier;
  // Relief can use up the acceleration but not reverse it.
  acceleration = Toward(acceleration, 0, DownhillRelief(step, throttle));
  if (!step.player.flying)
    acceleration *= GameSettings::Wheels().accelMultiplierVsSteerAngle.At(std::fabs(car.steerValue));
  return acceleration * ContactShare(step);
}

// Keeps the nose from diving.
void DampPitching(const RotationStep& step) {
  const WheelSettings& wheels = GameSettings::Wheels();
  float rate = step.car.hasAnyGround && step.player.braking ? wheels.dampXAngularVelocityWhenBraking : 0;
  if (step.Since(step.car.timeLastSwitchingDirections) <=
      wheels.timeToDampXAngularVelocityAfterSwitchingDirections)
    rate += wheels.dampXAngularVelocityWhenSwitchingDirections;
  if (rate <= 0) return;
  const Vector3 spin = step.body.Spin();
  // The plane across the robot's right axis holds yaw and roll, so only the pitching part fades.
  step.body.SetSpin(Damp(spin, OnPlane(spin, step.rotation * Right), rate, step.seconds));
}
}  // namespace

SpeedChange ModelSpeed(const RotationStep& step) {
  SimpleCarController& car = step.car;
  const bool isWing = step.FliesOnWings();
  const float measured = MeasuredSpeed(step), top = LevelTopSpeed(step),
              highest = std::max(HighestSpeed(step, top), 0.f);  // an operator's tuning may take away more
  // Wings count as contact and neither brake nor coast. The acceleration is filled in later,
  // because it needs the clamped speed from here.
  SpeedSituation situation{.speed = Clamp(measured, -highest, highest),
                           .top = top,
                           .steerDegrees = car.steerValue,
                           .hasContact = TouchesGround(step) || isWing,
                           .isBraking = !isWing && (step.player.braking || step.player.handBraking),
                           .isCoasting = !isWing && std::fabs(step.input.y) <= StickAtRest &&
                                         step.Since(step.player.timeLastUsedTurbo) > 0.5f,
                           .isOnSlowGround = car.wheelSpeedMultiplier < 1};
  // Uses the top speed before tracks and slope lower it, so these limit the speed without also
  // shifting the place on the acceleration curve.
  situation.acceleration = Acceleration(step, situation.speed, situation.top);
  // Taken in the direction of the acceleration, so reversing up a slope is a climb too.
  const float climb = ClimbOf(step.rotation * Forward * SignOf(situation.acceleration));
  if (TouchesGround(step)) {
    if (step.part.tracks) situation.top = TopSpeedOnSteeredTracks(situation.top, car.steerValue);
    situation.top *= step.part.maxSpeedVersusSlope.At(climb);
  }

  car.lastAccel = situation.acceleration;
  if (IsSwitchingDirection(situation)) {
    car.timeLastSwitchingDirections = step.now;
    // Only the stored value is scaled. UnderThrottle applies the same multiplier itself, and
    // scaling the situation as well would count it twice.
    car.lastAccel *= step.part.switchDirectionSpeedMult;
  }
  car.intendedSpeed = SignOf(car.lastAccel) * situation.top;
  // Has to follow the stamp above, so that damping starts in the very frame in which the direction
  // changes.
  DampPitching(step);
  // Returns the measured speed unclamped, so the change also takes away what a blast gave:
  // measured 100 with a highest of 60 asks for a loss of at least 40.
  return {measured, NextSpeed(situation, step.part, step.seconds), car.lastAccel, climb};
}
