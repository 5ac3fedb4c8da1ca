// Lean shapes as they are built, before and after they lose their hidden faces.
#include <doctest/doctest.h>

#include <algorithm>
#include <bitset>
#include <ranges>
#include <unordered_map>

#include "base/files.h"
#include "picture/shapes/builder.h"
#include "support/test_game.h"

namespace {
// Reads all shape and surface recipes of the real content into one book. Surfaces are needed too,
// as shapes name their materials.
RecipeBook StockRecipes() {
  std::vector<BakeSource> sources;
  for (const std::string folder : {"shapes", "surfaces"})
    for (const std::string& file : FilesBelow(SourcePath("content/" + folder)))
      if (file.ends_with(".recipe")) sources.push_back({file, folder, *ReadFile(file)});
  return RecipeBook(sources);
}

// Gives corners in the same cell of a fine grid the same number, so that tiny rounding differences
// vanish. A step is 1 / 20000 metre: .1 becomes 2000, plus 500000. That offset keeps coordinates
// down to -25 metres from going negative, and below +25 metres the three parts can't run into each
// other.
uint64_t KeyOf(const vec3& corner, float gridShift) {
  constexpr float StepsInMetre = 20000;
  uint64_t key = 0;
  for (const float along : {corner.x, corner.y, corner.z})
    key = key * 1000003 + uint64_t(std::floor(along * StepsInMetre + gridShift) + 500000);
  return key;
}

// In a closed solid whose faces agree on its outside, every edge is walked as often forth as back.
bool EdgesCancel(std::span<const ShapeTriangle> solid, float gridShift) {
  constexpr uint64_t Mixer = 0x9e3779b97f4a7c15;
  std::unordered_map<uint64_t, int> walked;
  for (const ShapeTriangle& triangle : solid)
    for (int k = 0; k < 3; k++) {
      const uint64_t from = KeyOf(triangle.corner[k], gridShift),
                     to = KeyOf(triangle.corner[(k + 1) % 3], gridShift);
      // Both directions of an edge share one entry, because the smaller number always comes first,
      // and the direction only decides between +1 and -1. An edge whose ends fall into one cell
      // has no length left and is skipped.
      if (from != to) walked[std::min(from, to) * Mixer + std::max(from, to)] += from < to ? 1 : -1;
    }
  return std::ranges::all_of(walked, [](const auto& edge) { return edge.second == 0; });
}

// Rounding may put the two sides of a seam on either side of a line of one grid.
bool IsClosed(std::span<const ShapeTriangle> solid) {
  // The two grids lie .44 of a step apart, so a coordinate on a line of one is well inside a cell
  // of the other. One grid has to close the whole solid by itself.
  return EdgesCancel(solid, .37f) || EdgesCancel(solid, .81f);
}

// Needs at least one triangle. Measuring from a corner of the solid instead of the origin keeps
// the numbers small, so a thin solid far out doesn't drown in rounding. The result is positive
// when the faces look outwards.
float VolumeOf(std::span<const ShapeTriangle> solid) {
  const vec3 origin = solid[0].corner[0];
  float volume = 0;
  for (const auto& [a, b, c] : solid | std::views::transform(&ShapeTriangle::corner))
    volume += dot(a - origin, cross(b - origin, c - origin)) / 6;
  return volume;
}

constexpr int Side = 48;
using Silhouette = std::bitset<Side * Side>;

// What the faces cover that look towards the eye; `view` brings the shape into the picture.
Silhouette SilhouetteOf(const ShapeTriangles& triangles, const mat4& view) {
  Silhouette covered;
  for (const ShapeTriangle& triangle : triangles) {
    const vec2 a(view * vec4(triangle.corner[0], 1)), b(view * vec4(triangle.corner[1], 1)),
        c(view * vec4(triangle.corner[2], 1));
    // Rounding up at the low end and cutting off at the high end leaves just the whole pixels
    // within the triangle's bounds.
    const ivec2 low(ceil(min(a, min(b, c)))), high(max(a, max(b, c)));
    for (int y = std::max(0, low.y); y <= std::min(Side - 1, high.y); y++)
      for (int x = std::max(0, low.x); x <= std::min(Side - 1, high.x); x++) {
        // A point on the line counts as inside, so two triangles that share a side leave no seam
        // of empty pixels. A triangle facing away runs the other way round and fails for the
        // points within it.
        const auto isLeftOf = [&](vec2 from, vec2 to) {
          return (to.x - from.x) * (float(y) - from.y) >= (to.y - from.y) * (float(x) - from.x);
        };
        if (isLeftOf(a, b) && isLeftOf(b, c) && isLeftOf(c, a)) covered.set(y * Side + x);
      }
  }
  return covered;
}

// Fits the shape into the picture: its diagonal becomes Side pixels, so 12 metres give 4 pixels to
// the metre, and its middle lands at pixel 24, 24.
mat4 ViewOf(const ShapeTriangles& triangles, vec3 angles) {
  vec3 low(1e9f), high(-1e9f);
  for (const ShapeTriangle& triangle : triangles)
    for (const vec3& corner : triangle.corner) low = min(low, corner), high = max(high, corner);
  const mat4 picture = glm::scale(glm::translate(mat4(1), vec3(Side / 2)), vec3(Side / distance(low, high)));
  // The step added last acts first: the shape is moved to the origin before it is turned, or it
  // would swing out of the picture.
  return glm::translate(Turned(picture, angles), -(low + high) / 2.f);
}
}  // namespace

TEST_CASE("Every solid of a lean shape is closed and faces outwards before its hidden faces are dropped") {
  const RecipeBook book = StockRecipes();
  size_t solids = 0;
  for (const RecipeLine& recipe : book.All("def")) {
    if (!recipe.Is("lean")) continue;
    std::vector<std::pair<Detail, float>> builds;
    for (const Detail level : {NearDetail, MiddleDetail, FarDetail}) {
      builds.push_back({level, Grains[level]});
      // A level with a budget is tested at twice its grain as well, so its coarser build has to be
      // closed too.
      if (recipe.Triple("budget")[level] > 0) builds.push_back({level, Grains[level] * 2});
    }
    for (const auto& [level, grain] : builds) {
      const BuiltShape shape = BuildShape(book, recipe, level, grain);
      for (const SolidRange& range : shape.solids) {
        const auto solid = std::span(shape.triangles).subspan(range.from, range.to - range.from);
        // The check for an empty range has to come first, as solid[0] and VolumeOf read the first
        // triangle.
        if (solid.empty() || solid[0].cell) continue;
        solids++;
        const vec3 at = solid[0].corner[0];
        // The volume means something only for a closed solid; a negative one shows faces that are
        // turned inwards.
        if (!IsClosed(solid) || VolumeOf(solid) <= 0)
          FAIL_CHECK(recipe.Name(), " at level ", level, ": the solid of ",
                     shape.materials[solid[0].material], " at ", at.x, ",", at.y, ",", at.z,
                     " has the volume ", VolumeOf(solid));
      }
    }
  }
  // Keeps the test from passing when no recipes, or hardly any solids, were found.
  CHECK(solids > 1000);
}

// Shadows, outlines and the depth of a fading robot are all drawn from these faces.
TEST_CASE("Dropping hidden faces opens no gap in the silhouette of a part or of a piece that flies off") {
  constexpr float MostLost = .02f;
  const RecipeBook book = StockRecipes();
  for (const RecipeLine& recipe : book.All("def")) {
    if (!recipe.Is("lean")) continue;
    const BuiltShape closed = BuildShape(book, recipe, NearDetail, Grains[NearDetail]);
    // TrimShape changes the shape it is given, so the untouched one is kept for comparison.
    BuiltShape lean = closed;
    TrimShape(book, recipe, Grains[NearDetail], lean);
    size_t covered = 0, lost = 0;
    for (const vec3 angles : {vec3(52, 31, 0), vec3(-24, 143, 0), vec3(9, 256, 0)}) {
      // The view is fitted to the closed shape and used for both, since a trimmed shape with
      // smaller bounds would be scaled differently.
      const mat4 view = ViewOf(closed.triangles, angles);
      const Silhouette whole = SilhouetteOf(closed.triangles, view);
      covered += whole.count();
      // Counts pixels covered before but not after. The total over three views is what the limit
      // applies to, so one bad view may be balanced by the others.
      lost += (whole & ~SilhouetteOf(lean.triangles, view)).count();
    }
    INFO(recipe.Name());
    CHECK(lost <= covered * MostLost);
  }
}
