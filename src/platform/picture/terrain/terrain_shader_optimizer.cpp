#include "picture/terrain/terrain_shader_optimizer.h"

#include <algorithm>
#include <cmath>

// The first of a texel's four covers is its strongest.
TerrainShaderOptimizer::TerrainShaderOptimizer(const SplatView& splats) : size(splats.size) {
  constexpr size_t Channels = 4;
  for (size_t at = 0; at < splats.tavikSplat.size(); at += Channels)
    splatData.push_back(splats.tavikSplat[at] / SplatPictures::IndexStep);
}

GroundCover TerrainShaderOptimizer::GetSplatIndexFromNormalizedCoordinates(float u, float v) const {
  if (splatData.empty()) return GroundCover::Open;
  // fmin and fmax also bring what is not a number onto the map.
  const auto texel = [&](float share) {
    return size_t(std::fmin(std::fmax(std::nearbyint(share * float(size)), 0.f), float(size - 1)));
  };
  return GroundCover(splatData[texel(v) * size + texel(u)]);
}
