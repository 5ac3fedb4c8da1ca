// Draws a map: its ground, the land beyond it, and the shadows of all that stands still.
#pragma once
#include "picture/maps/ground_mesh.h"
#include "picture/maps/horizon.h"
#include "picture/render/shape_pass.h"

class MapPass final : public StandingCasters {
 public:
  MapPass(Asset<Landscape> map, GpuCache& gpuCache);
  const Asset<Landscape> map;
  Shadows shadows{this};

  std::span<const ShadedShape> Things() const { return things; }
  SunView SeenWhole(vec3 towardsSun) const override;
  void DrawCasters(const SunView& sun) const override;
  const Horizon& HorizonOf(const View& view);           // good until the next view asks
  void DrawGround(const View& view, SceneDepth depth);  // the foreground first
  void DrawFarLand(const View& view);

 private:
  struct Chunk {
    GroundChunk ground;
    Box box;
    unsigned variant;  // what its shader must draw besides sand
    float away = 0;
    int level = 0;
  };
  struct CardLand {
    explicit CardLand(const FarLand& land);
    GlBuffer vertices, indices;
    GlVertexArray array;
    size_t indicesInSector;
    std::array<Box, FarLand::Sectors> sectors;
  };

  std::vector<ShadedShape> things;
  std::vector<Chunk> chunks;
  int chunksAcross = 0;
  std::vector<const Chunk*> seen;
  std::optional<Horizon> horizon;
  GlBuffer vertices, indices;
  GlVertexArray array;
  GlTexture shapePicture, colorPicture, extraPicture;
  vec3 layers;                         // of sand, cliff and concrete
  std::optional<CardLand> farLand[2];  // coarse and fine
  mutable ShapeCalls casters;

  void PlaceThings(GpuCache& gpuCache);
  void LoadGroundPictures(const GroundMesh& mesh, int textureHalvings);
  void LoadGroundTriangles(const GroundMesh& mesh);
  void ChooseChunks(const View& view);
  bool NeedsSkirt(const Chunk& chunk, vec3 eye) const;
  void WarmUp(const View& view) const;
  void DrawGroundCasters(const SunView& sun) const;
  void BindGround(const View& view) const;
};
