// Steps everything that is solid.
#pragma once
#include <string_view>

#include "base/space.h"

class World {
 public:
  static void Step(float seconds);  // for the frame loop; contacts are told within it
  static inline Vector3 gravity{0, -9.81f, 0};
};
