// Lessens the lean in bends: on each axle it lifts the body where the spring is more compressed. It takes the
// wheels from the controller beside it and its strength from the movement part.
#pragma once
#include "objects/component.h"

class SimpleCarController;

class SwayBar : public Component {
  MEMBERS(SwayBar);
  FIELD(float, forceMultiplier) = 1;

 private:
  Ref<SimpleCarController> controller;

  void Created() override;
  void PhysicsStep() override;
};
