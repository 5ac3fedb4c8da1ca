// What travels through the stages of SimpleCarController::DoMoveRotation.
#pragma once
#include "locomotion/driven_robot.h"

struct RotationStep : DrivenRobot {
  explicit RotationStep(Player& player);

  const Vector2 input;
  const Rotation wanted;  // the controller's intended rotation
  Rotation rotation;      // the stages turn it, and the body takes it at the next physics step
  const float tilt;       // degrees from upright, before any stage
  float cosPitch = 1;     // below 1 while the nose points up
};

struct ProbedGround {
  Vector3 up, forward;
  bool isUsable;  // not where a probe found nothing, or a wall
};

struct AttitudeTarget {
  Rotation rotation;
  Vector3 surfaceUp;  // of the ground, or of the plane of flight
  bool isUsable;
};

struct SpeedChange {
  float current, target;  // forward, in metres a second
  float acceleration;
  float climb;  // degrees uphill in the direction of the acceleration
  float Amount() const { return target - current; }
};

// In order, each in the file that is named.
void ApplyTurnRate(RotationStep& step);                                        // turn_rate.cpp
ProbedGround ProbeGround(const RotationStep& step);                            // ground_probe.cpp
AttitudeTarget ChooseAttitude(const RotationStep& step, ProbedGround ground);  // target_attitude.cpp
void SmoothAttitude(RotationStep& step, const AttitudeTarget& target);         // smoothing.cpp
void FollowCameraInFlight(RotationStep& step);                                 // target_attitude.cpp
SpeedChange ModelSpeed(const RotationStep& step);                              // speed_model.cpp
void ApplyDrive(const RotationStep& step, const SpeedChange& change);          // drive.cpp
void StopAtWall(const RotationStep& step, const SpeedChange& change);          // drive.cpp
