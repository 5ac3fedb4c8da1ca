// What the baker of maps and the game agree on.
#pragma once
#include <array>
#include <cmath>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "base/enumeration.h"
#include "picture/placement.h"

// What covers a place. A map says which kind of ground each is: sand here, snow there.
enum class GroundCover : std::uint8_t { Open, Cliff, Road, Pad, Flooded, Count };
inline const EnumerationNames& NamesOf(GroundCover) {
  static const EnumerationNames names("Open, Cliff, Road, Pad, Flooded");
  return names;
}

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

// How many covers the splat pictures can tell apart: the fewer, the farther apart are their numbers.
enum class TerrainMaxTextures { Four = 4, Six = 6, Eight = 8, Ten = 10, Twelve = 12, Sixteen = 16 };

// Which covers lie where, from above: the four strongest at each place. Four bytes a texel.
template <class Bytes>
struct SplatsIn {
  int size = 0;
  TerrainMaxTextures maxTextures = TerrainMaxTextures::Sixteen;
  Bytes tavikSplat;     // which covers
  Bytes tavikPCTSplat;  // how much of each

  float IndexStep() const { return 256 / float(maxTextures); }  // between the numbers of two covers
  size_t CoverOf(std::uint8_t index) const { return size_t(std::nearbyint(float(index) / IndexStep())); }
};
using SplatPictures = SplatsIn<std::vector<std::uint8_t>>;
using SplatView = SplatsIn<std::span<const std::uint8_t>>;  // where they lie in the pack

// What is painted onto the ground, such as ruts and markings.
struct GroundDecal {
  struct Vertex {
    Vector3 position;
    Vector3 texture;  // metres along, share of the width, and metres to its end
  };
  using Ribbon = std::vector<Vertex>;  // left and right by turns

  std::string surface;
  Vector3 color;
  float amount, bump, tile;  // metres of its surface's length
  bool tints;                // the colour is one for what lies below: half a grey changes nothing
  float softEnd;             // metres over which both ends fade
  std::vector<Ribbon> ribbons;
};

void ExchangeDecals(auto& exchange, auto& decals) {
  exchange.List(decals, [&](auto& decal) {
    exchange(decal.surface, decal.color, decal.amount, decal.bump, decal.tile, decal.tints, decal.softEnd);
    exchange.List(decal.ribbons, [&](auto& ribbon) { exchange(ribbon); });
  });
}

void ExchangeThings(auto& exchange, auto& things) {
  exchange.List(things, [&](auto& thing) { exchange(thing.shape, thing.paint, thing.place, thing.solid); });
}
