// What all walking robots share.
#pragma once
#include "tuning/updatable_scriptable.h"

// Starting values for how walkers hold to the ground and how their animation follows their speed,
// handed out by GameSettings::Legs().
struct LegSettings : UpdatableScriptable {
  MEMBERS(LegSettings, UpdatableScriptable);

  // Keeping to the ground
  FIELD(float, maxUpSpeedWhenCollidingNotGrounded) = 1;
  FIELD(float, speedToMoveToMaxUpSpeedWhenCollidingNotGrounded) = 12;
  FIELD(float, speedToMoveToMaxUpSpeedWhenGrounded) = 8;
  FIELD(float, maxUpVelocityForGroundNormMultiplier) = 9;
  FIELD(float, dragWhenGrounded) = 0;
  FIELD(float, dragWhenInAir) = 0;
  FIELD(float, distanceFromGroundToSnap) = 1.5f;
  // By default 4 against a snapping distance of 1.5; keep it the longer of the two.
  FIELD(float, raycastDownDistance) = 4;
  // Negative because it points down: -20 would allow a faster snap than -15.
  FIELD(float, maxSnapDownVelocity) = -15;

  // Animation
  FIELD(float, minAnimatorSpeedWhenLowSpeed) = 4;
  FIELD(float, animatorLowSpeed) = 0.8f;  // the walking speed that counts as low
  FIELD(float, animatorXZDampSpeed) = 25;
  FIELD(float, animatorXZMinMagnitude) = 0.1f;
  FIELD(float, minSpeedToSetAnimatorMoveXZ) = 1;
  FIELD(float, moveXZMultiplierClamped) = 1;
};
