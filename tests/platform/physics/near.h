// CHECK(Near(place, {1, 2, 3})) says both places where it fails.
#pragma once
#include <doctest/doctest.h>

#include "base/space.h"

inline bool Near(Vector3 is, Vector3 wanted, float tolerance = 0.002f) {
  const bool isNear = Distance(is, wanted) <= tolerance;
  if (!isNear) MESSAGE(is.x, " ", is.y, " ", is.z, " is not ", wanted.x, " ", wanted.y, " ", wanted.z);
  return isNear;
}
