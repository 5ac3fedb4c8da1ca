// What Commands was asked to draw in this frame.
#pragma once
#include "picture/commands.h"

struct Orders {
  struct Shapes {
    Asset<Model> shape;
    Coat coat;
    size_t first, count;  // of the places
    int layer;
    ShadowCastingMode shadows;
  };
  struct OneMesh {
    Asset<Mesh> mesh;
    Asset<Material> material;
    Placement place;
    ShaderValues values;
    int layer;
  };
  std::vector<Shapes> shapes;
  std::vector<Placement> places;
  std::vector<OneMesh> meshes;

  std::int64_t frame = -1;

  static Orders& OfThisFrame();
};
