// The programs that draw ground, whatever mesh it is.
#pragma once
#include "picture/gl/program.h"
#include "picture/render/view.h"
#include "picture/terrain/ground_tiles.h"

enum GroundVariant : unsigned {
  RockVariant = FirstOwnVariant,
  ExtraVariant = RockVariant * 2,
  NearVariant = RockVariant * 4,
  SmallerCopiesVariant = RockVariant * 8,
  SquaresVariant = RockVariant * 16
};

// Most ground is plain sand, and what a part of it doesn't hold its shader needn't work out.
class GroundKinds {
 public:
  GroundKinds(const GroundPicture& picture, float mapSize);
  unsigned VariantIn(vec2 from, vec2 to) const;

 private:
  const float mapSize;
  const int size;
  std::vector<std::uint8_t> ofPixels;  // bits, by the picture's pixels
};

class GroundShading {
 public:
  GroundShading(const Landscape& map, const GpuCache& gpuCache, const GroundTiles& tiles,
                unsigned meshVariant = 0);

  // The whole variant for what holds these, lies so far off, and has these lamps.
  unsigned VariantAt(const View& view, unsigned variant, float away, const LampChoice& lamps) const;
  void Use(const View& view, unsigned wholeVariant, const LampChoice& lamps) const;
  void WarmUp(const View& view, unsigned variant) const;  // with the mesh bound

 private:
  const float mapSize;
  const vec2 layers;  // of sand and cliff
  const vec2 innerShare;
  const unsigned always;  // variants
};
