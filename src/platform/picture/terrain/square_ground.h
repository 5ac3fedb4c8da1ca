// Ground as squares that are all the same grid of cells, each half as large as the next coarser one, under a
// cache of tiles. It suits maps that are too large for a mesh of their own.
#pragma once
#include "picture/ground.h"
#include "picture/render/poses.h"
#include "picture/terrain/ground_figures.h"
#include "picture/terrain/ground_renderer.h"
#include "picture/terrain/ground_shading.h"
#include "picture/terrain/stitched_mesh.h"
#include "picture/terrain/terrain_creator.h"
#include "picture/terrain/terrain_virtual_texture_manager.h"
#include "picture/terrain/tile_entries.h"

class SquareGround final : public GroundRenderer {
 public:
  SquareGround(const Ground& ground, const GpuCache& gpuCache);
  ~SquareGround() override;

  float SagIn(const View& view) const override;
  void Prepare(const View& view, int mostTiles) override;
  void WarmUpPreparing() const override { tiles->WarmUp(); }
  void Refresh() override { tiles->Refresh(); }
  void Draw(const View& view, SceneDepth depth) override;
  void DrawCasters(const SunView& sun) const override;

 private:
  struct Extent {  // of a square, whether it is drawn as one or in parts
    float lowest = INFINITY, highest = -INFINITY;
    unsigned variant = 0;
  };
  struct Square {
    Box box;
    float away;
    SceneDepth depth;
    unsigned wholeVariant;
    LampChoice lamps;
    unsigned coarserSides;
    bool SharesCallWith(const Square& other) const;
  };

  const float mapSize;
  const bool usingTessellation;
  std::vector<std::vector<Extent>> extents;  // by depth, in rows along x
  std::optional<GroundTiles> tiles;
  std::optional<GroundShading> shading;
  std::optional<TerrainCreator> squares;
  float quality = 0;  // for which they are
  TileEntries entries;
  TerrainVirtualTextureManager cache;
  double lastUpdate = 0;
  std::vector<Square> seen;
  GlTexture heights;
  GlBuffer corners, indices;
  GlVertexArray array;
  std::array<size_t, StitchedVariants + 1> firstIndex{};

  void LoadPictures(const Landscape& map, const Texture* basemap, const GpuCache& gpuCache);
  void LoadHeights(const Landscape& map);
  void LoadGrids();
  const Extent& ExtentAt(vec2 offset, int depth) const;
  Box BoxOf(vec2 offset, float size, const Extent& extent) const;
  void FollowEye(const View& view, int mostTiles);
  void ChooseSquares(const View& view);
  void CountTiles() const;
  void TellTiles() const;
  void BindMesh() const;
  void DrawGrids(std::span<const CardPose> poses, unsigned coarserSides = 0) const;
  void WarmUp(const View& view) const;
};
