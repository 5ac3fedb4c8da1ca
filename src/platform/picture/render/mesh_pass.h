// Draws meshes with their materials.
#pragma once
#include "picture/material.h"
#include "picture/mesh.h"
#include "picture/render/view.h"

class MeshPass {
 public:
  void Gather(const View& view);
  void DrawShadows(const ShadowMap& map) const;
  void DrawSolid(const View& view) const;
  void DrawBlended(const View& view) const;

 private:
  struct Draw {
    const Mesh* mesh;
    const Material* material;
    const ShaderValues* values;
    mat4 pose;
    Ball ball;
  };
  std::vector<Draw> draws;  // the farthest first

  static void DrawOne(const View& view, const Draw& draw);
};
