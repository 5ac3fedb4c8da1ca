// What a robot's vehicle controller knows, by concern. Fields are authored in
// content/tuning/SimpleCarController.json; the rest is copied from the body and the movement part, or is
// state.
#pragma once
#include <array>
#include <vector>

#include "base/curve.h"
#include "base/members.h"
#include "objects/ref.h"

class SprungWheel;
class Wheel;

constexpr int MostWheels = 6;

struct SteeringState {
  MEMBERS(SteeringState);
  FIELD(bool, useSteerLerp) = false;  // follows the input softly instead of at a fixed rate
  FIELD(float, lerpSpeedValue) = 8;
  FIELD(float, rearSteerPercentage) = 0;
  FIELD(bool, useIntendedRotations) = false;
  FIELD(Curve, steeringCurveIntended);  // degrees by speed
  FIELD(float, steeringIntendedLerp) = 0.5f;
  float steerSpeed = 80, steerSpeedLerpMultiplier = 1, airTurnMultiplier = 1;

  Vector2 forcedInput;     // of another machine's robot
  Vector2 forcedRawInput;  // of a bot
  Vector2 lastInputWithInput, lastInputWhenGrounded, intendedMovementDirection;
  Rotation inputCameraRot;
  bool reverseDriving = false, turboNextFrame = false;

  float steerValue = 0;  // degrees at the front wheels
  float steerValueInstant = 0, steerNormalized = 0, steerValueNormalized = 0;
  float smoothedSteering = 0, lastSteerAngleIndependent = 0;
};

struct DriveTrain {
  MEMBERS(DriveTrain);
  FIELD(float, shiftDownRPM) = 1500;
  FIELD(float, shiftUpRPM) = 2500;
  FIELD(float, brakeApplicationSpeed) = 1;
  Curve torqueCurve, gearRatios;
  int gearCount = 5, reverseGearCount = 0;
  float minRPM = 700, maxRPM = 6000, normalPitchRPM = 1000;
  float gearRatioMultiplier = 1, finalDriveRatio = 3, wheelSizeDriveRatioMultiplier = 1;
  float brakeTorque = 200, maxBrakeThrusterForce = 12000, brakePushDownForce = 8000, speedToAutoBrake = 1;

  float timeLastShifted = 0, brakeIntensity = 0;
  bool handbrakeOrBrakeForStop = false;
};

struct GroundContact {
  bool hasAnyGround = false, hasAllGround = false, hadGroundLastUpdate = false;
  bool wheelFromFrontBackGrounded = false;
  int wheelsGrounded = 0;
  float timeLastFullyGrounded = 0, timeLastHadAnyGround = 0, timeLastHitGroundAfterJump = 0;
  float timeLastInAir = 0, timeGrounded = 0;

  Vector3 lastGroundNormal, smoothedGroundNormal, steepestGroundNormal, shallowestGroundAngle;
  bool superHighGroundAngle = false;  // a probe missed, or the ground is a wall
  float distanceToGround = 0;
  float wheelSpeedMultiplier = 1;  // of the kind of ground
};

struct Attitude {
  MEMBERS(Attitude);
  FIELD(int, groundIterations) = 1;
  FIELD(float, keepXRotationMultiplier) = 0;
  FIELD(float, fixRotationMultiplier) = 1;
  FIELD(float, groundLerpSpeedMultiplier) = 1;
  FIELD(float, airLerpSpeedMultiplier) = 1;
  FIELD(float, angularVelocitySlowdownMultiplier) = 1;

  float yRotation = 0;  // the heading that it turns to
  Rotation fixedRotation;
  float rotationSpeed = 0, rotationSpeedMultiplier = 0;  // about the upright axis
  float differenceUntilCorrectYAngle = 0;
};

struct DriveSpeed {
  MEMBERS(DriveSpeed);
  FIELD(float, movementIntendedLerp) = 0.5f;
  FIELD(float, adjustVelocityOnGroundPercentage) = 1;
  FIELD(float, groundAngleSpeedFactor) = 1;
  FIELD(float, botDriftMultiplier) = 1;
  float maxSpeed = 100, vehicleAcceleration = 10;  // from the robot's weight

  Vector3 localVelocity, intendedLocalVelocity, velocityLastUpdate;
  float currentSpeed = 0, intendedSpeed = 0, lastAccel = 0;
  float timeLastSwitchingDirections = 0;
  bool hittingWallLastFrame = false;
  float driftValue = 0, driftDecay = 0;
};

struct Flight {
  bool fly = false;
  float helicopterBladeRotateSpeed = 0;  // from 0 to 1
  float wingsTargetSpeedNormalized = 1, wingsTargetSpeed = 0;
};

struct WheelSet {
  // Two for each axle, left and right, from the front.
  std::vector<Ref<SprungWheel>> wheels;
  std::vector<Ref<Wheel>> wheelScripts;  // what is seen of them
  std::array<bool, MostWheels> wheelWorking{true, true, true, true, true, true};
  std::array<float, MostWheels> wheelSpeeds{};  // degrees a second
  float wheelSpringMultiplier = 1, wheelDamperMultiplier = 1;
  Vector3 vehicleDimensions, localCenterOfMass;
};
