// Turns the robot towards its target attitude, and takes out the spin that would fight that.
#include "base/easing.h"
#include "locomotion/rotation_step.h"
#include "tuning/game_settings.h"
#include "tuning/heli_settings.h"
#include "tuning/wheel_settings.h"
#include "tuning/wing_settings.h"

namespace {
// A robot that falls nearly level is left alone; once it was not, it is lined up for a while longer.
bool NeedsLiningUp(const RotationStep& step, float misalignment) {
  // On the ground the misalignment counts at once; in the air it is averaged, so a short wobble
  // does not start the lining up.
  constexpr float AveragingRate = 11, SecondsToGoOn = 0.5f;
  SimpleCarController& car = step.car;
  car.angleBetweenRolling = car.hasAnyGround
                                ? misalignment
                                : Damp(car.angleBetweenRolling, misalignment, AveragingRate, step.seconds);
  // Stamped on the ground as well, so a robot that leaves it badly tilted is lined up for its
  // first half second in the air.
  if (car.angleBetweenRolling > step.part.adjustAngleThreshold)
    car.timeLastHadToAdjustAngleThreshold = step.now;
  return car.hasAnyGround || step.player.flying ||
         step.Since(car.timeLastHadToAdjustAngleThreshold) < SecondsToGoOn;
}

float FlyingRate(const RotationStep& step) {
  return step.part.wings ? GameSettings::Wings().moveToCameraRotationLerpSpeed
                         : GameSettings::Heli().rotationLerpSpeed;
}

// Zero means that the attitude is not turned in this frame; SmoothAttitude still damps the spin
// then.
float DrivingRate(const RotationStep& step, const AttitudeTarget& target, float misalignment) {
  const SimpleCarController& car = step.car;
  const WheelSettings& wheels = GameSettings::Wheels();
  if (!target.isUsable || Length(step.body.Velocity()) <= wheels.minVelocityToAdjustRotation) return 0;
  // With a multiplier of 2, a misalignment of 31 degrees gives a rate of 10 and one of 30 degrees
  // gives 5.
  float rate = car.hasAnyGround ? car.groundLerpSpeedMultiplier * (misalignment > 30 ? 5 : 2.5f)
                                : car.airLerpSpeedMultiplier * step.hull.speedToRotateWithGroundInAir;
  // Leaves before the boosts below, and SmoothAttitude then takes a tenth of the rate, so the flip
  // is hardly held back.
  if (step.IsFlipping()) return rate;
  // A dot product below 0.2 means more than about 78 degrees away from the surface.
  if (Dot(step.rotation * Up, target.surfaceUp) < 0.2f) rate *= 2;
  if (step.Since(car.timeLastSwitchingDirections) <=
      wheels.timeToDampXAngularVelocityAfterSwitchingDirections)
    rate += wheels.addLerpSpeedToGroundWhenSwitchingDirections;
  return rate;
}

void DampSpin(const RotationStep& step, float misalignment) {
  // Used with the square of the spin, so that knocks are stopped and gentle swaying is not: in
  // 0.02 seconds a spin of 3 loses 0.72, one of 0.3 loses less than 0.01.
  constexpr float KnockDamping = 4;
  const WheelSettings& wheels = GameSettings::Wheels();
  // In the robot's own axes x is pitch, y is yaw and z is roll, so each can be damped by its own
  // rule.
  Vector3 spin = Inverse(step.rotation) * step.body.Spin();
  // The multiplier serves only as a switch here. At 0.02 seconds and a speed of 10, a fifth of the
  // spin goes in one frame; a fresh flip is spared for a second.
  if (misalignment > step.part.angleToForceAdjustRotation && step.Since(step.player.timeLastFlipped) > 1 &&
      step.car.angularVelocitySlowdownMultiplier > 0)
    spin *= 1 - Clamp01(step.seconds * step.part.forceReduceAngularVelocitySpeed);
  if (!step.car.hasAnyGround) {
    if (step.player.flying) {
      // The wind may sway it, but a knock that tipped it for long would drive it off backwards.
      spin.x = Toward(spin.x, 0, spin.x * spin.x * KnockDamping * step.seconds);
    } else if (!step.IsFlipping()) {  // damped, a flip would end half way, on the roof
      spin.x = Damp(spin.x, 0.f, wheels.angularXVelocityDampInAir, step.seconds);
      spin.z = Damp(spin.z, 0.f, wheels.angularZVelocityDampInAir, step.seconds);
    }
    spin.y = Toward(spin.y, 0, spin.y * spin.y * wheels.angularYVelocityDampInAir * step.seconds);
  }
  // The further the stages turned the robot directly, the more of its own spin is taken, or both
  // would add up. A turn of 9 degrees is 0.157, which at a factor of 10 takes 1.57 off the spin.
  const float turned = Angle(step.body.Exact().rotation, step.rotation) / DegreesPerRadian;
  step.body.SetSpin(
      Toward(step.rotation * spin, {}, turned * wheels.dampAngularVelocityWhenMovingToGroundNormal));
}
}  // namespace

// Only the up directions are compared, so a mere difference in heading counts as no misalignment.
// It is measured again after the turn, because DampSpin should judge by what remains. The early
// return leaves the spin alone too.
void SmoothAttitude(RotationStep& step, const AttitudeTarget& target) {
  constexpr float ShareDuringFlip = 0.1f;
  const auto misalignment = [&] { return Angle(step.rotation * Up, target.rotation * Up); };
  const float before = misalignment();
  if (!NeedsLiningUp(step, before)) return;
  const float rate = (step.player.flying ? FlyingRate(step) : DrivingRate(step, target, before)) *
                     (step.IsFlipping() ? ShareDuringFlip : 1);
  if (rate > 0) step.rotation = Damp(step.rotation, target.rotation, rate, step.seconds);
  DampSpin(step, misalignment());
}
