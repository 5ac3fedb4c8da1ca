// The ground as triangles: few where it is even, many where it is not. Quicker made than read from a file.
#pragma once
#include <functional>

#include "picture/landscape.h"

constexpr int GroundLevels = 5;
// Metres by which a level may be off at a corner that it leaves out. Between those, errors can add up.
constexpr float GroundErrors[GroundLevels] = {.05f, .2f, .6f, 2.f, 4.f};
constexpr float ErrorsAddUpTo = 2.5f;  // times as much

// Neighbours of the same level meet exactly. Between others a skirt that hangs down must hide the gap.
struct GroundChunk {
  struct Range {
    std::uint32_t first, count;  // of the indices
    std::uint32_t withSkirt;     // instead of that count
  } levels[GroundLevels];
  std::uint32_t firstVertex;  // from which its indices count
  Vector2 from, to;
  float lowest, highest;
};

struct GroundMesh {
  std::vector<GroundChunk> chunks;  // in rows along x, from -z to +z
  int chunksAcross = 0;
  size_t vertexCount = 0, indexCount = 0;
  // They take up to 40 MB, so they are made right where they are to stay.
  std::function<void(Vector3* vertices, std::uint16_t* indices)> write;
};

GroundMesh MakeGroundMesh(const Landscape& map);
