// What a robot's vehicle controller knows, by concern. Fields are
// authored in content/tuning/SimpleCarController.json; the rest
// is copied from the body and the movement part, or is state.
#pragma once
#include <array>
#include <cstdint>
#include <vector>

#include "base/clock.h"
#include "base/curve.h"
#include "base/members.h"
#include "objects/ref.h"

class SprungWheel;

constexpr int MostWheels = 6;
// How the stick steers. Settings store these numbers.
enum class MovementSetting { MoveToJoystick, Forward, MoveToJoystickNoReverse, RelativeToBot };

// In all inputs x steers and y drives.
struct DrivingInput {
  static constexpr float NoHeadingAsked = 1000;

  Vector2 forcedInput;      // of a bot, or of another machine's robot
  Vector2 forcedRawInput;   // of a bot
  Rotation inputCameraRot;  // what a helicopter, or a bot with wings, lines up with
  bool turboNextFrame = false;

  Vector2 inputLastFrame;
  std::int64_t frameLastReceivedInput = -1;
  Vector2 lastInputWithInput, lastInputWhenGrounded, lastWingThrottleInput;
  Vector2 intendedMovementDirection;                    // as the camera sees it
  float differenceUntilCorrectYAngle = NoHeadingAsked;  // degrees still to turn
  float headingFromCamera = 0;  // degrees to the right; the touch stick's ring shows it
};

struct SteeringState {
  MEMBERS(SteeringState);
  FIELD(bool, useSteerLerp) = false;  // follows the input softly instead of at a fixed rate
  FIELD(float, lerpSpeedValue) = 8;
  FIELD(float, rearSteerPercentage) = 0;
  FIELD(bool, useIntendedRotations) = false;
  FIELD(Curve, steeringCurveIntended);  // degrees by speed
  FIELD(float, steeringIntendedLerp) = 0.5f;
  float steerSpeedLerpMultiplier = 1;

  float steerValue = 0;            // degrees at the front wheels
  float steerValueNormalized = 0;  // the same from -1 to 1
};

struct DriveTrain {
  MEMBERS(DriveTrain);
  FIELD(float, shiftDownRPM) = 1500;
  FIELD(float, shiftUpRPM) = 2500;
  FIELD(float, brakeApplicationSpeed) = 1;
  // The gears that are heard. The speeds are those at which they begin.
  FIELD(std::vector<float>, fakeGearVelocities){0, 8, 16, 24, 32};
  FIELD(float, velocityInGearBeforeUpShift) = 6;
  FIELD(float, velocityInGearBeforeDownShift) = 8;
  Curve torqueCurve, gearRatios;
  int gearCount = 5, reverseGearCount = 0;
  float minRPM = 700;
  float gearRatioMultiplier = 1, finalDriveRatio = 3, wheelSizeDriveRatioMultiplier = 1;
  float brakeTorque = 200;

  float timeLastShifted = LongAgo, brakeIntensity = 0;
  int fakeGear = 0;
  float timeLastFakeShiftedGears = LongAgo;
  bool lockBrakes = false;  // it has stopped, and holds until the throttle returns
};

struct GroundContact {
  bool hasAnyGround = false, hasAllGround = false, hadGroundLastUpdate = false;
  bool wheelFromFrontBackGrounded = false;
  int wheelsGrounded = 0;
  float timeLastFullyGrounded = LongAgo, timeLastHadAnyGround = LongAgo, timeLastHitGroundAfterJump = LongAgo;
  float timeGrounded = 0;
  Vector3 steepestGroundNormal = Up, shallowestGroundAngle = Up;  // normals under the wheels
  float wheelSpeedMultiplier = 1;                                 // of the kind of ground

  // Probed while a wheel is in the air.
  Vector3 smoothedGroundNormal, currentSmoothGroundVelocity;
  float distanceToGround = 0;
};

struct Attitude {
  MEMBERS(Attitude);
  FIELD(int, groundIterations) = 1;
  FIELD(float, keepXRotationMultiplier) = 0;
  FIELD(float, fixRotationMultiplier) = 1;
  FIELD(float, groundLerpSpeedMultiplier) = 1;
  FIELD(float, airLerpSpeedMultiplier) = 1;
  FIELD(float, angularVelocitySlowdownMultiplier) = 1;

  // Degrees a second about its own upright axis.
  float rotationSpeed = 0, lastRotationSpeed = 0, lastRotationSpeedOnGround = 0;
  float rotationSpeedMultiplier = 1;

  Rotation rotationLastFixedUpdate;  // as of the last rotation step
  float angleBetweenRolling = 0, timeLastHadToAdjustAngleThreshold = LongAgo;
};

struct DriveSpeed {
  MEMBERS(DriveSpeed);
  FIELD(float, movementIntendedLerp) = 0.5f;
  FIELD(float, adjustVelocityOnGroundPercentage) = 1;
  FIELD(float, groundAngleSpeedFactor) = 1;
  FIELD(float, botDriftMultiplier) = 1;
  float maxSpeed = 100, vehicleAcceleration = 10;  // from the robot's weight

  Vector3 localVelocity, intendedLocalVelocity;
  float intendedSpeed = 0, lastAccel = 0;
  float timeLastSwitchingDirections = LongAgo, timeFlippedAround = LongAgo;
  bool hittingWallLastFrame = false;
  float driftValue = 0, driftDecay = 0, timeLastHandbrake = LongAgo;
};

struct Flight {
  bool fly = false;                      // known of other machines' robots too
  float helicopterBladeRotateSpeed = 0;  // from 0 to 1
  float wingsTargetSpeedNormalized = 1;  // the throttle
  Rotation lastCameraRotationWhenMoving;
  float heliCurrentFlyHeightSmooth = 0, heliPreventFallForce = 0, timeLastCheckedHelicopter = LongAgo;
  float heliTopSpeed = 0;
};

struct WheelSet {
  MEMBERS(WheelSet);
  FIELD(Vector3, centerOfMass);
  // Two for each axle, left and right: front, rear, then the middle one. None with legs.
  std::vector<Ref<SprungWheel>> wheels;
  std::array<bool, MostWheels> wheelWorking{true, true, true, true, true, true};
  float wheelSkidParticlesPerTime = 0;
  Vector3 vehicleDimensions, localCenterOfMass;
};

// What the last physics steps left behind.
struct StepHistory {
  std::int64_t lastFixedUpdateFrame = -1;
  Vector3 velocityLastUpdate, angularVelocityLastUpdate;
  Rotation actualRotationLastFixedUpdate;
  Vector3 angularVelRollingAverage;  // radians a second; a wreck spins on with it
  std::vector<Pose> poseHistory;     // oldest first
  int framesStuck = 0;
  bool isImpaled = false;  // something of the scenery is in its hull
  float secondsImpaled = 0;
  float secondsHanging = 0, timeLastHung = LongAgo;  // reared up at a cliff
};
