// What the hills hide from an eye, so that it need not be drawn. When in doubt, a thing is not hidden.
#pragma once
#include <array>
#include <optional>

#include "picture/landscape.h"
#include "picture/recipes/maths.h"
#include "picture/viewpoint.h"

// The lowest height in each cell of a square around the origin, in rows along x.
struct GroundFloors {
  explicit GroundFloors(const Landscape& map);
  int across = 0;
  float size = 0;
  std::vector<float> heights;
};

class Horizon {
 public:
  explicit Horizon(const Landscape& map);

  // `sag`: how far the ground may be drawn below its true height, for each metre from the eye.
  void LookFrom(const Viewpoint& viewpoint, float sag);
  // An upright cylinder, given by the middle of its top.
  bool Hides(vec3 top, float radius) const;

 private:
  static constexpr int Sectors = 512, Rings = 80;
  using Slopes = std::array<float, Rings>;  // below which all is hidden that lies beyond each ring

  const Landscape& map;
  GroundFloors floors;
  std::array<float, Rings> radii;
  std::optional<vec3> eye;  // none where the ground hides nothing
  float sag = 0;
  mutable std::vector<std::optional<Slopes>> sectors;  // worked out when asked for: most are out of view

  const Slopes& SlopesIn(int sector) const;
  std::optional<float> FloorBetween(vec2 a, vec2 b) const;
};
