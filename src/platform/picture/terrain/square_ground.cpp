/*
 * Draws the ground as many placed copies of one flat grid, with its heights in a texture. Loading
 * builds a pyramid of extents, which hold each square's lowest and highest point and its shading
 * variant and later serve culling, shading and shadows. Prepare lets the tile cache and the
 * quadtree of squares follow the eye. Draw picks and sorts the visible squares when it is asked
 * for the foreground, and the other depths draw from that same list.
 */
#include "picture/terrain/square_ground.h"

#include <set>

#include "base/clock.h"
#include "base/content.h"
#include "base/parallel.h"
#include "picture/gl/context.h"
#include "picture/gl/software_heap.h"
#include "picture/gl/textures.h"
#include "picture/maps/horizon.h"
#include "picture/recipes/own_types.h"
#include "picture/render/gpu_cache.h"
#include "picture/render/units.h"

namespace {
// 1025 heights bound 1024 cells: 64 squares of 16 cells, and 64 is 2 to the power of
// DeepestExtents. LoadHeights relies on this, so neither number can change alone.
constexpr int Heights = 1025;      // along a side
constexpr int DeepestExtents = 6;  // squares of 16 cells between those heights
constexpr int DepthFromAbove = 3;
constexpr float UsualFieldOfView = 60;
constexpr float SquaresRingWidth = 120;

struct CacheSizes {
  TileFormat tiles;
  TerrainVirtualTextureManager::Format cache;
  // A deepest level of 9 gives 1024 entries along a side, one of 11 gives 4096.
  int EntriesAcross() const { return 2 << cache.deepest; }
};
const CacheSizes& Sizes() {
  static constexpr CacheSizes Software{{128, 320, false, true}, {320, 9, .9f}},
      Card{{256, 600, true, true}, {600, 11, 1}};
  return GlContext::IsSoftware() ? Software : Card;
}
}  // namespace

GroundFigures GroundFigures::current;

// The callbacks use `tiles` and `entries`. `entries` is declared before `cache` and so exists when
// that is built, but `tiles` stays empty until LoadPictures, so the cache must not be updated
// earlier. LoadPictures has to run before LoadHeights: it sizes the extents and sets the variants
// that LoadHeights passes upwards.
SquareGround::SquareGround(const Ground& ground, const GpuCache& gpuCache)
    : mapSize(ground.map->grid.size),
      usingTessellation(ground.usingTessellation),
      entries(Sizes().EntriesAcross()),
      cache(vec2(-mapSize / 2), mapSize, UsualFieldOfView, Sizes().cache,
            {[this](const auto& node) {
               GroundFigures::current.DEBUG_TotalTilesRendered++;
               tiles->RenderQuad(node.data.TileIndex, node.offset, node.size);
               entries.PlaceTile(node.data.TileIndex, node.offset, node.size);
             },
             [this](const auto& region, int slot) { entries.Show(slot, region.offset, region.size); }}) {
  GroundFigures::current.DEBUG_TotalTilesRendered = 0;
  LoadPictures(*ground.map, ground.basemap.get(), gpuCache);
  LoadHeights(*ground.map);
  LoadGrids();
  Content::All().ReleasePages();
}

// The figures are static and outlive this ground, so its tiles are taken out of them.
SquareGround::~SquareGround() {
  GroundFigures::current.DEBUG_UsedTilesCount = 0;
  GroundFigures::current.tiles.clear();
}

void SquareGround::LoadPictures(const Landscape& map, const Texture* basemap, const GpuCache& gpuCache) {
  SoftwareHeap::ExpectBlock(map.PictureBytes());
  const GroundPicture picture = map.Picture(basemap);
  const GroundKinds kinds(picture, mapSize);
  extents.resize(DeepestExtents + 1);
  // Each level has four times the squares of the one above: 1 at depth 0, 4096 at depth 6.
  for (int depth = 0; depth <= DeepestExtents; depth++) extents[depth].resize(size_t(1) << 2 * depth);
  const int across = 1 << DeepestExtents;
  const float side = mapSize / float(across);
  for (int i = 0; i < across * across; i++) {
    const vec2 from = vec2(i % across, i / across) * side - mapSize / 2;
    // Only the deepest level gets its variants here; the coarser ones collect them in LoadHeights.
    extents[DeepestExtents][i].variant = kinds.VariantIn(from, from + side);
  }
  tiles.emplace(map, picture, gpuCache, Sizes().tiles);
  // Shading is handed the tiles, so they must have been made by now.
  shading.emplace(map, gpuCache, *tiles, SquaresVariant);
}

void SquareGround::LoadHeights(const Landscape& map) {
  std::vector<float> all(size_t(Heights) * Heights);
  const auto heightAt = [&](int x, int z) -> float& { return all[size_t(z) * Heights + x]; };
  // Each row writes only its own part of `all`, so the rows need no lock.
  InParallel(Heights, [&](int z) {
    for (int x = 0; x < Heights; x++) {
      // The first and last heights lie exactly on the ground's edges. With a side of 2048 m they
      // are 2 m apart, from -1024 to 1024.
      const vec2 place = vec2(x, z) * (mapSize / (Heights - 1)) - mapSize / 2;
      heightAt(x, z) = map.HeightAt({place.x, 0, place.y});
    }
  });
  heights = MakeBlankTexture(Heights, Heights, GL_R32F);
  glTextureSubImage2D(heights, 0, 0, 0, Heights, Heights, GL_RED, GL_FLOAT, all.data());

  constexpr int Cells = TerrainCreator::MaxChunkSize;
  const int across = 1 << DeepestExtents;
  for (int i = 0; i < across * across; i++) {
    Extent& extent = extents[DeepestExtents][i];
    const ivec2 corner = ivec2(i % across, i / across) * Cells;
    // The far edge is included, because a square's last corners are also its neighbour's first.
    // For the last square this reaches index 63 * 16 + 16 = 1024, the last height there is.
    for (int z = corner.y; z <= corner.y + Cells; z++)
      for (int x = corner.x; x <= corner.x + Cells; x++) {
        extent.lowest = std::min(extent.lowest, heightAt(x, z));
        extent.highest = std::max(extent.highest, heightAt(x, z));
      }
  }
  // From fine to coarse, since each level must be complete before it is folded into the next.
  for (int depth = DeepestExtents; depth > 0; depth--)
    for (int i = 0; i < int(extents[depth].size()); i++) {
      const Extent& part = extents[depth][i];
      const int parentsAcross = 1 << (depth - 1), x = i % (parentsAcross * 2), z = i / (parentsAcross * 2);
      // Halving column and row finds the parent. At depth 2, square 7 is column 3 of row 1, so its
      // parent is column 1 of row 0, index 1.
      Extent& whole = extents[depth - 1][z / 2 * parentsAcross + x / 2];
      whole.lowest = std::min(whole.lowest, part.lowest);
      whole.highest = std::max(whole.highest, part.highest);
      whole.variant |= part.variant;
    }
}

void SquareGround::LoadGrids() {
  std::vector<Vector3> grid;
  for (const vec2 corner : StitchedCorners()) grid.push_back({corner.x, 0, corner.y});
  std::vector<std::uint16_t> triangles;
  // All variants lie in one index buffer. Variant `sides` runs from firstIndex[sides] up to
  // firstIndex[sides + 1], and the first entry stays 0. 16 bits are enough for the 17 * 17 = 289
  // corners.
  for (unsigned sides = 0; sides < StitchedVariants; sides++) {
    const std::vector<std::uint16_t> own = createBigStaticMeshVariant(sides);
    triangles.insert(triangles.end(), own.begin(), own.end());
    firstIndex[sides + 1] = triangles.size();
  }
  corners = MakeBufferOf(grid);
  indices = MakeBufferOf(triangles);
  array = MakeVertexArray(corners, sizeof(Vector3), {{3, GL_FLOAT, 0}}, indices);
}

// `offset` is a share of the ground, from 0 to below 1. Squares deeper than the pyramid get the
// extent of the larger one around them, so their boxes may be too tall but never too low. Depth 8
// at (.5, .25) reads depth 6, column 32, row 16: index 1056.
const SquareGround::Extent& SquareGround::ExtentAt(vec2 offset, int depth) const {
  depth = std::min(depth, DeepestExtents);
  const ivec2 at(offset * float(1 << depth));
  return extents[depth][(at.y << depth) + at.x];
}

// Offset and size are shares of the side; taking off a half puts the ground's middle at zero.
Box SquareGround::BoxOf(vec2 offset, float size, const Extent& extent) const {
  const vec2 from = (offset - .5f) * mapSize, to = from + size * mapSize;
  return {{from.x, extent.lowest, from.y}, {to.x, extent.highest, to.y}};
}

// A cell is so wide for each metre from the eye, and cuts off what rises within it.
float SquareGround::SagIn(const View& view) const {
  constexpr float Steepness = 1, Radius = 57.3f, Detail = 1000;
  // This turns round the formula for the depth in TerrainCreator's constructor, so Detail must be
  // the same in both. At quality 450 a cell is about .029 m wide per metre, which makes 2.9 m at a
  // distance of 100 m.
  const float cell =
      UsualFieldOfView * view.quality.terrainQuality / (Radius * Detail * TerrainCreator::MaxChunkSize);
  return cell * Steepness;
}

// Makes the squares anew when the quality changes, then moves them and the cache by up to
// `mostTiles` steps. With 0 it takes no such steps, but still makes squares that are missing,
// which Draw makes use of.
void SquareGround::FollowEye(const View& view, int mostTiles) {
  constexpr int Several = 64;
  const vec2 eye(view.eye.x, view.eye.z);
  const bool isFromAbove = view.viewpoint.flatSize > 0;  // where all squares are alike, at any quality
  // A view from above keeps the quality that the squares already have, so switching to it and back
  // doesn't rebuild them.
  const float wanted = isFromAbove && squares ? quality : view.quality.terrainQuality;
  const bool isNew = std::exchange(quality, wanted) != wanted;
  if (isNew)
    squares.emplace(vec2(-mapSize / 2), mapSize, Heights, UsualFieldOfView, quality, usingTessellation);
  // New squares must settle even while the figures hold the others still.
  squares->Iterate = isNew || GroundFigures::current.Iterate;
  // Set on every call, so that after a view from above both follow the eye again.
  squares->evenDepth = cache.evenDepth = isFromAbove ? std::optional(DepthFromAbove) : std::nullopt;
  if (isNew || mostTiles > Several) squares->UpdateUntilSettled(eye);
  if (mostTiles == AllSeenTiles)
    return cache.UpdateSeen(eye, [&](const TerrainVirtualTextureManager::Node& node) {
      return view.frustum.Meets(BoxOf(node.offset, node.size, ExtentAt(node.offset, node.depth)));
    });
  if (mostTiles > Several) return cache.UpdateUntilSettled(eye);
  for (int i = 0; i < mostTiles; i++) {
    squares->Update(eye);
    cache.Update(eye);
  }
}

void SquareGround::Prepare(const View& view, int mostTiles) {
  // A little less than a sixtieth of a second, so that a frame which comes slightly early still
  // counts. At 120 frames a second every other one is skipped: 8.3 ms is too soon, 16.7 ms is not.
  constexpr double Pause = .9 / 60;
  const double now = Clock::Unscaled();
  if (GroundFigures::current.Simulate60FPS && mostTiles == 1 && now < lastUpdate + Pause) return;
  lastUpdate = now;
  // Drawing has to begin before FollowEye, as the cache's callback renders tiles. The entries are
  // written after it, once the callbacks have changed them.
  tiles->BeginDrawing();
  FollowEye(view, mostTiles);
  entries.Write();
  CountTiles();
  TellTiles();
}

void SquareGround::CountTiles() const {
  constexpr int PicturesOfTile = 2, BytesOfTexel = 4, BytesOfEntry = 2;
  constexpr float Compression = 6;
  GroundFigures& figures = GroundFigures::current;
  figures.DEBUG_UsedTilesCount = cache.UsedTiles();
  const auto square = [](int side) { return float(side) * float(side); };
  // The table of entries counts whole, however few tiles are used: 2 * 1024 * 1024 bytes are about
  // 2.1 MB.
  const float bytes =
      float(figures.DEBUG_UsedTilesCount * PicturesOfTile * BytesOfTexel) * square(Sizes().tiles.pixels) +
      BytesOfEntry * square(Sizes().EntriesAcross());
  figures.DEBUG_TextureMemoryUsedMegaBytes = bytes / 1e6f;
  figures.DEBUG_TextureSimulatedETC1MemoryUsedMegaBytes =
      figures.DEBUG_TextureMemoryUsedMegaBytes / Compression;
}

void SquareGround::TellTiles() const {
  enum { Red, Green, Blue };
  GroundFigures& figures = GroundFigures::current;
  // Cleared before the switch is looked at, or old tiles would stay on show after it is turned
  // off.
  figures.tiles.clear();
  if (!figures.instantiate) return;
  cache.ForEachTile([&](const auto& node, bool isHidden) {
    figures.tiles.push_back(
        {Own((node.Middle() - .5f) * mapSize), node.size * mapSize, isHidden ? Red : Blue});
  });
}

// Compares what Draw takes from the first square of a run for all the others. A new field of that
// kind belongs here and in the sort of ChooseSquares, or runs would mix squares or fall apart.
bool SquareGround::Square::SharesCallWith(const Square& other) const {
  return depth == other.depth && wholeVariant == other.wholeVariant && lamps == other.lamps &&
         coarserSides == other.coarserSides;
}

void SquareGround::ChooseSquares(const View& view) {
  seen.clear();
  squares->ForEachLeaf([&](const TerrainCreator::Node& leaf) {
    const Extent& extent = ExtentAt(leaf.offset, leaf.depth);
    const Box box = BoxOf(leaf.offset, leaf.size, extent);
    const Ball ball = BallAround(box);
    if (!view.frustum.Meets(box)) return;
    // Tests a disc at the height of the square's top. Its radius is half the diagonal, side /
    // sqrt(2), so that the corners are covered: 70.7 m for a side of 100 m.
    if (view.horizon && view.horizon->Hides({ball.middle.x, extent.highest, ball.middle.z},
                                            leaf.size * mapSize / std::sqrt(2.f)))
      return;
    // Measured to the nearest point of the box, so it is 0 while the eye is inside.
    const float away = distance(view.eye, clamp(view.eye, AsVec(box.low), AsVec(box.high)));
    const LampChoice lamps = view.lamps.ShiningOn(box);
    seen.push_back({box, away, DepthAt(away), shading->VariantAt(view, extent.variant, away, lamps), lamps,
                    squares->neighborRelevantMeshIdx(leaf)});
  });
  GroundFigures::current.squaresDrawn = int(seen.size());
  // Front to back in rings, and within them in few calls.
  std::ranges::sort(seen, {}, [](const Square& square) {
    return std::tuple(square.depth, int(square.away / SquaresRingWidth), square.wholeVariant,
                      square.lamps.numbers, square.coarserSides, square.away);
  });
}

void SquareGround::BindMesh() const {
  glBindTextureUnit(GroundShapeUnit, heights);
  glBindVertexArray(array);
}

void SquareGround::DrawGrids(std::span<const CardPose> poses, unsigned coarserSides) const {
  const size_t first = firstIndex[coarserSides], count = firstIndex[coarserSides + 1] - first;
  // One call takes at most MostPoses, so longer lists are drawn in several.
  for (; !poses.empty(); poses = poses.subspan(std::min(poses.size(), MostPoses))) {
    const std::span<const CardPose> some = poses.first(std::min(poses.size(), MostPoses));
    HandPoses(some);
    DrawShortTriangles(first, count, some.size());
  }
}

// The grid covers a unit square, so x and z are scaled to the box. Height is neither moved nor
// scaled, since it comes from the texture in full.
static CardPose PoseOf(const Box& box) {
  const vec3 size = AsVec(box.Size());
  return CardPose(glm::scale(glm::translate(mat4(1), {box.low.x, 0, box.low.z}), {size.x, 1, size.z}));
}

void SquareGround::WarmUp(const View& view) const {
  // A set, so that each variant is warmed up once and not for all 4096 squares.
  std::set<unsigned> kinds;
  for (const Extent& extent : extents[DeepestExtents]) kinds.insert(extent.variant);
  for (const unsigned kind : kinds) shading->WarmUp(view, kind);
}

// The foreground must be drawn first in a frame, because only that call renews `seen`.
void SquareGround::Draw(const View& view, SceneDepth depth) {
  tiles->Bind(view);
  entries.Bind();
  BindMesh();
  if (depth == SceneDepth::Foreground) {
    if (!squares) FollowEye(view, 0);
    ChooseSquares(view);
    if (view.warmsUp) WarmUp(view);
  }
  std::vector<CardPose> poses;
  for (auto first = seen.begin(); first != seen.end();) {
    // The sort has put squares that can share a call side by side, so a run ends at the first that
    // differs.
    const auto end =
        std::find_if(first, seen.end(), [&](const Square& square) { return !square.SharesCallWith(*first); });
    if (first->depth == depth) {
      poses.clear();
      for (const Square& square : std::span(first, end)) poses.push_back(PoseOf(square.box));
      shading->Use(view, first->wholeVariant, first->lamps);
      DrawGrids(poses, first->coarserSides);
    }
    first = end;
  }
}

// Doesn't use `seen`, as ground outside the view can also cast shadows into it. It goes through
// all 32 * 32 squares of depth 5 instead.
void SquareGround::DrawCasters(const SunView& sun) const {
  constexpr int Depth = 5;
  constexpr GLint MapSizeAt = 1;  // in heights.glsl
  constexpr float Behind = 1.2f;  // or they would shade the squares that are drawn otherwise
  std::vector<CardPose> poses;
  const int across = 1 << Depth;
  for (int i = 0; i < across * across; i++) {
    const Box box = BoxOf(vec2(i % across, i / across) / float(across), 1 / float(across), extents[Depth][i]);
    if (sun.Covers(box)) poses.push_back(PoseOf(box));
  }
  UseCasterProgram(sun.Raised(Behind), SquareCasters);
  // Uniforms go to the program in use, so this must follow UseCasterProgram.
  glUniform1f(MapSizeAt, mapSize);
  BindMesh();
  // All squares are equally large here, so no side needs stitching.
  DrawGrids(poses);
  // Puts the usual caster program and the sun as it was back for what is drawn next.
  UseCasterProgram(sun);
}
