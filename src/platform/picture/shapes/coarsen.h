// Leaves out the points of outlines and skins that change them by
// less than a grain, given in metres. A grain of 0 changes nothing.
#pragma once
#include "picture/shapes/primitive.h"

using Rings = std::vector<std::vector<vec3>>;

void CoarsenRings(Rings& rings, float grain);
void CoarsenOutline(std::vector<vec2>& closed, float grain);
void CoarsenProfile(std::vector<OutlinePoint>& profile, float grain);  // of a lathe

// How many sides keep a circle within a grain.
int SidesFor(float radius, float grain);
// By this a circle's radius must grow to be as wide with few sides as with many.
float WideningFor(int few, int many);
