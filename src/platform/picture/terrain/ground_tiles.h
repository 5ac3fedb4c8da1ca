// The pictures of a map's tiles: the blended ground, worked out once for each instead of for every pixel of
// every frame.
#pragma once
#include "picture/landscape.h"
#include "picture/render/view.h"
#include "picture/terrain/ground_decals.h"

class GpuCache;

struct TileFormat {
  int pixels;  // along a side
  int slices;
  bool hasSmallerCopies;
};

class GroundTiles {
 public:
  GroundTiles(const Landscape& map, const GroundPicture& picture, const GpuCache& gpuCache,
              const TileFormat& format);
  const TileFormat format;

  // After the first, with the GPU cache bound. Places and sizes are shares of the ground's side.
  void BeginDrawing() const;
  void Draw(int slice, vec2 corner, float size) const;

  // What ground.frag needs of them.
  void Bind(const View& view) const;
  vec2 InnerShare() const;  // a tile's first and last pixels lie on its borders: factor and offset

 private:
  const Landscape& map;
  struct Layer {  // as tile.frag takes them
    vec4 surface, heightStats, color, detail;
  };
  std::array<Layer, size_t(GroundCover::Count)> layers;
  float sandLayer;  // whose patches lie over all
  GlTexture textureArrayOfDiffuseRT, textureArrayOfNormalRT;
  GlTexture shapePicture, colorPicture, extraPicture;
  GlTexture tavikSplat, tavikPCTSplat;  // or, of large maps, the first alone
  GlFrame frame = MakeLayerFrame();
  GroundDecals decals;

  void LoadSplats();
  void Blend(vec2 corner, float size) const;
};
