// Draws a map: its ground, the land beyond it, and the shadows of all that stands still.
#pragma once
#include "picture/ground.h"
#include "picture/maps/horizon.h"
#include "picture/render/shape_pass.h"
#include "picture/terrain/ground_renderer.h"

class MapPass final : public StandingCasters {
 public:
  MapPass(const Ground& ground, GpuCache& gpuCache);
  const Asset<Landscape> map;
  const Asset<Texture> basemap;
  const bool drawInstanced;
  Shadows shadows{this};

  bool IsOf(const Ground* ground) const {
    return ground && ground->map == map && ground->basemap == basemap &&
           ground->drawInstanced == drawInstanced;
  }

  std::span<const ShadedShape> Things() const { return things; }
  SunView SeenWhole(vec3 towardsSun) const override;
  void DrawCasters(const SunView& sun, bool isNear) const override;
  std::vector<Ball> TakeChanges() override;
  const Horizon& HorizonOf(const View& view);  // good until the next view asks
  void PrepareGround(const View& view);
  void WarmUpPreparing() const { renderer->WarmUpPreparing(); }
  void DrawGround(const View& view, SceneDepth depth) { renderer->Draw(view, depth); }
  void DrawFarLand(const View& view);

 private:
  struct CardLand {
    explicit CardLand(const FarLand& land);
    GlBuffer vertices, indices;
    GlVertexArray array;
    size_t indicesInSector;
    std::array<Box, FarLand::Sectors> sectors;
  };

  GpuCache& gpuCache;
  std::vector<ShadedShape> things;
  std::vector<PlacedShape> stillOnes;  // see Visual::LeaveShadowToMap
  int changesOfStillOnes = 0;
  std::unique_ptr<GroundRenderer> renderer;
  Horizon horizon;
  vec2 layers;                         // of sand and cliff
  std::optional<CardLand> farLand[2];  // coarse and fine
  mutable ShapeCalls casters;
  std::pair<int, std::optional<int>> painted;  // for which enabling of the ground, and which of its layers
  std::int64_t lastFrame = -1;                 // in which the screen showed this map, and from where
  vec3 lastEye{0};
  int hurriedFrames = 0;  // that are left after a leap

  void PlaceThings(const Ground& ground);
  int NewTilesFor(const View& view);
};
