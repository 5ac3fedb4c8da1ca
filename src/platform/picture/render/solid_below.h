// The picture knows the heights of the ground, but not of what stands on it.
#pragma once
#include <optional>

#include "base/space.h"

// How high the first solid thing below a place is, be it ground or a roof. The physics enter themselves here.
inline std::optional<float> (*solidBelow)(Vector3 place) = nullptr;
