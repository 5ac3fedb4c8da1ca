// Where something stands, and how large it is there.
#pragma once
#include "base/space.h"

struct Placement {
  Pose pose;
  Vector3 scale{1, 1, 1};  // x is negative for what is mirrored
};

inline Vector3 operator*(const Placement& placement, Vector3 point) {
  return placement.pose * Scale(placement.scale, point);
}
