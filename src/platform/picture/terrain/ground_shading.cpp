#include "picture/terrain/ground_shading.h"

#include "picture/render/gpu_cache.h"

namespace {
enum GroundLocation { GroundLayersAt = 0, GroundMapSizeAt = 1, GroundInnerShareAt = 2 };
constexpr float GritReach = 23;  // where ground.frag has faded it out

ProgramFamily& GroundPrograms() {
  static ProgramFamily programs(
      "ground", "ground", {"LOW", "LAMPS", "ROCK", "EXTRA", "LARGE_TRIANGLES", "SMALLER_COPIES", "SQUARES"});
  return programs;
}
}  // namespace

unsigned GroundVariantOf(vec2 from, vec2 to, const GroundPicture& picture, float mapSize) {
  constexpr int LeastRock = 30, LeastGlow = 4, LeastGloss = 50;  // that ground.frag would show
  const auto pixelOf = [&](vec2 place) { return ivec2((place / mapSize + .5f) * float(picture.size)); };
  const ivec2 first = max(pixelOf(from) - 1, 0), last = min(pixelOf(to) + 1, picture.size - 1);
  unsigned variant = 0;
  for (int y = first.y; y <= last.y; y++)
    for (int x = first.x; x <= last.x; x++) {
      const size_t at = (size_t(y) * picture.size + x) * 4;
      if (picture.shape[at + 3] > LeastRock) variant |= RockVariant;
      if (!picture.extra.empty() && (picture.extra[at] > LeastGlow || picture.extra[at + 1] > LeastGloss))
        variant |= ExtraVariant;
    }
  return variant;
}

GroundShading::GroundShading(const Landscape& map, const GpuCache& gpuCache, const GroundTiles& tiles,
                             unsigned meshVariant)
    : mapSize(map.grid.size),
      layers(gpuCache.LayerOf("sand"), gpuCache.LayerOf("cliff")),
      innerShare(tiles.InnerShare()),
      always(meshVariant | (tiles.format.hasSmallerCopies ? SmallerCopiesVariant : 0u)) {}

unsigned GroundShading::VariantAt(const View& view, unsigned variant, float away,
                                  const LampChoice& lamps) const {
  const bool isNear = lamps.count > 0 || away < GritReach;
  return variant | always | view.VariantFor(lamps) | (isNear ? NearVariant : 0u);
}

void GroundShading::Use(const View& view, unsigned wholeVariant, const LampChoice& lamps) const {
  glUseProgram(GroundPrograms()[wholeVariant]);
  glUniform2fv(GroundLayersAt, 1, &layers.x);
  glUniform1f(GroundMapSizeAt, mapSize);
  glUniform2fv(GroundInnerShareAt, 1, &innerShare.x);
  view.lamps.Hand(lamps);
}

void GroundShading::WarmUp(const View& view, unsigned variant) const {
  for (const unsigned extra : {0u, unsigned(NearVariant), unsigned(NearVariant) | LampsVariant}) {
    glUseProgram(GroundPrograms()[variant | always | view.VariantFor({}) | extra]);
    DrawCorners(0);
  }
}
