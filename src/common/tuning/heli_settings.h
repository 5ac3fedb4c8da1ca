// What all helicopters share. X is pitch, Y is yaw and Z is bank, in degrees.
#pragma once
#include "base/curve.h"
#include "tuning/updatable_scriptable.h"

struct HeliSettings : UpdatableScriptable {
  MEMBERS(HeliSettings, UpdatableScriptable);

  // Attitude
  FIELD(float, heliXRotationLimit) = 30;
  FIELD(float, heliXRotationMultiplier) = 0.6f;
  FIELD(float, xRotationAdd) = 0;
  FIELD(float, rotationLerpSpeed) = 1;
  FIELD(float, rotateZWithYRotationSpeed) = 1;
  FIELD(float, rotateZWithYLimit) = 30;
  FIELD(float, yRotationSpeed) = 225;
  FIELD(float, yRotationAcceleration) = 1200;
  FIELD(Curve, heliYRotationMaxVsDistance);  // by the angle still to turn
  FIELD(float, xRotationMoveForwardAssistAngle) = 5;
  FIELD(float, xRotationMovementLimit) = 20;

  // Wind
  FIELD(float, windAmount) = 1;
  FIELD(float, speedForZeroWind) = 20;
  FIELD(Vector3, windAxis){1, 0, 0};
  FIELD(float, noiseSpeed) = 1;        // gusts a second
  FIELD(float, sampleYHeight) = 0.5f;  // picks a row of gusts, from 0 to 1
  FIELD(float, noiseTextureAdd) = 0;   // added to gusts from 0 to 1

  // Lift and speed
  FIELD(float, maxFlyHeight) = 600;
  FIELD(float, forwardVelocityDecay) = 0.04f;
  FIELD(float, sideVelocityDecay) = 0.02f;
  FIELD(float, upForceMultiplierWhenMovingDown) = 1.5f;
  FIELD(float, upForceMultiplier) = 5;
  FIELD(float, downForceMultiplier) = 4;
  FIELD(float, forwardVelocityAdd) = 7;
  FIELD(float, sideVelocityAdd) = 3.5f;
  FIELD(float, forwardVelocityDownMultiplier) = 0.3f;
  FIELD(float, sideVelocityDownMultiplier) = 0.1f;
  FIELD(float, maxUpVelocity) = 50;
  FIELD(float, maxDownVelocity) = -25;
  FIELD(float, maxSpeedForFullVerticalVelocity) = 30;  // horizontal speed
  FIELD(Curve, forceMultiplierVsWeightOfMaxWeight);    // by weight over the body's optimal weight
  FIELD(float, drag) = 0;

  float GetNoiseThisFrame() const;  // the wind's strength along windAxis
};
