#include "physics/solid_landscape.h"

#include "objects/component_entry.h"
#include "objects/layers.h"
#include "physics/cast.h"
#include "physics/collider.h"
#include "physics/collision_shape.h"
#include "picture/ground.h"
#include "picture/model.h"
#include "picture/render/solid_below.h"

COMPONENT(SolidLandscape);

static std::optional<float> SolidBelow(Vector3 place) {
  constexpr float Reach = 100;
  static const LayerMask geometry = Layers::Mask({"Default"});
  const std::optional<Hit> hit = CastRay({place, -Up}, Reach, {.layers = geometry});
  return hit ? std::optional(hit->point.y) : std::nullopt;
}
static const bool pictureKnows = (solidBelow = SolidBelow);

static void PlaceSolid(SceneObject& parent, const std::string& name, const Placement& place,
                       CollisionShape::Shared shape) {
  if (!shape) return;
  SceneObject& object = parent.AddChild(name);
  object.MoveTo(place.pose);
  object.localScale = place.scale;
  ShapeCollider& collider = object.Add<ShapeCollider>();
  collider.shape = std::move(shape);
  collider.isFixed = true;
}

static CollisionShape::Shared ShapeOfModel(const std::string& name, bool isSmooth) {
  const Asset<Model> model = Assets::Find<Model>(name);
  if (!model) return nullptr;
  const ModelSkin skin = model->Skin();
  return isSmooth ? CollisionShape::HullOf(skin.corners)
                  : CollisionShape::FromTriangles(skin.corners, skin.indices);
}

void SolidLandscape::Created() {
  const Ground* ground = Object().Find<Ground>();
  if (ground && !map) map = ground->map;
  if (!map) return;
  const HeightGrid& grid = map->grid;
  PlaceSolid(Object(), "Ground", {{Vector3{-grid.size, 0, -grid.size} / 2, {}}},
             CollisionShape::FromHeights({grid.heights.begin(), grid.heights.end()}, grid.count,
                                         grid.size / (grid.count - 1)));

  std::map<std::string, CollisionShape::Shared> shapes;
  for (const MapThing& thing : map->things) {
    if (!thing.solid || (ground && ground->IsLoose(thing))) continue;
    const auto [known, isNew] = shapes.try_emplace(thing.shape);
    if (isNew) known->second = ShapeOfModel(thing.shape, std::ranges::count(smoothShapes, thing.shape) > 0);
    PlaceSolid(Object(), thing.shape, thing.place, known->second);
  }
}
