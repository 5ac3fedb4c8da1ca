// How sticks, fingers and the mouse are turned into steering and aim.
#pragma once
#include "tuning/updatable_scriptable.h"

struct ControlSettings : UpdatableScriptable {
  MEMBERS(ControlSettings, UpdatableScriptable);
  static void Redownload();  // the backend's values, whatever their age, for this run

  // Stick
  FIELD(float, joystickReverseAngleLimitWhenMovingForward) = 45;
  FIELD(float, joystickReverseAngleLimitWhenReversing) = 45;
  FIELD(float, joystickMagnitudeSteerExp) = 2;  // an exponent, as are the other Exp
  FIELD(float, steerMultiplierWhenGoingOtherWay) = -1;
  FIELD(float, joystickMagnitudeExp) = 1;
  FIELD(float, joystickMagnitudeExpLegs) = 1;
  FIELD(float, minYForReverse) = -0.001f;  // the robot reverses below this
  FIELD(float, joystickDeadZone) = 0;

  // Aim
  FIELD(float, aimSensMultiplierMobile) = 1;
  FIELD(float, ADSAimSensMultiplierMobile) = 1;
  FIELD(float, maxAimAccel) = 1000;
  FIELD(float, aimAccelerationMultiplier) = 1;
  FIELD(float, pcAimSensMultiplier) = 1;
};
