// What the baker of shapes and the game agree on.
#pragma once
#include <cstdint>

#include "base/space.h"

enum Detail { NearDetail, MiddleDetail, FarDetail, DetailCount };

struct MeshVertex {
  Vector3 place, normal;
  Vector2 uv;
  std::int8_t tangent[4];  // and the side to which v runs
  std::uint8_t material;   // among those of its model
  std::uint8_t light;      // baked shade
  std::uint8_t edge;       // 255 on a bevel, and on a dark mark
  std::uint8_t cell;       // for marks: their cell in the surface `digits`, counted from 1
};
