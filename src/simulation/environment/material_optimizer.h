// Lets what looks alike share one material, so that it can be drawn as one.
#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "picture/material.h"

class MaterialOptimizer {
 public:
  using Properties = std::vector<std::pair<std::string, ShaderValue>>;
  struct BatchedMaterial {
    std::shared_ptr<Material> material;
    Properties propertiesToMatch;
  };
  using OnComplete = std::function<void(Material&)>;

  // The first copy that was made of a material with this shader and for all these properties, and maybe for
  // more; else a new copy. They only tell copies apart: who wants them on the material sets them in
  // `onComplete`.
  static std::shared_ptr<Material> GetMaterialWithProperties(const Material& material,
                                                             const Properties& properties,
                                                             const OnComplete& onComplete = {});
  static void Clear();
};
