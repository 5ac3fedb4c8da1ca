// The grid of cells as which every square of ground is drawn, in sixteen variants: where a neighbour is
// coarser, every other corner of that side is left out, so that no gap opens.
#pragma once
#include <cstdint>
#include <vector>

#include "picture/recipes/maths.h"

constexpr int StitchedVariants = 16;

std::vector<vec2> StitchedCorners();  // over the unit square, for all variants
// Clockwise seen from above. `sides` as TerrainCreator::neighborRelevantMeshIdx gives them.
std::vector<std::uint16_t> createBigStaticMeshVariant(unsigned sides);
