// The slot of what a robot moves on. The part's shape says how it stands: its origin lies on the ground,
// `wheel_N` is an axle's end at rest, and `head` is where the body's origin goes, if not on the ground too.
// A template of the shape's name adds what moves otherwise: legs, tracks, rotors, wings.
#pragma once
#include "assembly/customized_part.h"

struct Movement;
class MovementLegs;
class Wheel;

class MovementPart : public CustomizedPart {
  MEMBERS(MovementPart, CustomizedPart);
  std::vector<Ref<Wheel>> wheels;  // left and right: front, rear, then the middle axle; none with legs
  Ref<MovementLegs> movementLegs;

  const Movement& Definition() const;
  const Wheel* GroundedWheel() const;  // any
  void RecalculatePositions() override;
  float PlaceAirframe();  // again whenever the turret below a rotor is lifted; gives what PlaceOnWheels does
  Vector3 ScaledObjSize() const override;

 private:
  void Fitted() override;
  void MountWheels();
  float PlaceOnWheels();  // gives the size that counts for the robot's speed
  void CalculateGunYPos();
};
