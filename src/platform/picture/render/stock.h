// Shapes and what they are dressed in, on the graphics card. Each gets there when it is first drawn.
#pragma once
#include <unordered_map>

#include "picture/coat.h"
#include "picture/finishes.h"
#include "picture/gl/objects.h"
#include "picture/model.h"
#include "picture/render/matrices.h"

struct CardLevel {
  GlBuffer vertices, indices;
  GlVertexArray array;
  size_t solid = 0, filmy = 0;  // indices; those of materials that one sees through come last
};

class CardShape {
 public:
  CardShape(Asset<Model> model, const Finishes& finishes) : model(std::move(model)), finishes(finishes) {}
  const CardLevel& Level(Detail detail);
  const Asset<Model> model;

 private:
  const Finishes& finishes;
  CardLevel levels[DetailCount];
};

// A coat as the shaders take it: see object.vert and coat.glsl.
struct Dress {
  std::array<vec4, 4> paint, layers;
  vec4 manner;
  bool HasLayers() const { return layers[0].x >= 0 || layers[3].z > 0; }
  float Opacity() const { return manner.y; }
};

class Stock {
 public:
  Stock();
  CardShape& ShapeOf(const Asset<Model>& model);
  Dress DressOf(const Coat& coat, const Model& model, float footHeight, float hazeShare);
  float LayerOf(std::string_view surface) const {
    return float(Finishes::IndexIn(finishes->surfaces, surface));
  }
  void Bind(bool isLow) const;

 private:
  Asset<Finishes> finishes;
  GlTexture surfaces, camos;
  GlBuffer materials;
  float sootLayer;
  std::unordered_map<const Model*, CardShape> shapes;

  const CamoCoat* CamoNamed(const std::string& name);
};
