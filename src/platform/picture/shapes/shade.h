// Baked shade: how much of its surroundings each corner sees.
#pragma once
#include "picture/shapes/primitive.h"

struct ShadeOptions {
  float reach = 1.2f;    // what lies further away takes no light
  bool onGround = true;  // the plane y = 0 takes light too
  int rays = 48;
  float longestEdge =
      .3f;  // edges longer than this are split where the shade changes along them; 0 splits none
};

void AddShade(ShapeTriangles& shape, const ShadeOptions& options);
// For shapes with large faces: each corner gets the light of the part of them that lies nearest.
// The light at the corner itself, in a nook or within a post, would darken a whole wall.
void AddBroadShade(ShapeTriangles& shape, const ShadeOptions& options);
