// How the robot moves and what it touches. Another machine's robot gets the inputs from its state stream.
#pragma once
#include <vector>

#include "base/space.h"
#include "objects/ref.h"

class FirstPersonMovement;
class RigidBody;
class RobotGravity;
class SceneObject;
class SimpleCarController;

struct Motion {
  Ref<RigidBody> rigidbody;
  Ref<SimpleCarController> carController;
  Ref<FirstPersonMovement> fpsMovement;  // walks, while it has legs
  Ref<RobotGravity> robotGravity;
  Ref<SceneObject> rotationTransform;  // holds all that is seen, and turns in a flip

  float motor = 0, steering = 0, steeringSynced = 0;
  bool braking = false, handBraking = false;
  bool forceHandbrake = false;  // held until it is driven
  float motorRPM = 0;
  int gearIndex = 0;

  Vector3 centerPosition;  // in the world, as of the last late update
  Vector3 syncedVelocity;  // of another machine's robot
  Vector3 lastVelocity, angularVelocity, acceleration, accelerationSmoothed;
  Vector3 smoothVelocitySpeed;
  Rotation dampedRotation, previousRotation;
  float timeWithHighAccelerationTowardsZero = 0;
  float timeLastMovedFast = 0;
  float recentTopSpeed = 0;  // outlasts a crash by a moment
  std::vector<Vector3> historicPositionPerSecond;
  float timeLastSavedHistoricPosition = 0;

  bool hasGroundThisFrame = false, flying = false;
  bool flyingSynced = false;  // of another machine's robot
  float isGroundedSmooth = 0;
  float timeFallingInAir = 0, timeVehicleUpsideDown = 0, helicopterDistanceAboveGround = 0;
  float airTime = 0;  // without a break, for the robot of this machine

  bool collidingWithObject = false, isCollidingWithGround = false;
  Vector3 shallowestGroundNormal;
  float timeLastCollidingWithObject = 0, timeLastCollidingAtAll = 0;
  // The hardest of the recent knocks.
  float timeLastCollided = 0;
  Vector3 lastCollisionImpulse, lastLocalCollisionPoint;
  float timeLastReceivedCollisionDamage = 0;
};
