// Lets what looks alike share one material, so that it can be drawn as one.
#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "objects/routine.h"
#include "picture/visual.h"

class MaterialOptimizer {
 public:
  using Properties = std::vector<std::pair<std::string, ShaderValue>>;
  struct BatchedMaterial {
    std::shared_ptr<Material> material;
    Properties propertiesToMatch;
  };
  using OnComplete = std::function<void(Material&)>;

  // The first copy that was made of a material with this shader and for all
  // these properties, and maybe for more; else a new copy. They only tell
  // copies apart: who wants them on the material sets them in `onComplete`.
  static std::shared_ptr<Material> GetMaterialWithProperties(const Material& material,
                                                             const Properties& properties,
                                                             const OnComplete& onComplete = {});
  // Puts the material on at once and the shared one a moment
  // later, so that many renderers don't all ask in one frame.
  static Routine SetMaterialOnRendererDelayed(MeshVisual& renderer, Asset<Material> material,
                                              Properties properties, OnComplete onComplete);
  static void Clear();
};
