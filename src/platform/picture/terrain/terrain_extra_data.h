// How much of each cover lies at a place of the ground, for dust, grass and details. Wheels ask
// Landscape::KindAt, which knows only the strongest.
#pragma once
#include "picture/maps/baked_ground.h"

// How a cover looks.
struct TerrainLayer {
  std::string mainTex = "sand";  // a `surface` of the recipes
  float tiles = .21f;            // of it, a metre
  float normalScale = 1;
  std::string detailTex = "sand";  // the same in large, for afar; unknown ones change nothing
  float detailScale = .05f;
  // Where two layers meet, the one shows whose grains stand higher.
  float heightMultiplier = 1, heightAdd = 0, heightmapBlending = .1f;
  float extraFresnel = 0;                // light at grazing angles
  Vector3 colorMultiply{.5f, .5f, .5f};  // half a grey changes nothing
};

class TerrainExtraData {
 public:
  TerrainExtraData() = default;  // of no splats: open ground everywhere
  TerrainExtraData(float mapSize, const SplatView& splats);

  std::array<TerrainLayer, size_t(GroundCover::Count)> terrainLayers{
      {{},
       {.mainTex = "cliff", .tiles = .1f, .normalScale = 0},
       {},
       {.mainTex = "concrete", .tiles = .125f, .normalScale = .35f},
       {}}};
  std::string noiseTex = "sand";  // whose mask lies over all of them as lighter and darker patches
  float noiseTiles = .023f, noiseAmount = .36f;
  int alphaMapSize = 0;  // texels along a side of the splat pictures

  // 0 to 1, at a texel of the splat pictures. Beyond their edge, the edge goes on.
  float GetSplatMixAtPos(int x, int y, GroundCover cover) const;
  float GetSplatMixAtPos(Vector3 pos, GroundCover cover) const;
  GroundCover GetTextureAtPos(Vector3 pos) const;  // the strongest there
  // All that lie in a square, by its lower corner and its side as shares of the map's.
  std::vector<GroundCover> CoversIn(Vector2 corner, float size) const;

 private:
  using Mix = std::array<std::uint8_t, size_t(GroundCover::Count)>;

  float mapSize = 1;
  int half = 0;  // the game needs half the texels that drawing does
  std::vector<Mix> terrainSplatData;

  const Mix& MixAt(int x, int y) const;
  int TexelOf(float way) const;
};
