// Moves a robot, whatever it moves on: wheels, tracks, legs, wings or a rotor.
//
// In each frame the robot asks for steering and the rotation step, which write velocities. In each physics
// step the controller adds drag, bursts, flight and grip. The wheels only carry.
#pragma once
#include "objects/component.h"
#include "robot/controller_state.h"

class MovementLegs;
class Player;
class RigidBody;

class SimpleCarController : public Component,
                            public DrivingInput,
                            public SteeringState,
                            public DriveTrain,
                            public GroundContact,
                            public Attitude,
                            public DriveSpeed,
                            public Flight,
                            public WheelSet,
                            public StepHistory {
  MEMBERS(SimpleCarController, SteeringState, DriveTrain, Attitude, DriveSpeed, WheelSet);
  Ref<Player> player;
  Ref<RigidBody> vehicleRigidbody;
  Ref<MovementLegs> movementLegs;  // while it has legs
  bool playerControlledByClient = true;

  // setup.cpp
  void RecalculateWheelsAndPhysics();  // once `wheels` stand in their places, or are gone for legs
  void GearRatiosChanged();
  void SetCarEnabled(bool enabled);
  bool WheelsExist() const;
  float WheelBase() const;
  Vector3 WheelPlace(int index) const;  // fully compressed, as the robot sees it

  // input_stage.cpp: x steers, y drives
  Vector2 RawInput() const;
  Vector2 ShapedInput();  // worked out once a frame
  float ForwardVelocity() const { return localVelocity.z; }

  // steering.cpp, in each frame before the rotation step
  void UpdateSteering();
  void UpdateWheelSteeringAngles();

  // rotation_step.cpp
  void DoMoveRotation();
  Rotation IntendedRotation() const;

 private:
  // physics_step.cpp
  void PhysicsStep() override;

  // setup.cpp
  void Created() override;
  void FirstFrame() override;
  void RefreshControl();
  Vector3 CalculateInertiaTensor() const;
};
