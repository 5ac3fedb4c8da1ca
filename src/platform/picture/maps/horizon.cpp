/*
 * Answers whether the ground hides an upright cylinder from the eye, by comparing slopes seen from
 * that eye. The ground is first reduced to the lowest height of each coarse cell, so a hill counts
 * for no more than it surely is. LookFrom sets the eye and drops the cached slopes. Hides then
 * asks for the sectors that the cylinder spans, and each is worked out at its first use and kept
 * until the next LookFrom. Without an eye nothing is hidden.
 */
#include "picture/maps/horizon.h"

#include "base/parallel.h"
#include "picture/recipes/own_types.h"

namespace {
constexpr float LeastRingWidth = 2.5f, Growth = .04f;  // from one ring to the next
constexpr float LeastSag = .15f;                       // metres: even the finest ground is not exact
constexpr float HidesNothing = -1e9f;
}  // namespace

GroundFloors::GroundFloors(const Landscape& map) : size(map.grid.size) {
  constexpr float CellWidth = 2.4f;
  across = int(size / CellWidth);
  heights.resize(size_t(across) * across);
  const int count = map.grid.count;
  // First rounds down and last rounds up, so a cell takes in each sample that touches it. With 11
  // samples and 4 cells, cell 1 spans samples 2.5 to 5 and reads 2 to 5.
  const auto first = [&](int cell) { return cell * (count - 1) / across; };
  const auto last = [&](int cell) { return ((cell + 1) * (count - 1) + across - 1) / across; };
  InParallel(across, [&](int y) {
    for (int x = 0; x < across; x++) {
      float lowest = map.grid.heights[size_t(first(y)) * count + first(x)];
      for (int row = first(y); row <= last(y); row++)
        for (int column = first(x); column <= last(x); column++)
          lowest = std::min(lowest, map.grid.heights[size_t(row) * count + column]);
      heights[size_t(y) * across + x] = lowest;
    }
  });
}

Horizon::Horizon(const Landscape& map) : map(map), floors(map), sectors(Sectors) {
  // Rings lie 2.5 m apart up to 62.5 m, where 4% becomes the larger step. The 80th ends near 540
  // m.
  for (float reached = 0; float& radius : radii)
    radius = reached += std::max(LeastRingWidth, reached * Growth);
}

void Horizon::LookFrom(const Viewpoint& viewpoint, float newSag) {
  const Vector3 place = viewpoint.pose.position;
  // From below, one looks through the ground.
  const bool isAbove = map.Holds(place) && place.y > map.HeightAt(place) + viewpoint.nearest + LeastSag;
  eye = isAbove && viewpoint.flatSize <= 0 ? std::optional(AsVec(place)) : std::nullopt;
  sag = newSag;
  for (std::optional<Slopes>& slopes : sectors) slopes.reset();
}

std::optional<float> Horizon::FloorBetween(vec2 a, vec2 b) const {
  const float cellsInMetre = float(floors.across) / floors.size;
  const vec2 low = (min(a, b) + floors.size / 2) * cellsInMetre;
  const ivec2 last((max(a, b) + floors.size / 2) * cellsInMetre);
  // A box that leaves the grid has no floor, as nothing is known of the ground there.
  if (low.x < 0 || low.y < 0 || last.x >= floors.across || last.y >= floors.across) return {};
  float lowest = floors.heights[last.y * floors.across + last.x];
  for (int z = int(low.y); z <= last.y; z++)
    for (int x = int(low.x); x <= last.x; x++)
      lowest = std::min(lowest, floors.heights[z * floors.across + x]);
  return lowest;
}

const Horizon::Slopes& Horizon::SlopesIn(int sector) const {
  if (sectors[sector]) return *sectors[sector];
  const auto border = [](int number) {
    const float angle = float(number) * (FullTurn / Sectors);
    return vec2(std::cos(angle), std::sin(angle));
  };
  const vec2 from(eye->x, eye->z), left = border(sector), right = border(sector + 1);
  Slopes& slopes = sectors[sector].emplace();
  float steepest = HidesNothing;
  for (int ring = 0; ring < Rings; ring++) {
    const float radius = radii[ring];
    // Rings off the map add nothing but keep the steepest slope so far, since nearer hills still
    // hide what lies beyond.
    if (const std::optional<float> floor = FloorBetween(from + left * radius, from + right * radius)) {
      const float slope = (*floor - LeastSag - eye->y) / radius;
      // The way to the ground is at most radius * (1 + |slope|) long, so this takes off at least
      // the slope that sag can cost.
      steepest = std::max(steepest, slope - sag * (1 + std::abs(slope)));
    }
    slopes[ring] = steepest;
  }
  return *sectors[sector];
}

bool Horizon::Hides(vec3 top, float radius) const {
  if (!eye) return false;
  const vec3 way = top - *eye;
  const float away = length(vec2(way.x, way.z));
  if (!(away - radius > radii[0])) return false;
  // The last ring wholly in front of the cylinder's near side; the check above makes sure there is
  // one.
  const auto ring = std::ranges::upper_bound(radii, away - radius) - radii.begin() - 1;
  // The steepest the top can look: 10 m above the eye at 100 m with radius 5 gives 10 / 95, and 10
  // m below gives -10 / 105.
  const float slope = way.y / (way.y > 0 ? away - radius : away + radius);
  // The full turn keeps the angle positive, so that the cast to int rounds down; the remainder
  // below brings the sector back into range.
  const float angle = std::atan2(way.z, way.x) + FullTurn, spread = std::asin(radius / away);
  const auto sectorAt = [](float at) { return int(at * (Sectors / FullTurn)); };
  for (int sector = sectorAt(angle - spread); sector <= sectorAt(angle + spread); sector++)
    if (slope >= SlopesIn(sector % Sectors)[ring]) return false;
  return true;
}
