// The strongest cover of each place and no other. Large maps are painted by it, in an eighth of the room that
// four covers with their shares take.
#pragma once
#include "picture/maps/baked_ground.h"

class TerrainShaderOptimizer {
 public:
  TerrainShaderOptimizer() = default;
  explicit TerrainShaderOptimizer(const SplatView& splats);

  int size = 0;                         // texels along a side
  std::vector<std::uint8_t> splatData;  // numbers of covers, in rows along x

  // By shares of the map's sides.
  GroundCover GetSplatIndexFromNormalizedCoordinates(float u, float v) const;
};
