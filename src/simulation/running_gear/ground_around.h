// Where feet, pads and a rotor's wash meet the ground.
#pragma once
#include "objects/layers.h"
#include "physics/cast.h"

// The highest ground between so far above and so far below the place.
inline std::optional<Hit> GroundAround(Vector3 place, float above, float below) {
  static const LayerMask geometry = LayerMask(1) << Layers::Number("Default");
  return CastRay({place + Up * above, -Up}, above + below, {.layers = geometry});
}
