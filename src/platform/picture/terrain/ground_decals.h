// What is painted onto the tiles of the ground: ruts, markings. It costs a frame nothing, however much it is.
#pragma once
#include "picture/gl/objects.h"
#include "picture/landscape.h"
#include "picture/recipes/maths.h"

class GpuCache;

class GroundDecals {
 public:
  GroundDecals(const Landscape& map, const GpuCache& gpuCache);
  // Into the tile that is the target; see GroundTiles.
  void Draw(vec2 corner, float size, int pixels) const;

 private:
  struct Ribbon {
    size_t look, firstIndex, indexCount;
    vec2 low, high;  // as shares of the ground's side
  };
  struct Look {
    vec4 paint;  // colour and how much of it
    vec4 surface;
  };

  struct Triangles {
    std::vector<GroundDecal::Vertex> corners;
    std::vector<std::uint32_t> numbers;
  };

  const float mapSize;
  std::vector<Look> looks;
  std::vector<Ribbon> ribbons;
  GlBuffer vertices, indices;
  GlVertexArray array;

  void AddOwn(const Landscape& map, const GpuCache& gpuCache, Triangles& all);
  void AddOfScene(const GpuCache& gpuCache, Triangles& all);
  void AddRibbon(const Triangles& some, Triangles& all);  // of the last look
};
