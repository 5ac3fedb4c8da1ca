// Robots fall faster than wreckage and shots do, which
// makes jumps crisp. Runs only where the robot is driven.
#pragma once
#include "objects/component.h"

class RigidBody;

class RobotGravity : public Component {
  MEMBERS(RobotGravity);

 private:
  Ref<RigidBody> body;

  void Created() override;
  void PhysicsStep() override;
};
