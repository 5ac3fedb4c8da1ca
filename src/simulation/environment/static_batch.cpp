// Scenery of many small meshes that never moves, drawn in one call for each look.
#include "base/log.h"
#include "environment/material_optimizer.h"
#include "objects/component_entry.h"
#include "objects/routine.h"
#include "objects/scene.h"
#include "picture/visual.h"

namespace {
struct Batch {
  std::shared_ptr<Material> look, material;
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

void Append(const MeshVisual& visual, const SceneObject& parent, Mesh& to) {
  const SceneObject& object = visual.Object();
  const auto first = std::uint32_t(to.corners.size());
  for (Mesh::Corner corner : visual.mesh->corners) {
    corner.position = parent.ToLocal(object.ToWorld(corner.position));
    corner.normal = Inverse(parent.WorldRotation()) * object.WorldRotation() * corner.normal;
    to.corners.push_back(corner);
  }
  for (const std::uint32_t corner : visual.mesh->triangles) to.triangles.push_back(first + corner);
}

// The middles of large meshes say little about which is nearer, so those that blend keep one order.
std::shared_ptr<Material> MaterialOf(const std::shared_ptr<Material>& look, int& blended) {
  if (look->blending == Blending::Solid) return look;
  const auto material = std::make_shared<Material>(*look);
  material->queue = blended++;
  return material;
}

// Those that bend with bones stay as they are.
std::vector<Batch> Gathered(SceneObject& scenery, const SceneObject& parent) {
  std::vector<Batch> batches;
  int blended = 0;
  for (MeshVisual* visual : scenery.AllBelow<MeshVisual>()) {
    if (!visual->IsEnabled() || !visual->mesh || !visual->material || !visual->mesh->restPoses.empty())
      continue;
    const std::shared_ptr<Material> look = SharedLook(*visual);
    auto batch = std::ranges::find(batches, look, &Batch::look);
    if (batch == batches.end()) batch = batches.insert(batches.end(), {look, MaterialOf(look, blended)});
    Append(*visual, parent, *batch->mesh);
    visual->SetEnabled(false);
  }
  return batches;
}

void Combine(SceneObject& scenery, SceneObject& parent) {
  for (const Batch& batch : Gathered(scenery, parent))
    parent.AddChild("Static Batch Parent").Add<MeshVisual>([&](MeshVisual& visual) {
      visual.mesh = batch.mesh;
      visual.material = batch.material;
    });
}
}  // namespace

// Once all below it stands. The result outlasts it.
class TavikStaticBatch : public Component {
  MEMBERS(TavikStaticBatch);

 private:
  bool didCombine = false;
  void LateUpdate() override {
    if (std::exchange(didCombine, true)) return;
    SceneObject& separated = Object().InScene()->Add("Separated");
    separated.layer = Object().layer;
    Combine(Object(), separated);
    for (const auto& group : separated.Children()) Log::Info("COMBINE ", group->name);
  }
};
COMPONENT(TavikStaticBatch);

// The same for an object that is switched on later, at the end of that frame, and maybe off again.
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
    if (!std::exchange(batched, true)) Combine(Object(), Object());
  }
};
COMPONENT(BatchChildren);
