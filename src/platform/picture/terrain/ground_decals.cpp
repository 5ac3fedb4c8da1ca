#include "picture/terrain/ground_decals.h"

#include "objects/scene.h"
#include "picture/gl/program.h"
#include "picture/recipes/own_types.h"
#include "picture/render/gpu_cache.h"
#include "picture/render/matrices.h"
#include "picture/render/view.h"
#include "picture/terrain/terrain_decal.h"

namespace {
enum DecalLocation { DecalPosScaleAt = 0, DecalMapSizeAt = 1, DecalPaintAt = 2, DecalSurfaceAt = 3 };

const Program& Painting() {
  static const Program& program = Program::Named("ground_decal", "ground_decal");
  return program;
}
}  // namespace

GroundDecals::GroundDecals(const Landscape& map, const GpuCache& gpuCache) : mapSize(map.grid.size) {
  Triangles all;
  AddOwn(map, gpuCache, all);
  AddOfScene(gpuCache, all);
  if (ribbons.empty()) return;
  vertices = MakeBufferOf(all.corners);
  indices = MakeBufferOf(all.numbers);
  array = MakeVertexArray(vertices, sizeof(GroundDecal::Vertex),
                          {{3, GL_FLOAT, offsetof(GroundDecal::Vertex, position)},
                           {3, GL_FLOAT, offsetof(GroundDecal::Vertex, texture)}},
                          indices);
}

void GroundDecals::AddOwn(const Landscape& map, const GpuCache& gpuCache, Triangles& all) {
  for (const GroundDecal& decal : map.Decals()) {
    looks.push_back({vec4(AsVec(decal.color), decal.amount),
                     vec4(gpuCache.LayerOf(decal.surface), 1 / decal.tile, decal.bump, 1 / decal.softEnd)});
    for (const GroundDecal::Ribbon& strip : decal.ribbons) {
      Triangles some{strip, {}};
      for (GLuint i = 0; i + 3 < strip.size(); i += 2)
        for (const GLuint corner : {0, 1, 2, 2, 1, 3}) some.numbers.push_back(i + corner);
      AddRibbon(some, all);
    }
  }
}

void GroundDecals::AddOfScene(const GpuCache& gpuCache, Triangles& all) {
  constexpr float SoftEnd = .15f;  // of a mesh's length
  for (const TerrainDecal* decal : Scenes::AllOf<TerrainDecal>()) {
    if (!decal->Renderer || !decal->Renderer->mesh) continue;
    const DecalPaint& paint = decal->material;
    looks.push_back({vec4(vec3(AsVec(paint.color)), paint.amount),
                     vec4(gpuCache.LayerOf(paint.surface), 1, paint.bump, 1 / SoftEnd)});
    const Mesh& mesh = *decal->Renderer->mesh;
    const mat4 pose = MatrixOf(decal->Object());
    Triangles some{{}, mesh.triangles};
    for (const Mesh::Corner& corner : mesh.corners)
      some.corners.push_back({Own(vec3(pose * vec4(AsVec(corner.position), 1))),
                              {corner.texture.x, corner.texture.y, 1 - corner.texture.x}});
    AddRibbon(some, all);
  }
}

void GroundDecals::AddRibbon(const Triangles& some, Triangles& all) {
  Ribbon ribbon{looks.size() - 1, all.numbers.size(), some.numbers.size(), vec2(INFINITY), vec2(-INFINITY)};
  for (const GroundDecal::Vertex& corner : some.corners) {
    const vec2 place = vec2(corner.position.x, corner.position.z) / mapSize + .5f;
    ribbon.low = min(ribbon.low, place);
    ribbon.high = max(ribbon.high, place);
  }
  for (const GLuint number : some.numbers) all.numbers.push_back(GLuint(all.corners.size()) + number);
  all.corners.insert(all.corners.end(), some.corners.begin(), some.corners.end());
  ribbons.push_back(ribbon);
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
