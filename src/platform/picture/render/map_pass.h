// Draws a map: its ground, the land beyond it, and the shadows of all that stands still.
#pragma once
#include "picture/maps/ground_mesh.h"
#include "picture/render/shape_pass.h"

class MapPass {
 public:
  MapPass(Asset<Landscape> map, Stock& stock);
  const Asset<Landscape> map;

  std::span<const DressedShape> Things() const { return things; }
  const ShadowMap& ShadowsFor(vec3 towardsSun);  // drawn anew only when the sun has moved
  void DrawGround(const View& view, SceneDepth depth);
  void DrawFarLand(const View& view);

 private:
  struct Chunk {
    GroundChunk ground;
    Box box;
    unsigned variant;  // what its shader must draw besides sand
    float away = 0;
  };
  struct CardLand {
    explicit CardLand(const FarLand& land);
    GlBuffer vertices, indices;
    GlVertexArray array;
    size_t indicesInSector;
    std::array<Box, FarLand::Sectors> sectors;
  };

  std::vector<DressedShape> things;
  std::vector<Chunk> chunks;
  std::vector<const Chunk*> seen;
  GlBuffer vertices, indices;
  GlVertexArray array;
  GlTexture shapePicture, colorPicture, extraPicture;
  vec3 layers;                         // of sand, cliff and concrete
  std::optional<CardLand> farLand[2];  // coarse and fine
  ShadowMap shadows;
  vec3 sunOfShadows{0};

  void PlaceThings(Stock& stock);
  void LoadGround(int textureHalvings);
  void WarmUp(const View& view) const;
  void BindGround(const View& view) const;
};
