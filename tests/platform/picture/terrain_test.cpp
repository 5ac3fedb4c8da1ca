// Which tiles the ground is drawn with, over a long drive.
#include <doctest/doctest.h>

#include <bit>

#include "base/random.h"
#include "objects/scene.h"
#include "picture/quality.h"
#include "picture/terrain/quad_tree_terrain.h"
#include "picture/terrain/stitched_mesh.h"
#include "picture/terrain/terrain_creator.h"
#include "picture/terrain/terrain_virtual_texture_manager.h"
#include "support/test_game.h"

namespace {
// Keeps the entries as the picture of them would.
struct DrivenTree {
  static constexpr int Entries = 512;
  static constexpr float Size = 720;

  // The root is shown before anything else, so there is no entry without a tile from the start.
  explicit DrivenTree(int slices) : tree(vec2(-Size / 2), Size, slices), owners(slices) {
    Show(tree.Root());
    tree.tileSizes = {Quality().vtSizeVsDistance256};
  }

  void Show(const QuadTreeTerrain::Quad& quad) {
    // Corners are fractions of the whole ground. Rounding instead of cutting off keeps a corner
    // that comes out as 127.9999 in entry 128.
    const ivec2 from = round(tree.posNormalizedCorner(quad) * float(Entries));
    const int side = int(round(tree.sizeNormalized(quad) * Entries));
    for (int y = from.y; y < from.y + side; y++)
      for (int x = from.x; x < from.x + side; x++) entries[y * Entries + x] = quad.textureArrayIndex;
  }

  // Plays one frame and tells whether a tile was drawn. Entries that fall back to another quad are
  // repainted before the new tile is taken, so the new one ends up on top.
  bool Step() {
    tree.UpdateTree();
    for (const auto* quad : tree.TakeQuadsToFillFromPrevious()) Show(*quad);
    const auto* quad = tree.TakeQuadToUpdate();
    if (!quad) return false;
    // A slice that is used again loses its old owner here. Entries that still name it for the old
    // place then count as stray, which is the mistake this test looks for.
    latest = owners[quad->textureArrayIndex] = quad;
    Show(*quad);
    return true;
  }

  // Every entry must name a tile that lies over it.
  int StrayEntries() const {
    int stray = 0;
    for (int y = 0; y < Entries; y += 3)
      for (int x = 0; x < Entries; x += 3) {
        const int slice = entries[y * Entries + x];
        // Slice 0 stands for the tile of the whole ground, which covers every place; SizeAt
        // answers with the full size for it.
        if (slice == 0) continue;
        const vec2 place = (vec2(x, y) + .5f) / float(Entries);
        const vec2 within =
            (place - tree.posNormalizedCorner(*owners[slice])) / tree.sizeNormalized(*owners[slice]);
        // Clamping changes only a point outside 0 to 1, so a difference means that the tile
        // doesn't lie over the entry.
        stray += within != clamp(within, vec2(0), vec2(1));
      }
    return stray;
  }

  float SizeAt(vec2 place) const {
    // Places run from -360 to 360, so 0 falls in entry 256; places off the ground take the nearest
    // entry.
    const ivec2 at = clamp(ivec2((place / Size + .5f) * float(Entries)), 0, Entries - 1);
    const int slice = entries[at.y * Entries + at.x];
    return slice ? owners[slice]->size : Size;
  }

  QuadTreeTerrain tree;
  std::vector<const QuadTreeTerrain::Quad*> owners;
  const QuadTreeTerrain::Quad* latest = nullptr;
  std::vector<int> entries = std::vector<int>(Entries * Entries);
};
}  // namespace

TEST_CASE(
    "Over a long drive with leaps every place shows a tile that covers it, and the near ones are fine") {
  DrivenTree drive(352);
  Random random;
  vec2 way(1, 0);
  int soft = 0, looks = 0;
  for (int frame = 0; frame < 20'000; frame++) {
    const bool leaps = frame % 2000 == 0;
    if (leaps) drive.tree.cameraPos = vec2(random.Real(-320, 320), random.Real(-320, 320));
    // Taking off the camera's place bends the way back to the middle: at x = 320 the random part
    // of -1 to 1 becomes -1.8 to .2.
    if (frame % 150 == 0)
      way = normalize(vec2(random.Real(-1, 1), random.Real(-1, 1)) - drive.tree.cameraPos / 400.f);
    drive.tree.cameraPos += way * (22 / 60.f);
    drive.tree.cameraForward = way;
    drive.Step();
    // Looks are taken 500 frames after a leap at the earliest, which gives the tree that many
    // steps of one tile to catch up.
    if (frame % 500 == 499) {
      CHECK(drive.StrayEntries() == 0);
      soft += drive.SizeAt(drive.tree.cameraPos + way * 5.f) > 12;
      looks++;
    }
  }
  // Of 40 looks at most 3 may find a tile larger than 12 metres just ahead of the camera.
  CHECK(soft * 10 < looks);
}

TEST_CASE("After a leap all tiles in view are there before any other") {
  DrivenTree drive(352);
  drive.tree.cameraPos = vec2(50, -80);
  drive.tree.cameraForward = vec2(1, 0);
  // A quad counts as seen if its right side reaches past x = 60; pos is its middle.
  const auto isSeen = [](const QuadTreeTerrain::Quad& quad) { return quad.pos.x + quad.size / 2 > 60; };
  drive.tree.isSeen = isSeen;
  std::vector<bool> seen;
  while (drive.Step()) seen.push_back(isSeen(*drive.latest));
  // Sorted from true to false, so no unseen tile comes before a seen one. The check after it makes
  // sure that both kinds were drawn.
  CHECK(std::ranges::is_sorted(seen, std::greater()));
  CHECK(seen.front() != seen.back());
}

TEST_CASE("The tiles come to an end with any sizes, from anywhere") {
  for (const Curve& sizes : {Curve({{0, 0}}), Curve({{0, -5}}), Curve({{0, 1e9f}}), Curve()})
    for (const vec2 place : {vec2(0), vec2(1e6f, 0), vec2(NAN)}) {
      DrivenTree drive(64);
      drive.tree.tileSizes = {sizes};
      drive.tree.cameraPos = place;
      int drawn = 0;
      while (drive.Step()) drawn++;
      // The loop above would not end if the tree kept swapping tiles. Even sizes that ask for the
      // finest tiles everywhere must stop short of the 64 slices.
      CHECK(drawn < 64);
      CHECK(drive.StrayEntries() == 0);
    }
}

namespace {
// Where a camera is on a drive of 22 m/s with turns, and now and then a respawn.
class Drive {
 public:
  explicit Drive(float reach) : reach(reach) {}
  // Moves on by the given time and returns the new place. The first call always picks a random
  // place, so Next(0) gives the start without driving.
  vec2 Next(float seconds) {
    if (frame % 3000 == 0) place = vec2(random.Real(-reach, reach), random.Real(-reach, reach));
    // At the border, where place / reach is 1, the random part becomes -2 to 0, so a new way never
    // leads further out.
    if (frame++ % 150 == 0) way = normalize(vec2(random.Real(-1, 1), random.Real(-1, 1)) - place / reach);
    return place += way * (22 * seconds);
  }

 private:
  const float reach;
  Random random;
  int frame = 0;
  vec2 place{0}, way{1, 0};
};
}  // namespace

TEST_CASE("Squares of ground lie beside neighbours that are a level coarser at most, on any drive") {
  constexpr float Size = 1200;
  for (const float quality : {250.f, 450.f, 1000.f}) {
    CAPTURE(quality);
    TerrainCreator terrain(vec2(-Size / 2), Size, 1025, 60, quality);
    Drive drive(Size * .45f);
    size_t most = 0;
    int gaps = 0;
    for (int frame = 0; frame < 6000; frame++) {
      terrain.Update(drive.Next(1 / 20.f));
      // Looks once per second of driving. Frame 3000, on which the drive respawns, is among them,
      // so the squares must fit right after a leap.
      if (frame % 20) continue;
      std::vector<int> depths(64 * 64);
      size_t leaves = 0;
      terrain.ForEachLeaf([&](const TerrainCreator::Node& leaf) {
        leaves++;
        // Offsets and sizes are fractions of the ground. A square of depth 6 is 1 / 64 wide and
        // fills a single cell.
        const ivec2 from = ivec2(leaf.offset * 64.f), to = ivec2((leaf.offset + leaf.size) * 64.f);
        for (int y = from.y; y < to.y; y++)
          for (int x = from.x; x < to.x; x++) depths[y * 64 + x] = leaf.depth;
      });
      for (int i = 0; i < 64 * 64; i++) {
        // The last column has no neighbour to its right, and i + 1 would be the start of the next
        // row; the last row is left out below for the same reason.
        if (i % 64 < 63) gaps += std::abs(depths[i] - depths[i + 1]) > 1;
        if (i < 63 * 64) gaps += std::abs(depths[i] - depths[i + 64]) > 1;
      }
      most = std::max(most, leaves);
    }
    CHECK(gaps == 0);
    CHECK(most < 1400);
  }
}

TEST_CASE("Tessellated ground has three levels more of squares near the eye") {
  const auto deepest = [](bool usingTessellation) {
    TerrainCreator terrain(vec2(-600), 1200, 1025, 60, 250, usingTessellation);
    terrain.UpdateUntilSettled(vec2(3));
    int depth = 0;
    terrain.ForEachLeaf([&](const TerrainCreator::Node& leaf) { depth = std::max(depth, leaf.depth); });
    return depth;
  };
  // Three levels more halve the side three times, so the smallest squares are 8 times narrower.
  CHECK(deepest(false) == 6);
  CHECK(deepest(true) == 9);
}

TEST_CASE(
    "Every stitched grid covers its square once, and leaves out the corners that a coarser neighbour lacks") {
  const std::vector<vec2> corners = StitchedCorners();
  for (unsigned sides = 0; sides < StitchedVariants; sides++) {
    CAPTURE(sides);
    const std::vector<std::uint16_t> triangles = createBigStaticMeshVariant(sides);
    // The full grid has 16 * 16 * 2 = 512 triangles, and each side with a coarser neighbour saves
    // 8: two such sides leave 496.
    CHECK(triangles.size() / 3 == 512 - 8 * size_t(std::popcount(sides)));
    float area = 0, least = 1;
    bool usesOddCorner = false;
    for (size_t i = 0; i < triangles.size(); i += 3) {
      const vec2 a = corners[triangles[i]], b = corners[triangles[i + 1]] - a,
                 c = corners[triangles[i + 2]] - a;
      // Half the cross product, signed so that the winding wanted here is positive. A triangle
      // turned over or without area would pull `least` down to 0 or below.
      const float own = (b.y * c.x - b.x * c.y) / 2;
      area += own;
      least = std::min(least, own);
      // Looks at the left side only. Corners there lie 1 / 16 apart, and a coarser neighbour has
      // just the even ones, so y = 3 / 16 must not be used while y = 4 / 16 may.
      for (int k = 0; k < 3; k++)
        usesOddCorner |= sides & TerrainCreator::Left && corners[triangles[i + k]].x == 0 &&
                         int(corners[triangles[i + k]].y * 16) % 2;
    }
    CHECK(area == doctest::Approx(1));
    CHECK(least > 0);
    CHECK_FALSE(usesOddCorner);
  }
}

TEST_CASE(
    "A cache of ground shows a square's own picture or that of a larger one, and never runs out of slots") {
  constexpr int Entries = 1024, Slots = 320;
  constexpr float Size = 1200;
  struct Tile {
    vec2 offset{0};
    float size = 0;
  };
  // Two records are compared: what was last drawn into a slot, and which slot each entry points
  // to. An entry of -1 has never been pointed anywhere.
  std::vector<Tile> tiles(Slots);
  std::vector<int> entries(Entries * Entries, -1);
  using Cache = TerrainVirtualTextureManager;
  // The first callback stands for drawing a tile into its slot, the second for pointing a region
  // at a slot, which may hold a larger tile than the region.
  Cache cache(vec2(-Size / 2), Size, 60, {Slots, 9, .9f},
              {[&](const Cache::Node& node) {
                 tiles[node.data.TileIndex] = {node.offset, node.size};
               },
               [&](const Cache::Node& region, int slot) {
                 const ivec2 from = ivec2(region.offset * float(Entries));
                 const int side = int(region.size * Entries);
                 for (int y = from.y; y < from.y + side; y++)
                   std::fill_n(&entries[y * Entries + from.x], side, slot);
               }});
  Drive drive(Size * .45f);
  // All entries must be set before the loop, since sizeHere uses one as an index. This call also
  // takes the drive's frame 0, so respawns fall on frames 2999, 5999 and so on, one frame before
  // the cache is told what is seen.
  cache.UpdateUntilSettled(drive.Next(0));
  int stray = 0, coarse = 0, looks = 0, most = 0;
  for (int frame = 0; frame < 12'000; frame++) {
    const vec2 camera = drive.Next(1 / 60.f);
    const ivec2 here = clamp(ivec2((camera / Size + .5f) * float(Entries)), 0, Entries - 1);
    const auto sizeHere = [&] { return tiles[entries[here.y * Entries + here.x]].size * Size; };
    const bool comesBack = frame % 1000 == 0;  // as out of the garage: all in view must be fine at once
    if (comesBack)
      cache.UpdateSeen(camera, [&](const Cache::Node& node) {
        // Turns the fraction into metres around the middle. Only the nodes under the camera count
        // as seen, which are the ones that sizeHere measures.
        const vec2 low = (node.offset - .5f) * Size;
        return camera == clamp(camera, low, low + node.size * Size);
      });
    else
      cache.Update(camera);
    // Taken on each frame, as a brief peak between two looks would also use up the slots.
    most = std::max(most, cache.UsedTiles());
    if (comesBack) CHECK(sizeHere() <= 12);
    if (frame % 100) continue;
    // Every seventh entry is enough: 1024 is no multiple of 7, so the tested columns shift from
    // row to row.
    for (int i = 0; i < Entries * Entries; i += 7) {
      if (entries[i] < 0) {
        stray++;
        continue;
      }
      const Tile& tile = tiles[entries[i]];
      const vec2 within = ((vec2(i % Entries, i / Entries) + .5f) / float(Entries) - tile.offset) / tile.size;
      stray += within != clamp(within, vec2(0), vec2(1));
    }
    looks++;
    coarse += sizeHere() > 12;
  }
  CHECK(stray == 0);
  CHECK(most < Slots);
  // With 120 looks, at most 11 may find a tile larger than 12 metres under the camera.
  CHECK(coarse * 10 < looks);
}
