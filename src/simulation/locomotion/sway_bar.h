// Lessens the lean in bends: on each axle it lifts the body where the wheel is higher up in it. It takes the
// wheels from the controller beside it and its strength from the movement part. Its figures are in
// content/tuning/SwayBar.json.
#pragma once
#include <optional>

#include "objects/component.h"

class SimpleCarController;
struct DrivenRobot;

class SwayBar : public Component {
  MEMBERS(SwayBar);
  FIELD(bool, useSwayBar) = true;
  FIELD(bool, useWheelControllers) = false;  // feels for the ground by itself instead of asking the springs
  FIELD(float, forceMultiplier) = 1;

 private:
  struct WheelGround {
    std::optional<Vector3> point;
    float extendedShare = 1;  // 0 with the wheel pushed up as far as it goes
  };
  Ref<SimpleCarController> controller;

  void Created() override;
  void PhysicsStep() override;
  WheelGround GroundUnder(const DrivenRobot& robot, int index) const;
};
