// Turns a painted strip into a colour cube: as many squares side by side as each is high. From square to
// square blue grows, within one red grows to the right and green downwards. content/cubes/neutral.png changes
// nothing: lay it over a picture of the game, change both alike in any paint program, and save the strip.
#pragma once
#include "picture/grading.h"
#include "picture/snapshot.h"

class ColorCubeConverter {
 public:
  static constexpr int LongestStrip = 4096;
  static std::shared_ptr<ColorCube> ConvertFromTexture2D(const Snapshot& strip);  // none of another shape
};
