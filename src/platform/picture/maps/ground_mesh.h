// The ground as triangles: few where it is even, many where it is not. Quicker made than read from a file.
#pragma once
#include "picture/landscape.h"

constexpr int GroundLevels = 4;
constexpr float GroundErrors[GroundLevels] = {.05f, .2f, .6f, 2.f};  // metres by which a level may be off

struct GroundChunk {
  struct Range {
    std::uint32_t first, count;  // of the indices
  } levels[GroundLevels];
  Vector2 from, to;
  float lowest, highest;
};

struct GroundMesh {
  std::vector<Vector3> vertices;
  std::vector<std::uint32_t> indices;
  std::vector<GroundChunk> chunks;
};

GroundMesh MakeGroundMesh(const Landscape& map);
