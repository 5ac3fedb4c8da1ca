// Ground as a mesh of chunks, each finer the nearer it is.
#pragma once
#include "picture/maps/ground_mesh.h"
#include "picture/terrain/ground_renderer.h"

class ChunkGround final : public GroundRenderer {
 public:
  ChunkGround(const Landscape& map, const GpuCache& gpuCache);

  float SagIn(const View& view) const override;
  void Draw(const View& view, SceneDepth depth) override;
  void DrawCasters(const SunView& sun) const override;

 private:
  struct Chunk {
    GroundChunk ground;
    Box box;
    unsigned variant;  // what its shader must draw besides sand
    float away = 0;
    int level = 0;
  };

  const float mapSize;
  const vec3 layers;  // of sand, cliff and concrete
  std::vector<Chunk> chunks;
  int chunksAcross = 0;
  std::vector<const Chunk*> seen;
  GlBuffer vertices, indices;
  GlVertexArray array;
  GlTexture shapePicture, colorPicture, extraPicture;

  void LoadPictures(const Landscape& map, const GroundMesh& mesh, int textureHalvings);
  void LoadTriangles(const GroundMesh& mesh);
  void ChooseChunks(const View& view);
  bool NeedsSkirt(const Chunk& chunk, vec3 eye) const;
  void WarmUp(const View& view) const;
  void BindPictures(const View& view) const;
};
