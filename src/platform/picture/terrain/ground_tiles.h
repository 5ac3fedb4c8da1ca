// The pictures of a map's tiles: the blended ground, worked
// out once for each instead of for every pixel of every frame.
#pragma once
#include "picture/landscape.h"
#include "picture/render/view.h"
#include "picture/terrain/ground_decals.h"

class GpuCache;

struct TileFormat {
  int pixels;  // along a side
  int slices;
  bool hasSmallerCopies;
  bool usesIndices = false;  // of each place only the strongest cover is known, which saves memory
};

class GroundTiles {
 public:
  GroundTiles(const Landscape& map, const GroundPicture& picture, const GpuCache& gpuCache,
              const TileFormat& format);
  const TileFormat format;

  // After the first, with the GPU cache bound. Places and sizes are shares of the ground's side.
  void BeginDrawing() const;
  void RenderQuad(int slice, vec2 corner, float size, std::span<const int> decals);
  void RenderQuad(int slice, vec2 corner, float size) {
    RenderQuad(slice, corner, size, decals.Within(corner, size, decals.All()));
  }
  void WarmUp() const;
  // Draws all of them again, with what the layers look like and what is painted on the ground by now.
  void Refresh();
  const GroundDecals& Decals() const { return decals; }

  // What ground.frag needs of them.
  void Bind(const View& view) const;
  vec2 InnerShare() const;  // a tile's first and last pixels lie on its borders: factor and offset

 private:
  struct Place {
    vec2 corner{0};
    float size = 0;
  };

  const Landscape& map;
  const GpuCache& gpuCache;
  struct Layer {  // as tile.frag takes them
    vec4 surface, heightStats, color, detail;
  };
  std::array<Layer, size_t(GroundCover::Count)> layers;
  vec3 noiseTex{0};  // as tile.frag takes both
  float noiseTexTerr = 0;
  GlTexture textureArrayOfDiffuseRT, textureArrayOfNormalRT;
  GlTexture currentTileDiffuse, currentTileNormal;  // the last one, without its decals
  std::vector<Place> places;                        // by slice; without a size where nothing was drawn yet
  GlTexture shapePicture, colorPicture, extraPicture;
  GlTexture tavikSplat, tavikPCTSplat;  // or, of large maps, the first alone
  GlFrame frame = MakeLayerFrame();
  float terrainIndexMultiply = 1;  // between the numbers of two layers in the first
  GroundDecals decals;

  void SetTexturesEtc();
  void LoadSplats();
  void Paint(int slice, vec2 corner, float size, std::span<const int> decals) const;
  void Blend(vec2 corner, float size) const;
  void CopyCurrent() const;
};
