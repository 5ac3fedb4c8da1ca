// Makes the Ground of its object solid: its heights, and the things that are obstacles.
#pragma once
#include "objects/component.h"

// The colliders stand on children, on its object's layer: "Terrain", and one for each thing, named as its
// shape.
class GroundCollision : public Component {
  MEMBERS(GroundCollision);

 private:
  void Created() override;
};
