/*
 * Keeps a list of material copies for the game and hands out the first that fits by shader and
 * properties, adding one if none does. The delayed routine shows the given material first and
 * swaps in the shared one later.
 */
#include "environment/material_optimizer.h"

#include <algorithm>

#include "base/random.h"
#include "objects/per_game.h"

namespace {
struct Copies {
  std::vector<MaterialOptimizer::BatchedMaterial> batchedMaterials;
  Random delays;
};

// Extra known properties do no harm: a copy made for A and B also serves a request for A. An empty
// request fits any copy with the same shader.
bool Holds(const MaterialOptimizer::Properties& known, const MaterialOptimizer::Properties& wanted) {
  return std::ranges::all_of(wanted, [&](const auto& one) { return std::ranges::count(known, one) > 0; });
}
}  // namespace

std::shared_ptr<Material> MaterialOptimizer::GetMaterialWithProperties(const Material& material,
                                                                       const Properties& properties,
                                                                       const OnComplete& onComplete) {
  std::vector<BatchedMaterial>& all = PerGame<Copies>().batchedMaterials;
  auto found = std::ranges::find_if(all, [&](const BatchedMaterial& one) {
    return one.material->shader == material.shader && Holds(one.propertiesToMatch, properties);
  });
  if (found == all.end()) found = all.insert(all.end(), {std::make_shared<Material>(material), properties});
  // The pointer is taken out before the callback, which may itself ask for a material and so move
  // the list's entries.
  const std::shared_ptr<Material> shared = found->material;
  if (onComplete) onComplete(*shared);
  return shared;
}

Routine MaterialOptimizer::SetMaterialOnRendererDelayed(MeshVisual& renderer, Asset<Material> material,
                                                        Properties properties, OnComplete onComplete) {
  constexpr float Soonest = 0.01f, Latest = 0.1f;
  renderer.material = material;
  const Ref<MeshVisual> visual = renderer;
  co_await Seconds(PerGame<Copies>().delays.Real(Soonest, Latest));
  // The renderer may have gone during the wait.
  if (visual) visual->material = GetMaterialWithProperties(*material, properties, onComplete);
}

void MaterialOptimizer::Clear() {
  PerGame<Copies>().batchedMaterials.clear();
}
