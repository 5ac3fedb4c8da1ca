// What all winged robots share.
#pragma once
#include "tuning/updatable_scriptable.h"

struct WingSettings : UpdatableScriptable {
  MEMBERS(WingSettings, UpdatableScriptable);
  FIELD(float, moveToCameraRotationLerpSpeed) = 5;
  FIELD(float, throttleWhenNoInputReceived) = 0.6f;
  FIELD(float, autoMoveToCameraWhenNoInputSpeed) = 0;
  FIELD(float, maxFlyHeight) = 600;
  FIELD(float, maxZAngle) = 30;  // steepest bank
  FIELD(float, drag) = 0;
  FIELD(float, zRotationAmount) = 0.3f;  // bank for each degree of turning
  FIELD(float, collisionDamage) = 1;     // a factor
  FIELD(float, collisionDamageMax) = 130;
};
