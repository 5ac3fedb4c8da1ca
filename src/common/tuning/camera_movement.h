// Ways in which the camera answers the robot's motion, such as leaning into turns.
#pragma once
#include <string>
#include <vector>

#include "base/enumeration.h"
#include "base/members.h"
#include "base/space.h"

ENUMERATION(CameraInputType, Velocity, Acceleration, AccelerationSmoothed, AngularVelocity);

// What is measured of the robot's motion.
struct CameraInput {
  MEMBERS(CameraInput);
  FIELD(CameraInputType, inputType) = CameraInputType::Velocity;
  FIELD(Vector3, axis){0, 0, 1};
  FIELD(bool, axisIsRelative) = false;  // turns with the robot
  FIELD(bool, useMagnitude) = false;    // the length, whatever the axis
  FIELD(bool, relativeToCamera) = false;
  FIELD(Vector3, relativeToCameraAnglesMult){1, 1, 1};
  FIELD(float, notMineMultiplier) = 1;
};

// What each unit of the measure does to the camera.
struct CameraMovementOutput {
  MEMBERS(CameraMovementOutput);
  FIELD(Vector3, cameraRotationOutput);
  FIELD(Vector3, cameraRelativePositionOutput);
  FIELD(float, modifier) = 1;                // 0 switches it off
  FIELD(Vector2, valueMinMax){-1000, 1000};  // bounds the measure
  FIELD(float, lerpSpeed) = 10000;           // a rate, or seconds with useSmoothDamp
  FIELD(bool, absoluteValue) = false;
  FIELD(float, modifierWings) = 1;
  FIELD(float, modifierLegs) = 1;
  FIELD(float, modifierHeli) = 1;
  FIELD(float, modifierWheels) = 1;
  FIELD(float, modifierGrounded) = 1;
  FIELD(float, modifierUnGrounded) = 1;
  FIELD(bool, useSmoothDamp) = false;
};

struct CameraMovement {
  MEMBERS(CameraMovement);
  FIELD(std::string, name);
  FIELD(CameraInput, input);
  FIELD(std::vector<CameraMovementOutput>, outputs);
};
