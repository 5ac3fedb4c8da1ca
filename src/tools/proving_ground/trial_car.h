// The simplest vehicle that physics alone allows: it is pushed along its wheels, and they do the rest.
#pragma once
#include "objects/component.h"

class RigidBody;
class SprungWheel;

struct TrialControls {
  float throttle = 0, steering = 0;  // from -1 to 1
  bool isBraking = false;
};

class TrialCar : public Component {
  MEMBERS(TrialCar);
  FIELD(float, topSpeed) = 24;
  FIELD(float, acceleration) = 16;
  FIELD(float, turnRate) = 95;  // degrees a second at full lock
  FIELD(float, widestLock) = 35;
  FIELD(float, brakeTorque) = 3500;

  TrialControls controls;
  float Speed() const;  // forwards

 private:
  Ref<RigidBody> body;
  std::vector<Ref<SprungWheel>> wheels;
  float steering = 0, secondsOverturned = 0;

  void Created() override;
  void PhysicsStep() override;
  void Steer();
  void Accelerate();
  void KeepUpright();
};
