// Ground as a mesh of chunks, each finer the nearer it is, under a picture of tiles.
#pragma once
#include <unordered_map>

#include "base/background_job.h"
#include "picture/maps/ground_mesh.h"
#include "picture/terrain/ground_figures.h"
#include "picture/terrain/ground_renderer.h"
#include "picture/terrain/ground_shading.h"
#include "picture/terrain/quad_tree_terrain.h"

class ChunkGround final : public GroundRenderer {
 public:
  ChunkGround(const Landscape& map, const Texture* basemap, const GpuCache& gpuCache);
  ~ChunkGround() override { GroundFigures::current.tiles.clear(); }

  float SagIn(const View& view) const override;
  void Prepare(const View& view, int mostTiles) override;
  void WarmUpPreparing() const override { tiles->WarmUp(); }
  void Refresh() override;
  void Draw(const View& view, SceneDepth depth) override;
  void DrawCasters(const SunView& sun) const override;

 private:
  struct Chunk {
    GroundChunk ground;
    Box box;
    unsigned variant;                                 // what its shader must draw besides sand
    std::array<std::uint32_t, GroundLevels> plain{};  // the first indices of each level show nothing but sand
    float away = 0;
    int level = 0;
  };
  struct Part {  // of a chunk, what one program draws
    SceneDepth depth;
    int ring;
    unsigned wholeVariant;
    LampChoice lamps;
    float away;
    ShortStretch triangles;

    bool SharesCallWith(const Part& other) const {
      return depth == other.depth && wholeVariant == other.wholeVariant && lamps == other.lamps;
    }
  };

  const float mapSize;
  std::optional<GroundTiles> tiles;
  std::optional<GroundShading> shading;
  QuadTreeTerrain tree;
  std::unordered_map<const QuadTreeTerrain::Quad*, std::vector<int>> decalIndices;  // once asked for
  GlTexture indirectionTexture;
  bool isRootDrawn = false;
  std::vector<Chunk> chunks;
  int chunksAcross = 0;
  std::vector<Part> seen;
  GlBuffer vertices, indices;
  GlVertexArray array;
  BackgroundJob treeJob;  // the last, so that it ends before what it works on

  GroundKinds LoadPictures(const Landscape& map, const Texture* basemap, const GroundMesh& mesh,
                           const GpuCache& gpuCache);
  void Aim(const View& view);
  std::function<bool(const QuadTreeTerrain::Quad&)> SightOf(const View& view) const;
  bool DrawNewTile();
  void TellTiles() const;
  std::span<const int> UpdateDecals(const QuadTreeTerrain::Quad& quad);
  void RenderQuad(const QuadTreeTerrain::Quad& quad);
  void FillQuadFromPrevious(const QuadTreeTerrain::Quad& quad) const;
  void LoadTriangles(const GroundMesh& mesh, const GroundKinds& kinds);
  void PutPlainFirst(const GroundKinds& kinds, const Vector3* vertexRoom, std::uint16_t* indexRoom);
  void ChooseParts(const View& view);
  void AddParts(const View& view, const Chunk& chunk);
  bool NeedsSkirt(const Chunk& chunk, vec3 eye) const;
  void WarmUp(const View& view) const;
};
