// The slot of an addon. Most stand on it; ploughs and claws go to the hull's front, blades and armour around
// it. One that stands in the way of the turning guns leans aside until they have passed.
#pragma once
#include "assembly/customized_part.h"

struct Addon;

class AddonOnVehicle : public CustomizedPart {
  MEMBERS(AddonOnVehicle, CustomizedPart);
  float timeLastUsed = -1000;

  const Addon& Definition() const;
  void RecalculatePositions() override;
  Vector3 ScaledObjSize() const override { return Object().WorldScale(); }
  bool IsOnHull() const;  // rather than on its slot, so that it makes the robot larger

 private:
  float lean = 0;  // degrees

  void Fitted() override;
  void LateUpdate() override;
  float LeanFromGuns() const;
  float LeastWidening() const;
};
