// Draws meshes with their materials.
#pragma once
#include "picture/material.h"
#include "picture/mesh.h"
#include "picture/render/poses.h"
#include "picture/render/view.h"

class MeshPass {
 public:
  void Gather(const View& view);
  void DrawShadows(const View& view) const;
  void DrawSolid(const View& view) const;
  void DrawBlended(const View& view) const;

 private:
  struct Draw {
    const Mesh* mesh;
    const Material* material;
    const ShaderValues* values;
    size_t firstPose, poseCount;
    Ball ball;
    bool isInstanced;
    bool IsSkinned() const { return !mesh->restPoses.empty(); }
    bool LooksLike(const Draw& other) const;
  };
  std::vector<Draw> draws;  // by their queues, and in each the farthest first
  std::vector<CardPose> poses;
  std::vector<Asset<Material>> materials;  // kept for the draws of a warm-up

  void Add(const Mesh& mesh, const Material& material, const ShaderValues& values, const mat4& pose,
           std::span<const Ref<SceneObject>> bones = {}, bool isInstanced = false);
  void JoinInstanced(const View& view);
  void AddEveryMaterial();
  void DrawLit(const View& view, const Draw& draw, const LampChoice& lamps, unsigned extra = 0) const;
  void DrawPosed(const Draw& draw) const;
  void DrawOne(const View& view, const Draw& draw) const;
};
