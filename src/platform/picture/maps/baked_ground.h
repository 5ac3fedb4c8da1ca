// What the baker of maps and the game agree on.
#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "picture/placement.h"

// What covers a place. A map says which kind of ground each is: sand here, snow there.
enum class GroundCover : std::uint8_t { Open, Cliff, Road, Pad, Flooded, Count };

// A square around the origin, in rows along x, from -z to +z. Lies in the pack.
struct HeightGrid {
  int count = 0;  // of heights along a side
  float size = 0;
  std::span<const float> heights;
  std::span<const GroundCover> covers;
};

struct MapThing {
  std::string shape, paint;
  Placement place;
  bool solid;  // an obstacle
};

// The land beyond the map, as sectors of rings that grow outwards.
struct FarLand {
  struct Vertex {
    Vector3 place, normal;
    Color color;  // a: share of rock
  };
  static constexpr int Sectors = 16;
  std::vector<Vertex> vertices;
  std::vector<std::uint32_t> indices;  // equally many for each sector
};

// The ground from above, so that its mesh may be coarse. Four bytes a pixel.
struct GroundPicture {
  int size = 0;
  std::vector<std::uint8_t> shape;  // normal x and z, light, share of rock
  std::vector<std::uint8_t> color;  // square root of linear light, share of concrete
  std::vector<std::uint8_t> extra;  // glow, gloss; in the pack only these two
};

void ExchangeThings(auto& exchange, auto& things) {
  exchange.List(things, [&](auto& thing) { exchange(thing.shape, thing.paint, thing.place, thing.solid); });
}
