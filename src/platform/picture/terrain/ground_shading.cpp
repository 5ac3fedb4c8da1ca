/*
 * Picks and sets up the variant of the ground program that a stretch of ground needs. GroundKinds
 * reduces the ground's picture to bits per pixel, which VariantIn gathers over a rectangle.
 * VariantAt adds what depends on distance, lamps and view, and Use takes that whole variant, so
 * parts with equal variants and lamps can share one call.
 */
#include "picture/terrain/ground_shading.h"

#include "picture/render/gpu_cache.h"

namespace {
enum GroundLocation { GroundLayersAt = 0, GroundMapSizeAt = 1, GroundInnerShareAt = 2 };
enum KindBit : std::uint8_t { Rocky = 1, Extra = 2 };
constexpr float GritReach = 23;  // where ground.frag has faded it out

ProgramFamily& GroundPrograms() {
  static ProgramFamily programs(
      "ground", "ground", {"LOW", "LAMPS", "ROCK", "EXTRA", "LARGE_TRIANGLES", "SMALLER_COPIES", "SQUARES"});
  return programs;
}
}  // namespace

// The member size is declared before ofPixels, so it is set by the time it gives the count.
GroundKinds::GroundKinds(const GroundPicture& picture, float mapSize)
    : mapSize(mapSize), size(picture.size), ofPixels(size_t(size) * size) {
  constexpr int LeastRock = 30, LeastGlow = 4, LeastGloss = 50;  // that ground.frag would show
  for (size_t i = 0; i < ofPixels.size(); i++) {
    const std::uint8_t* extra = picture.extra.empty() ? nullptr : &picture.extra[i * 4];
    // The limits are exclusive: a fourth shape byte of 30 is still plain, 31 is rocky.
    ofPixels[i] = (picture.shape[i * 4 + 3] > LeastRock ? Rocky : 0) |
                  (extra && (extra[0] > LeastGlow || extra[1] > LeastGloss) ? Extra : 0);
  }
}

unsigned GroundKinds::VariantIn(vec2 from, vec2 to) const {
  const auto pixelOf = [&](vec2 place) { return ivec2((place / mapSize + .5f) * float(size)); };
  // One pixel wider on each side, then kept inside the picture. With a map of 128 and a picture of
  // 64, x from 0 to 16 gives pixels 32 to 40, widened to 31 to 41.
  const ivec2 first = max(pixelOf(from) - 1, 0), last = min(pixelOf(to) + 1, size - 1);
  unsigned bits = 0;
  for (int y = first.y; y <= last.y; y++)
    for (int x = first.x; x <= last.x; x++) bits |= ofPixels[size_t(y) * size + x];
  return (bits & Rocky ? RockVariant : 0u) | (bits & Extra ? ExtraVariant : 0u);
}

GroundShading::GroundShading(const Landscape& map, const GpuCache& gpuCache, const GroundTiles& tiles,
                             unsigned meshVariant)
    : mapSize(map.grid.size),
      layers(gpuCache.LayerOf("sand"), gpuCache.LayerOf("cliff")),
      innerShare(tiles.InnerShare()),
      always(meshVariant | (tiles.format.hasSmallerCopies ? SmallerCopiesVariant : 0u)) {}

unsigned GroundShading::VariantAt(const View& view, unsigned variant, float away,
                                  const LampChoice& lamps) const {
  // Lamps make ground count as near however far off it is.
  const bool isNear = lamps.count > 0 || away < GritReach;
  return variant | always | view.VariantFor(lamps) | (isNear ? NearVariant : 0u);
}

void GroundShading::Use(const View& view, unsigned wholeVariant, const LampChoice& lamps) const {
  glUseProgram(GroundPrograms()[wholeVariant]);
  // Each variant is a program with uniforms of its own, so they are set after every switch.
  glUniform2fv(GroundLayersAt, 1, &layers.x);
  glUniform1f(GroundMapSizeAt, mapSize);
  glUniform2fv(GroundInnerShareAt, 1, &innerShare.x);
  view.lamps.Hand(lamps);
}

void GroundShading::WarmUp(const View& view, unsigned variant) const {
  // Lamps without near are left out, because VariantAt never asks for them.
  for (const unsigned extra : {0u, unsigned(NearVariant), unsigned(NearVariant) | LampsVariant}) {
    glUseProgram(GroundPrograms()[variant | always | view.VariantFor({}) | extra]);
    DrawCorners(0);
  }
}
