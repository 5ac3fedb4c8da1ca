// Moves a robot, whatever it moves on: wheels, tracks, legs, wings or a rotor.
#pragma once
#include "locomotion/controller_state.h"
#include "objects/component.h"

class MovementLegs;
class Player;
class RigidBody;

class SimpleCarController : public Component,
                            public SteeringState,
                            public DriveTrain,
                            public GroundContact,
                            public Attitude,
                            public DriveSpeed,
                            public Flight,
                            public WheelSet {
  MEMBERS(SimpleCarController, SteeringState, DriveTrain, Attitude, DriveSpeed);
  Ref<Player> player;
  Ref<RigidBody> vehicleRigidbody;
  Ref<MovementLegs> movementLegs;  // while it has legs
  bool playerControlledByClient = true;

  // setup.cpp
  void RecalculateWheelsAndPhysics();
  void GearRatiosChanged();
  void DisableWheelColliders();
  void UpdatedColliders();
  void SetCollidersEnabled(bool enabled);
  void SetCarEnabled(bool enabled);
  bool WheelsExist() const;

  // input_stage.cpp: x steers, y drives
  Vector2 RawInput() const;
  Vector2 ShapedInput() const;
  float ForwardVelocity() const { return localVelocity.z; }

  // steering.cpp, in each frame before the rotation step
  void UpdateSteering();

  // rotation_step.cpp
  void DoMoveRotation();
  Rotation IntendedRotation();
};
