// What the colour cubes that maps and sights name are made from.
#pragma once
#include <string>
#include <vector>

#include "base/members.h"
#include "base/space.h"

struct ColourCubeRecipe {
  MEMBERS(ColourCubeRecipe);
  FIELD(std::string, name);
  FIELD(Color, shadows);  // tints; #808080 changes nothing
  FIELD(Color, lights);
  FIELD(float, contrast) = 1;
  FIELD(float, saturation) = 1;

  static std::vector<ColourCubeRecipe> All();
};
