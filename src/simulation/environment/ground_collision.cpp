#include "environment/ground_collision.h"

#include "base/log.h"
#include "objects/component_entry.h"
#include "physics/collider.h"
#include "physics/collision_shape.h"
#include "picture/ground.h"
#include "picture/model.h"

COMPONENT(GroundCollision);

static void AddSolid(SceneObject& parent, const std::string& name, const Placement& place,
                     const CollisionShape::Shared& shape) {
  if (!shape) return;
  SceneObject& object = parent.AddChild(name);
  object.MoveTo(place.pose);
  object.localScale = place.scale;
  object.Add<ShapeCollider>([&](ShapeCollider& collider) {
    collider.shape = shape;
    collider.isFixed = true;
  });
}

static CollisionShape::Shared ShapeOf(const std::string& model) {
  const ModelSkin skin = Assets::Find<Model>(model)->Skin();
  return CollisionShape::FromTriangles(skin.corners, skin.indices);
}

void GroundCollision::Created() {
  const Ground* ground = Object().Find<Ground>();
  if (!ground || !ground->map) return Log::Error(Object().name, " has no ground that could be made solid");
  const HeightGrid& grid = ground->map->grid;
  AddSolid(Object(), "Terrain", {{{-grid.size / 2, 0, -grid.size / 2}}},
           CollisionShape::FromHeights({grid.heights.begin(), grid.heights.end()}, grid.count,
                                       grid.size / (grid.count - 1)));

  std::map<std::string, CollisionShape::Shared> shapes;
  for (const MapThing& thing : ground->map->things) {
    if (!thing.solid) continue;
    if (!shapes.contains(thing.shape)) shapes[thing.shape] = ShapeOf(thing.shape);
    AddSolid(Object(), thing.shape, thing.place, shapes[thing.shape]);
  }
}
