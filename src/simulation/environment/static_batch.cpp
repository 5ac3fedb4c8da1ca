// Scenery of many small meshes that never moves, drawn in one call for each look.
#include "base/log.h"
#include "environment/material_optimizer.h"
#include "objects/component_entry.h"
#include "objects/routine.h"
#include "objects/scene.h"
#include "picture/visual.h"

namespace {
struct Batch {
  std::shared_ptr<Material> material;
  std::shared_ptr<Mesh> mesh = std::make_shared<Mesh>();
};

// With the number of its values among them, a copy matches only what looks the same in all.
std::shared_ptr<Material> SharedLook(const MeshVisual& visual) {
  ShaderValues values = visual.values;
  values.insert(visual.material->values.begin(), visual.material->values.end());
  MaterialOptimizer::Properties properties(values.begin(), values.end());
  properties.emplace_back("values", float(values.size()));
  properties.emplace_back("blending", float(visual.material->blending));
  properties.emplace_back("sides", visual.material->isTwoSided ? 2.f : 1.f);
  properties.emplace_back("walls", visual.material->showsThroughWalls ? 1.f : 0.f);
  return MaterialOptimizer::GetMaterialWithProperties(*visual.material, properties,
                                                      [&](Material& material) { material.values = values; });
}

void Append(const MeshVisual& visual, Mesh& to) {
  const SceneObject& object = visual.Object();
  const auto first = std::uint32_t(to.corners.size());
  for (Mesh::Corner corner : visual.mesh->corners) {
    corner.position = object.ToWorld(corner.position);
    corner.normal = object.WorldRotation() * corner.normal;
    to.corners.push_back(corner);
  }
  for (const std::uint32_t corner : visual.mesh->triangles) to.triangles.push_back(first + corner);
}

// Those that bend with bones stay as they are.
std::vector<Batch> Gathered(SceneObject& scenery) {
  std::vector<Batch> batches;
  for (MeshVisual* visual : scenery.AllBelow<MeshVisual>()) {
    if (!visual->IsEnabled() || !visual->mesh || !visual->material || !visual->mesh->restPoses.empty())
      continue;
    const std::shared_ptr<Material> look = SharedLook(*visual);
    auto batch = std::ranges::find(batches, look, &Batch::material);
    if (batch == batches.end()) batch = batches.insert(batches.end(), {look});
    Append(*visual, *batch->mesh);
    visual->SetEnabled(false);
  }
  return batches;
}

void Combine(SceneObject& scenery) {
  const std::vector<Batch> batches = Gathered(scenery);
  SceneObject& separated = scenery.InScene()->Add("Separated");
  separated.layer = scenery.layer;
  for (const Batch& batch : batches)
    separated.AddChild("Static Batch Parent").Add<MeshVisual>([&](MeshVisual& visual) {
      visual.mesh = batch.mesh;
      visual.material = batch.material;
    });
}
}  // namespace

// Once all below it stands.
class TavikStaticBatch : public Component {
  MEMBERS(TavikStaticBatch);

 private:
  bool didCombine = false;
  void LateUpdate() override {
    if (!std::exchange(didCombine, true)) Combine(Object());
  }
};
COMPONENT(TavikStaticBatch);

// The same for an object that is switched on later, at the end of that frame.
class BatchChildren : public Component {
  MEMBERS(BatchChildren);

 private:
  bool batched = false;
  void Enabled() override {
    Log::Info("BATCH CHILDREN ", Object().name);
    if (!batched) BatchSoon();
  }
  Routine BatchSoon() {
    co_await FrameEnd();
    if (!std::exchange(batched, true)) Combine(Object());
  }
};
COMPONENT(BatchChildren);
