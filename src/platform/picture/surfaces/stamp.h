// The shapes that camos are stamped with.
#pragma once
#include <string>

#include "picture/recipes/maths.h"

struct CamoMark {  // what a pattern leaves at a place
  float cover = 0;
  float color = 0;  // place in the list of colours, 0 to 1
};

using StampShape = CamoMark (*)(vec2 place, int number);  // fills the square from -1 to 1
StampShape FindStamp(const std::string& name);            // null when there is none
