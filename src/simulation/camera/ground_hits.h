// Landings and bumps, felt as sudden changes of the load on the local robot's wheels.
#pragma once
#include <vector>

#include "base/space.h"

class Player;

class GroundHits {
 public:
  // In each physics step, since a frame would miss every other one. Plays their dust and sound, and returns
  // the power with which they shake the view.
  float Feel(const Player& robot);
  void Forget() { wheels.clear(); }

 private:
  struct Load {
    Vector3 force;
    bool isGrounded = false;
  };
  std::vector<Load> wheels;
};
