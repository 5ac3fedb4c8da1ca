#include "picture/terrain/ground_decals.h"

#include "picture/gl/program.h"
#include "picture/render/gpu_cache.h"
#include "picture/render/view.h"

namespace {
enum DecalLocation { DecalPosScaleAt = 0, DecalMapSizeAt = 1, DecalPaintAt = 2, DecalSurfaceAt = 3 };

const Program& Painting() {
  static const Program& program = Program::Named("ground_decal", "ground_decal");
  return program;
}
}  // namespace

GroundDecals::GroundDecals(const Landscape& map, const GpuCache& gpuCache) : mapSize(map.grid.size) {
  std::vector<GroundDecal::Vertex> corners;
  std::vector<GLuint> numbers;
  for (const GroundDecal& decal : map.Decals()) {
    looks.push_back({vec4(AsVec(decal.color), decal.amount),
                     vec4(gpuCache.LayerOf(decal.surface), 1 / decal.tile, decal.bump, 1 / decal.softEnd)});
    for (const GroundDecal::Ribbon& strip : decal.ribbons) {
      Ribbon ribbon{looks.size() - 1, numbers.size(), 0, vec2(INFINITY), vec2(-INFINITY)};
      for (const GroundDecal::Vertex& corner : strip) {
        const vec2 place = vec2(corner.position.x, corner.position.z) / mapSize + .5f;
        ribbon.low = min(ribbon.low, place);
        ribbon.high = max(ribbon.high, place);
      }
      const auto first = GLuint(corners.size());
      for (GLuint i = 0; i + 3 < strip.size(); i += 2)
        for (const GLuint corner : {0, 1, 2, 2, 1, 3}) numbers.push_back(first + i + corner);
      corners.insert(corners.end(), strip.begin(), strip.end());
      ribbon.indexCount = numbers.size() - ribbon.firstIndex;
      ribbons.push_back(ribbon);
    }
  }
  if (ribbons.empty()) return;
  vertices = MakeBufferOf(corners);
  indices = MakeBufferOf(numbers);
  array = MakeVertexArray(vertices, sizeof(GroundDecal::Vertex),
                          {{3, GL_FLOAT, offsetof(GroundDecal::Vertex, position)},
                           {3, GL_FLOAT, offsetof(GroundDecal::Vertex, texture)}},
                          indices);
}

void GroundDecals::Draw(vec2 corner, float size, int pixels) const {
  bool isBegun = false;
  for (const Ribbon& ribbon : ribbons) {
    const vec2 end = corner + size;
    if (ribbon.low.x > end.x || ribbon.low.y > end.y || ribbon.high.x < corner.x || ribbon.high.y < corner.y)
      continue;
    if (!std::exchange(isBegun, true)) {
      // The tile's alpha holds other things.
      glEnable(GL_BLEND);
      glBlendFuncSeparate(GL_ONE, GL_ONE_MINUS_SRC_ALPHA, GL_ZERO, GL_ONE);
      glUseProgram(Painting());
      glBindVertexArray(array);
      glUniform4f(DecalPosScaleAt, corner.x, corner.y, size, float(pixels));
      glUniform1f(DecalMapSizeAt, mapSize);
    }
    glUniform4fv(DecalPaintAt, 1, &looks[ribbon.look].paint.x);
    glUniform4fv(DecalSurfaceAt, 1, &looks[ribbon.look].surface.x);
    DrawTriangles(ribbon.firstIndex, ribbon.indexCount);
  }
  if (isBegun) glDisable(GL_BLEND);
}
