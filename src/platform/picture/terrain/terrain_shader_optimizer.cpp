#include "picture/terrain/terrain_shader_optimizer.h"

#include <algorithm>
#include <cmath>

#include "base/log.h"

// The first of a texel's four covers is its strongest.
TerrainShaderOptimizer::TerrainShaderOptimizer(const SplatView& splats) : size(splats.size) {
  constexpr size_t Channels = 4;
  Log::Info("get splat data. This could cause a crash due to momentarily increased memory usage");
  if (splats.tavikSplat.empty()) {
    Log::Error("cannot setup splat data because terrain appears to have not been optimized yet");
    return;
  }
  splatData.reserve(splats.tavikSplat.size() / Channels);
  for (size_t at = 0; at < splats.tavikSplat.size(); at += Channels)
    splatData.push_back(std::uint8_t(splats.CoverOf(splats.tavikSplat[at])));
  Log::Info("finish getting splat data");
  Log::Info("terrain alpha width : ", size);
}

GroundCover TerrainShaderOptimizer::GetSplatIndexFromNormalizedCoordinates(float u, float v) const {
  if (splatData.empty()) {
    Log::Error("cannot get splat data because splat data array is null. ",
               "This may happen if TextureIndicesTex is not readable");
    return GroundCover::Open;
  }
  // fmin and fmax also bring what is not a number onto the map.
  const auto texel = [&](float share) {
    return size_t(std::fmin(std::fmax(std::nearbyint(share * float(size)), 0.f), float(size - 1)));
  };
  return GroundCover(splatData[texel(v) * size + texel(u)]);
}
