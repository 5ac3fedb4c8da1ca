/*
 * Copies the visible shapes of the garage's robot into the scene, each with a collider on the
 * RaycastAO layer and a baker of its own, so that the parts can shade one another. BakeAO first
 * removes the copies of the last call, which are remembered per game, and Bakers hands out the
 * current ones.
 */
#include "authoring/ao_vertex_baker.h"
#include "menus/garage/customize_screen.h"
#include "objects/layers.h"
#include "objects/per_game.h"
#include "objects/scene.h"
#include "physics/collider.h"
#include "physics/collision_shape.h"
#include "physics/world.h"
#include "picture/visual.h"
#include "robot/player.h"

namespace {
struct BakeCopies {
  std::vector<Ref<SceneObject>> aoObjects;
};

void AddCopyOf(const Visual& visual, std::vector<Ref<SceneObject>>& copies) {
  const SceneObject& source = visual.Object();
  SceneObject& copy = Scenes::Active().Add(source.name + " AO");
  copy.local = source.World();
  copy.localScale = source.WorldScale();
  copy.layer = Layers::Number("RaycastAO");
  copy.Add<Visual>([&](Visual& seen) {
    seen.shape = visual.shape;
    // Outside its figure the copy can't fall back on the figure's coat, so it is given that here.
    seen.coat = visual.coat || !visual.InFigure() ? visual.coat : visual.InFigure()->coat;
  });
  const ModelSkin skin = visual.shape->Skin(NearDetail);
  copy.Add<ShapeCollider>().shape = CollisionShape::FromTriangles(skin.corners, skin.indices);
  copy.Add<AOVertexBaker>().GenerateFlippedMeshNormals = true;
  copies.push_back(copy);
}
}  // namespace

std::vector<AOVertexBaker*> GarageBake::Bakers() {
  std::vector<AOVertexBaker*> bakers;
  for (SceneObject* object : PerGame<BakeCopies>().aoObjects)
    if (object) bakers.push_back(object->Find<AOVertexBaker>());
  return bakers;
}

void GarageBake::BakeAO() {
  std::vector<Ref<SceneObject>>& copies = PerGame<BakeCopies>().aoObjects;
  for (AOVertexBaker* baker : Bakers()) {
    // The baker's own copies aren't children of its object, so they have to be destroyed
    // separately, before it goes.
    baker->Cleanup();
    baker->Object().Destroy();
  }
  copies.clear();
  if (!CustomizeScreen::Instance) return;
  for (const Visual* visual : CustomizeScreen::Instance->Robot().Object().AllBelow<Visual>())
    if (visual->IsRunning() && visual->shape) AddCopyOf(*visual, copies);
  World::TakeUpChanges();
}
