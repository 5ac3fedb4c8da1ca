/*
 * Eases a walker's motion into the pace of its legs. Advance is called with each step of time and
 * feeds the sprint timer and the direction, whose state lasts between calls; LooksSprinting only
 * reads that timer.
 */
#include "running_gear/stride.h"

#include "base/clock.h"
#include "base/easing.h"
#include "tuning/game_settings.h"
#include "tuning/leg_settings.h"

Pace Stride::Advance(const Motion& motion, float seconds) {
  constexpr float StepsOnFor = 0.3f, SprintRate = 10;
  const LegSettings& legs = GameSettings::Legs();
  // Longer legs step more slowly: 4 m/s on a legSize of 2 is a leg speed of 2. legSize must not be
  // 0.
  const float speed = Length(motion.velocity), legSpeed = speed / motion.legSize;
  const bool sprints =
      motion.velocity.z > motion.sprintSpeed || (motion.canSprintSideways && legSpeed > motion.sprintSpeed);
  TimeSprint(sprints, seconds);
  sprintLerp = Damp(sprintLerp, sprints ? 1.f : 0.f, SprintRate, seconds);
  FollowDirection(motion.velocity, legSpeed, seconds);

  // Slow walkers step briskly too, and bring their feet to rest at that pace.
  timeWithNoSpeed = speed <= legs.animatorLowSpeed ? timeWithNoSpeed + seconds : 0;
  const float least = timeWithNoSpeed < StepsOnFor ? legs.minAnimatorSpeedWhenLowSpeed : 0;
  return {moveXZ * speed, std::max(least, legSpeed), legSpeed * (1 + sprintLerp)};
}

bool Stride::LooksSprinting() const {
  constexpr float SeenFrom = 0.3f, ShortOneLasts = 0.5f;
  // A sprint of 0.2 s shows only once it is over, for 0.5 s; one of 2 s stops showing at once.
  return timeSprinting > SeenFrom || (isShortSprint && Clock::Since(timeStoppedSprinting) < ShortOneLasts);
}

void Stride::TimeSprint(bool sprints, float seconds) {
  constexpr float Short = 0.5f;
  // Must come before the timer is cleared, as only a running timer tells that a sprint ends now.
  if (!sprints && timeSprinting > 0) timeStoppedSprinting = Clock::Now();
  timeSprinting = sprints ? timeSprinting + seconds : 0;
  if (sprints) isShortSprint = timeSprinting < Short;
}

void Stride::FollowDirection(Vector3 velocity, float legSpeed, float seconds) {
  const LegSettings& legs = GameSettings::Legs();
  const Vector3 asked = Unit(velocity) * Clamp01(Length(velocity) * legs.moveXZMultiplierClamped);
  // A walker that stops keeps its last direction.
  if (Length(asked) > 0.01f) lastLocalXZ = asked;
  lerpedXZ = Damp(lerpedXZ, lastLocalXZ, legs.animatorXZDampSpeed, seconds);
  // Turning right round, the eased direction would pass through zero.
  if (Length(lerpedXZ) < legs.animatorXZMinMagnitude) lerpedXZ = Unit(lerpedXZ) * legs.animatorXZMinMagnitude;
  if (legSpeed > legs.minSpeedToSetAnimatorMoveXZ) moveXZ = lerpedXZ;
}
