// What is painted onto the tiles of the ground: ruts, markings. It costs a frame nothing, however much it is.
#pragma once
#include "picture/gl/objects.h"
#include "picture/landscape.h"
#include "picture/recipes/maths.h"

class GpuCache;

class GroundDecals {
 public:
  // Those of the map, and those that the scenes hold now. A later call looks anew.
  void RefreshDecals(const Landscape& map, const GpuCache& gpuCache);
  const std::vector<int>& All() const { return all; }
  // Which of these lie on a square. Places and sizes are shares of the ground's side.
  std::vector<int> Within(vec2 corner, float size, std::span<const int> some) const;
  // Into the tile that is the target, over what is already in it; see GroundTiles.
  void RenderDecals(vec2 corner, float size, int pixels, std::span<const int> some) const;

 private:
  struct Ribbon {
    size_t look, firstIndex, indexCount;
    vec2 low, high;  // as shares of the ground's side
  };
  struct Look {
    vec4 paint;  // colour and how much of it
    vec4 surface;
    float tints;
  };

  struct Triangles {
    std::vector<GroundDecal::Vertex> corners;
    std::vector<std::uint32_t> numbers;
  };

  float mapSize = 1;
  std::vector<Look> looks;
  std::vector<Ribbon> ribbons;
  std::vector<int> all;  // numbers of ribbons
  GlBuffer vertices, indices;
  GlVertexArray array;

  void AddOwn(const Landscape& map, const GpuCache& gpuCache, Triangles& triangles);
  void AddOfScene(const GpuCache& gpuCache, Triangles& triangles);
  void AddRibbon(const Triangles& some, Triangles& triangles);  // of the last look
};
