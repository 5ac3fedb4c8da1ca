// The GPU's cache of meshes, materials and their pictures. Each gets there when it is first drawn.
#pragma once
#include <unordered_map>

#include "picture/burn.h"
#include "picture/quality.h"
#include "picture/render/card_shape.h"
#include "picture/render/matrices.h"
#include "picture/render/whole_pictures.h"

// A coat as the shaders take it: see object.vert and coat.glsl.
struct CoatUniforms {
  std::array<vec4, 4> paint;
  std::array<vec4, 5> layers;
  vec4 manner;
  vec3 eyes, polish;
  ShapePictures pictures;
  bool HasCamo() const { return layers[0].x >= 0; }
  bool HasSoot() const { return layers[3].z > 0; }
  bool IsBurntOut() const { return ::IsBurntOut(layers[3].z); }
  float Opacity() const { return manner.y; }
  bool operator==(const CoatUniforms&) const = default;
};

class Figure;

class GpuCache {
 public:
  explicit GpuCache(int textureHalvings);
  const int textureHalvings;  // see Quality

  CardShape& ShapeOf(const Asset<Model>& model);
  CardShape Combined(std::vector<CardShape::Piece> pieces) const { return {std::move(pieces), *finishes}; }
  // Without a height of its foot, a shape is dusty from its own origin up.
  CoatUniforms UniformsOf(const Coat& coat, const Model& model, std::optional<float> footHeight = {},
                          float hazeShare = 1);
  void SharpenFor(const Figure& figure, CoatUniforms& uniforms) const;
  ShapePictures Pictures() const { return {surfaces, camos}; }
  float LayerOf(std::string_view surface) const {
    return float(Finishes::IndexIn(finishes->surfaces, surface));
  }
  void ForgetDropped();  // combined shapes that nobody holds any more
  void LoadCamos();      // else at their first use
  void FollowFigures() {
    if (textureHalvings > 0) whole.FollowFigures(*finishes);
  }
  void Bind(const Quality& quality) const;

 private:
  Asset<Finishes> finishes;
  GlTexture surfaces, camos;
  WholePictures whole;
  float sootLayer;
  std::unordered_map<Asset<Model>, CardShape> shapes;

  const CamoCoat* CamoNamed(const std::string& name);
};
