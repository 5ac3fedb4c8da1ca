// Flies the game camera through the map: when the player asks for it, and on a map that nobody plays on.
#pragma once
#include "base/space.h"

class Landscape;

class FreeSpectator {
 public:
  static FreeSpectator& Current();
  static bool Spectating();
  static void SetSpectating(bool isOn);  // begins where the view is

  void HoverAboveSpawn(const Landscape& map);
  Pose Fly(Vector3 lookDelta, float seconds);
  const Pose& Place() const { return pose; }

 private:
  bool isAskedFor = false;
  Pose pose;
  Vector3 velocity, viewAngle;
};
