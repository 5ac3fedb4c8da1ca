// Which tiles the ground is drawn with, over a long drive.
#include <doctest/doctest.h>

#include "base/random.h"
#include "picture/quality.h"
#include "picture/terrain/quad_tree_terrain.h"

namespace {
// Keeps the entries as the picture of them would.
struct DrivenTree {
  static constexpr int Entries = 512;
  static constexpr float Size = 720;

  explicit DrivenTree(int slices) : tree(vec2(-Size / 2), Size, slices), owners(slices) {
    Show(tree.Root());
    tree.tileSizes = {Quality().vtSizeVsDistance};
  }

  void Show(const QuadTreeTerrain::Quad& quad) {
    const ivec2 from = round(tree.posNormalizedCorner(quad) * float(Entries));
    const int side = int(round(tree.sizeNormalized(quad) * Entries));
    for (int y = from.y; y < from.y + side; y++)
      for (int x = from.x; x < from.x + side; x++) entries[y * Entries + x] = quad.textureArrayIndex;
  }

  bool Step() {
    tree.UpdateTree();
    for (const auto* quad : tree.TakeQuadsToFillFromPrevious()) Show(*quad);
    const auto* quad = tree.TakeQuadToUpdate();
    if (!quad) return false;
    owners[quad->textureArrayIndex] = quad;
    Show(*quad);
    return true;
  }

  // Every entry must name a tile that lies over it.
  int StrayEntries() const {
    int stray = 0;
    for (int y = 0; y < Entries; y += 3)
      for (int x = 0; x < Entries; x += 3) {
        const int slice = entries[y * Entries + x];
        if (slice == 0) continue;
        const vec2 place = (vec2(x, y) + .5f) / float(Entries);
        const vec2 within =
            (place - tree.posNormalizedCorner(*owners[slice])) / tree.sizeNormalized(*owners[slice]);
        stray += within != clamp(within, vec2(0), vec2(1));
      }
    return stray;
  }

  float SizeAt(vec2 place) const {
    const ivec2 at = clamp(ivec2((place / Size + .5f) * float(Entries)), 0, Entries - 1);
    const int slice = entries[at.y * Entries + at.x];
    return slice ? owners[slice]->size : Size;
  }

  QuadTreeTerrain tree;
  std::vector<const QuadTreeTerrain::Quad*> owners;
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
    if (frame % 150 == 0)
      way = normalize(vec2(random.Real(-1, 1), random.Real(-1, 1)) - drive.tree.cameraPos / 400.f);
    drive.tree.cameraPos += way * (22 / 60.f);
    drive.tree.cameraForward = way;
    drive.Step();
    if (frame % 500 == 499) {
      CHECK(drive.StrayEntries() == 0);
      soft += drive.SizeAt(drive.tree.cameraPos + way * 5.f) > 12;
      looks++;
    }
  }
  CHECK(soft * 10 < looks);
}

TEST_CASE("The tiles come to an end with any sizes, from anywhere") {
  for (const Curve& sizes : {Curve({{0, 0}}), Curve({{0, -5}}), Curve({{0, 1e9f}}), Curve()})
    for (const vec2 place : {vec2(0), vec2(1e6f, 0), vec2(NAN)}) {
      DrivenTree drive(64);
      drive.tree.tileSizes = {sizes};
      drive.tree.cameraPos = place;
      int drawn = 0;
      while (drive.Step()) drawn++;
      CHECK(drawn < 64);
      CHECK(drive.StrayEntries() == 0);
    }
}
