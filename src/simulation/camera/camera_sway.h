// How the camera answers the robot's motion, as CameraSettings::cameraMovements says: it falls back under
// thrust and leans into turns.
#pragma once
#include <vector>

#include "base/space.h"

class Player;

class CameraSway {
 public:
  void Advance(const Player& robot, Rotation camera, float seconds);  // once a frame

  Vector3 shift;   // in the camera's axes
  Vector3 angles;  // degrees

 private:
  struct Eased {
    Vector3 value, speed;
  };
  struct Output {
    Eased shift, angles;
  };
  std::vector<Output> outputs;  // of all movements, in their order
};
