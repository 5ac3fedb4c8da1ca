#include "picture/maps/far_land.h"

#include "base/parallel.h"
#include "picture/maps/ground_picture.h"
#include "picture/recipes/own_types.h"

// A crest that only one corner happens to meet would stand as a spike. The middle one of the neighbours'
// heights cuts it down to a mesa, and keeps the cliffs.
static void CutSpikes(std::span<FarLand::Vertex> ring, int reach) {
  const int around = int(ring.size()) - 1;
  std::vector<float> heights, near;
  for (const FarLand::Vertex& vertex : ring) heights.push_back(vertex.place.y);
  for (int i = 0; i <= around; i++) {
    near.clear();
    for (int step = -reach; step <= reach; step++) near.push_back(heights[Wrapped(i + step, around)]);
    std::ranges::nth_element(near, near.begin() + reach);
    ring[i].place.y = near[reach];
  }
}

static vec2 OnEdge(const Terrain& terrain, float angle) {
  const vec2 direction(std::cos(angle), std::sin(angle));
  return direction * (terrain.size / 2 - 1) / std::max(std::fabs(direction.x), std::fabs(direction.y));
}

// The far land is coarser than the map's edge. Wherever it began above that, the sky would show between them.
static float BelowEdge(const Terrain& terrain, float angle, float toNext) {
  constexpr int Steps = 16;
  constexpr float Overlap = 2;  // the map's own mesh strays that far when it is coarsest
  float lowest = INFINITY;
  for (int step = -Steps; step <= Steps; step++)
    lowest = std::min(lowest, terrain.HeightAt(OnEdge(terrain, angle + toNext * step / Steps)));
  return lowest - Overlap;
}

FarLand MakeFarLand(const Terrain& terrain, bool fine) {
  constexpr float CoarseSlope = .16f;
  const int around = fine ? 512 : 160, rings = fine ? 64 : 20;
  FarLand land;
  land.vertices.resize(size_t(rings + 1) * (around + 1));
  InParallel(rings + 1, [&](int ring) {
    for (int i = 0; i <= around; i++) {
      const float angle = i * FullTurn / around;
      const vec2 edge = OnEdge(terrain, angle);
      const float away = mix(length(edge), 2600.f + terrain.size / 2, std::pow(ring / float(rings), 2.1f));
      const vec2 place = normalize(edge) * away;
      auto height = [&](float x, float z) { return terrain.FarHeight(place + vec2(x, z)); };
      const float here = ring ? height(0, 0) : BelowEdge(terrain, angle, FullTurn / around),
                  reach = std::max(2.f, away * .02f);
      const vec3 normal = normalize(
          vec3(height(-reach, 0) - height(reach, 0), 2 * reach, height(0, -reach) - height(0, reach)));
      const float mean = (height(30, 0) + height(-30, 0) + height(0, 30) + height(0, -30)) / 4;
      // A coarse corner stands for a whole mountainside. Its ledges would blur the rock around them to sand.
      const float slope = 1 - normal.y + (fine ? 0 : CoarseSlope * smoothstep(20.f, 50.f, here));
      const vec4 color = FarGroundColor(terrain, place, here, mean, slope);
      land.vertices[size_t(ring) * (around + 1) + i] = {
          {place.x, here, place.y}, Own(normal), {color.r, color.g, color.b, color.a}};
    }
    if (ring > 0) CutSpikes(std::span(land.vertices).subspan(ring * (around + 1), around + 1), fine ? 3 : 1);
  });
  for (int sector = 0; sector < FarLand::Sectors; sector++)
    for (int ring = 0; ring < rings; ring++)
      for (int i = sector * around / FarLand::Sectors; i < (sector + 1) * around / FarLand::Sectors; i++) {
        const uint32_t a = uint32_t(ring * (around + 1) + i), b = a + uint32_t(around) + 1;
        land.indices.insert(land.indices.end(), {a, a + 1, b + 1, a, b + 1, b});
      }
  return land;
}
