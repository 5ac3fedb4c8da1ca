// Mouse, fingers and tilt as degrees by which the view turns: x pitches down, y yaws to the right.
#pragma once
#include <vector>

#include "base/space.h"

struct Touch;

class LookInput {
 public:
  // Once a frame. The zoom is the field of view as a share of the usual one.
  Vector3 Read(bool isInSights, float zoom, float seconds);

 private:
  // Settled where the finger comes down. One on the fire button looks only while none is on the open view.
  enum class Role { Blocked, OnFireButton, OnOpenView };
  struct Finger {
    int id;
    Role role;
    bool skipsFirstMove;
  };
  std::vector<Finger> fingers;

  static Role RoleOf(const Touch& touch);
  Vector3 GetLookDelta();
  Vector3 GetLookDeltaFromTouches();
  void TrackFingers();
};
