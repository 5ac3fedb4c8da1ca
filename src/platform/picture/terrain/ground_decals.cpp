/*
 * Gathers the decals of the map and of the scenes into one pair of vertex and index buffers, and
 * paints chosen stretches of them into a tile. RefreshDecals rebuilds everything: for each decal a
 * look is pushed, then AddRibbon appends its triangles and ties them to that look. Within narrows
 * a list of ribbon numbers to a square, and RenderDecals draws such a list. The numbers hold only
 * until the next refresh.
 */
#include "picture/terrain/ground_decals.h"

#include <algorithm>
#include <numeric>

#include "objects/scene.h"
#include "picture/gl/program.h"
#include "picture/recipes/own_types.h"
#include "picture/render/gpu_cache.h"
#include "picture/render/matrices.h"
#include "picture/render/view.h"
#include "picture/terrain/terrain_decal.h"

namespace {
enum DecalLocation {
  DecalPosScaleAt = 0,
  DecalMapSizeAt = 1,
  DecalPaintAt = 2,
  DecalSurfaceAt = 3,
  DecalTintsAt = 4
};

const Program& Painting() {
  static const Program& program = Program::Named("ground_decal", "ground_decal");
  return program;
}
}  // namespace

void GroundDecals::RefreshDecals(const Landscape& map, const GpuCache& gpuCache) {
  // Must come first, since AddRibbon divides by it.
  mapSize = map.grid.size;
  looks.clear();
  ribbons.clear();
  Triangles triangles;
  AddOwn(map, gpuCache, triangles);
  AddOfScene(gpuCache, triangles);
  // Filled before the early return, so that without ribbons All() is empty and RenderDecals has
  // nothing to draw.
  all.resize(ribbons.size());
  std::iota(all.begin(), all.end(), 0);
  if (ribbons.empty()) return;
  vertices = MakeBufferOf(triangles.corners);
  indices = MakeBufferOf(triangles.numbers);
  array = MakeVertexArray(vertices, sizeof(GroundDecal::Vertex),
                          {{3, GL_FLOAT, offsetof(GroundDecal::Vertex, position)},
                           {3, GL_FLOAT, offsetof(GroundDecal::Vertex, texture)}},
                          indices);
}

void GroundDecals::AddOwn(const Landscape& map, const GpuCache& gpuCache, Triangles& triangles) {
  for (const GroundDecal& decal : map.Decals()) {
    looks.push_back({vec4(AsVec(decal.color), decal.amount),
                     vec4(gpuCache.LayerOf(decal.surface), 1 / decal.tile, decal.bump, 1 / decal.softEnd),
                     float(decal.tints)});
    for (const GroundDecal::Ribbon& strip : decal.ribbons) {
      // The strip's corners come in pairs, one from each edge. Six of them give i = 0 and 2, so
      // the triangles 0 1 2, 2 1 3, 2 3 4 and 4 3 5; fewer than four give none.
      Triangles some{strip, {}};
      for (GLuint i = 0; i + 3 < strip.size(); i += 2)
        for (const GLuint corner : {0, 1, 2, 2, 1, 3}) some.numbers.push_back(i + corner);
      AddRibbon(some, triangles);
    }
  }
}

void GroundDecals::AddOfScene(const GpuCache& gpuCache, Triangles& triangles) {
  constexpr float SoftEnd = .15f;  // of a mesh's length
  for (const TerrainDecal* decal : Scenes::AllOf<TerrainDecal>()) {
    // Skipped before a look is pushed, so looks and ribbons stay in step.
    if (!decal->Renderer || !decal->Renderer->mesh) continue;
    const DecalPaint& paint = decal->material;
    looks.push_back({vec4(vec3(AsVec(paint.color)), paint.amount),
                     vec4(gpuCache.LayerOf(paint.surface), 1, paint.bump, 1 / SoftEnd), float(paint.tints)});
    const Mesh& mesh = *decal->Renderer->mesh;
    const mat4 pose = MatrixOf(decal->Object());
    Triangles some{{}, mesh.triangles};
    // Corners go to world space here, as all ribbons share one buffer and are drawn without a pose
    // of their own.
    for (const Mesh::Corner& corner : mesh.corners)
      some.corners.push_back({Own(vec3(pose * vec4(AsVec(corner.position), 1))),
                              {corner.texture.x, corner.texture.y, 1 - corner.texture.x}});
    AddRibbon(some, triangles);
  }
}

void GroundDecals::AddRibbon(const Triangles& some, Triangles& triangles) {
  // The look must already be pushed, and firstIndex is read before this ribbon's indices are
  // added. Without corners the bounds stay inverted, so Within never picks the ribbon.
  Ribbon ribbon{looks.size() - 1, triangles.numbers.size(), some.numbers.size(), vec2(INFINITY),
                vec2(-INFINITY)};
  for (const GroundDecal::Vertex& corner : some.corners) {
    // The map's middle is the origin: on a side of 200, x = 50 becomes .75.
    const vec2 place = vec2(corner.position.x, corner.position.z) / mapSize + .5f;
    ribbon.low = min(ribbon.low, place);
    ribbon.high = max(ribbon.high, place);
  }
  // Must run before the corners are appended: with 4 there already, 0 1 2 becomes 4 5 6.
  for (const GLuint number : some.numbers)
    triangles.numbers.push_back(GLuint(triangles.corners.size()) + number);
  triangles.corners.insert(triangles.corners.end(), some.corners.begin(), some.corners.end());
  ribbons.push_back(ribbon);
}

// Compares bounding boxes, touching ones included, so a ribbon may be listed though its triangles
// miss the square. The order of the input is kept, and with it which decal is painted over which.
std::vector<int> GroundDecals::Within(vec2 corner, float size, std::span<const int> some) const {
  std::vector<int> within;
  std::ranges::copy_if(some, std::back_inserter(within), [&](int number) {
    const Ribbon& ribbon = ribbons[number];
    return glm::all(lessThanEqual(ribbon.low, corner + size)) &&
           glm::all(greaterThanEqual(ribbon.high, corner));
  });
  return within;
}

void GroundDecals::RenderDecals(vec2 corner, float size, int pixels, std::span<const int> some) const {
  if (some.empty()) return;
  // The tile's alpha holds other things.
  glEnable(GL_BLEND);
  glBlendFuncSeparate(GL_ONE, GL_ONE_MINUS_SRC_ALPHA, GL_ZERO, GL_ONE);
  glUseProgram(Painting());
  glBindVertexArray(array);
  glUniform4f(DecalPosScaleAt, corner.x, corner.y, size, float(pixels));
  glUniform1f(DecalMapSizeAt, mapSize);
  for (const int number : some) {
    const Ribbon& ribbon = ribbons[number];
    glUniform4fv(DecalPaintAt, 1, &looks[ribbon.look].paint.x);
    glUniform4fv(DecalSurfaceAt, 1, &looks[ribbon.look].surface.x);
    glUniform1f(DecalTintsAt, looks[ribbon.look].tints);
    DrawTriangles(ribbon.firstIndex, ribbon.indexCount);
  }
  // BeginDrawing turns blending off once for many tiles, and the next tile must overwrite its
  // target.
  glDisable(GL_BLEND);
}
