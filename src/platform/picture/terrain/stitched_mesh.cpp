#include "picture/terrain/stitched_mesh.h"

#include "picture/terrain/terrain_creator.h"

static constexpr int Cells = TerrainCreator::MaxChunkSize, Corners = Cells + 1;

std::vector<vec2> StitchedCorners() {
  std::vector<vec2> corners;
  for (int x = 0; x < Corners; x++)
    for (int z = 0; z < Corners; z++) corners.push_back(vec2(x, z) / float(Cells));
  return corners;
}

std::vector<std::uint16_t> createBigStaticMeshVariant(unsigned sides) {
  // A corner that the coarser neighbour lacks moves onto the one before it.
  const auto corner = [&](int x, int z) {
    if ((sides & TerrainCreator::Left && x == 0) || (sides & TerrainCreator::Right && x == Cells)) z &= ~1;
    if ((sides & TerrainCreator::Down && z == 0) || (sides & TerrainCreator::Up && z == Cells)) x &= ~1;
    return std::uint16_t(x * Corners + z);
  };
  std::vector<std::uint16_t> triangles;
  const auto add = [&](std::uint16_t a, std::uint16_t b, std::uint16_t c) {
    if (a != b && b != c && c != a) triangles.insert(triangles.end(), {a, b, c});
  };
  for (int x = 0; x < Cells; x++)
    for (int z = 0; z < Cells; z++) {
      const std::uint16_t a = corner(x, z), b = corner(x, z + 1), c = corner(x + 1, z + 1),
                          d = corner(x + 1, z);
      // What spans two cells has its tip between them, or the ground would lean to one side there.
      if ((sides & TerrainCreator::Left && x == 0 && z % 2) ||
          (sides & TerrainCreator::Down && z == 0 && x % 2)) {
        add(a, b, d);
        add(b, c, d);
      } else {
        add(a, b, c);
        add(a, c, d);
      }
    }
  return triangles;
}
