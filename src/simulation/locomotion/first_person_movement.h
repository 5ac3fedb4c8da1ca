// Walks a robot that has legs: its velocity follows the stick as the camera sees it, and keeps to the ground.
// Enabled only while the robot has legs.
#pragma once
#include "objects/component.h"

class Player;

class FirstPersonMovement : public Component {
  MEMBERS(FirstPersonMovement);
  FIELD(float, movementLerpSpeed) = 8.5f;
  FIELD(float, sideWalkSpeedMultiplier) = 0.4f;
  float maxWalkingSpeed = 5, movementSpeedMultiplier = 1;  // from the robot's weight and its legs
  Vector3 baseVelocity;                                    // an addon's push, on top of walking

  bool grounded = false;
  Vector3 lastGroundNormal = Up;
  Vector3 inputMovementVelocity;  // level, in the world
};
