// Walks a robot that has legs: its velocity follows the stick as the camera sees it, and keeps to the ground.
#pragma once
#include <optional>

#include "objects/component.h"

class Player;
struct DrivenRobot;

class FirstPersonMovement : public Component {
  MEMBERS(FirstPersonMovement);
  FIELD(float, movementLerpSpeed) = 8.5f;
  FIELD(float, sideWalkSpeedMultiplier) = 0.4f;
  FIELD(bool, allowFly) = false;              // no gravity, no ground
  FIELD(bool, movementDisabled) = false;      // it keeps no speed of its own in the air
  FIELD(bool, useForcedInput) = false;        // follows forcedInput instead of the player
  FIELD(Vector3, forcedInput);                // in the world
  FIELD(Ref<SceneObject>, forwardTransform);  // by which robots of others walk; else by their own heading
  Vector3 baseVelocity;                       // an addon's push, on top of walking

  bool grounded = false;
  Vector3 lastGroundNormal = Up;
  Vector3 inputMovementVelocity;  // level, in the world
  Vector3 velocityLastStep;       // what walls have left of it

  // Only the level part: what throws it up pushes its body. It staggers, the longer the harder it is pushed.
  void AddVelocity(Vector3 velocity);
  void SetToPosition(Vector3 position);  // where it stands at rest
  bool IsPushed() const;                 // it doesn't walk then

 private:
  Ref<Player> player;
  std::optional<float> distanceHitGround;
  bool groundedBefore = false;
  Vector3 lastAddedVelocity, pushInVelocity;  // the part of its body's velocity that was baseVelocity
  Vector3 levelVelocity;                      // its own, as it was left by the last step or had by a jump
  float timeLastAddedVelocity = -10, lastLeap = -10;

  bool Staggers() const;

  void Created() override;
  void Update() override;
  void ProbeGround(const DrivenRobot& robot);
  float WalkingSpeed(const DrivenRobot& robot) const;
  Vector3 AskedVelocity(const DrivenRobot& robot) const;
  Vector3 VelocityInAir(const DrivenRobot& robot) const;
  float VerticalSpeed(const DrivenRobot& robot, bool hasJustLeftGround) const;
  Vector3 SnappedToSlope(const DrivenRobot& robot, Vector3 velocity) const;
};
