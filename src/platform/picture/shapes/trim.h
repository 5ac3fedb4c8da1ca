// Takes from a shape what nobody would miss: faces within
// other solids, and whatever is too small for its grain.
#pragma once
#include <span>

#include "picture/shapes/primitive.h"

struct SolidRange {
  size_t from, to;  // among the triangles of its shape
  int piece;        // solids hide each other only where they move together
};

struct MaterialTraits {
  bool isSeeThrough = false, glows = false;
};

ShapeTriangles Trimmed(const ShapeTriangles& shape, std::span<const SolidRange> solids,
                       std::span<const MaterialTraits> materials, float grain);
