/*
 * Checks that the finely drawn form of each solid map thing and the coarser form that stops shots
 * have the same outline. Put makes a collider from each of the two, one at the origin and one far
 * above it. RaysThatTellApart then sends the same ray past both and counts where they disagree.
 * The test feeds it each shape at the largest scale found on the maps, where errors are largest
 * too.
 */
#include <doctest/doctest.h>

#include "objects/scene.h"
#include "physics/cast.h"
#include "physics/collider.h"
#include "physics/collision_shape.h"
#include "picture/landscape.h"
#include "picture/model.h"
#include "support/test_game.h"
#include "tuning/gamemodes.h"
#include "tuning/map_description.h"

namespace {
// Far enough up that a ray at one form never meets the other, though both stand in one scene.
constexpr Vector3 Aside = Up * 1000;

void Put(const Model& model, Detail detail, float scale, Vector3 place) {
  const ModelSkin skin = model.Skin(detail);
  SceneObject& object = Scenes::Active().Add(model.name);
  object.MoveTo({place, {}});
  object.localScale = Vector3{scale, scale, scale};
  ShapeCollider& collider = object.Add<ShapeCollider>();
  collider.shape = CollisionShape::FromTriangles(skin.corners, skin.indices);
  collider.isFixed = true;
}

// Of rays half a metre apart, as high as robots shoot: those that meet one form and pass the other by half a
// metre.
int RaysThatTellApart(const Box& bounds, float scale, float heading) {
  constexpr float Highest = 9, Step = .5f, Tolerance = .5f;
  // The farther corner's distance covers the shape at whatever heading it is looked at.
  const float reach = std::max(Length(bounds.low), Length(bounds.high)) * scale;
  const Rotation look = About(Up, heading);
  int count = 0;
  for (float y = .3f; y < std::min(Highest, bounds.high.y * scale); y += Step)
    for (float x = -reach; x < reach; x += Step) {
      const Ray ray{look * Vector3{x, y, -reach - 1}, look * Forward},
          aside{ray.start + Aside, ray.direction};
      const float length = 2 * reach + 2;
      // A ray that hits one form counts only if a ball of half a metre, sent the same way, misses
      // the other. Smaller differences of outline pass.
      count += (CastRay(ray, length) && !CastSphere(aside, Tolerance, length)) ||
               (CastRay(aside, length) && !CastSphere(ray, Tolerance, length));
    }
  return count;
}
}  // namespace

TEST_CASE("Who hides behind an obstacle or shoots past it can trust its outline") {
  std::map<std::string, float> largest;
  const TestGame names;
  for (const MapDescription& map : Gamemodes::Maps())
    for (const MapThing& thing : Assets::Find<Landscape>(map.name)->things)
      if (thing.solid) largest[thing.shape] = std::max(largest[thing.shape], thing.place.scale.y);
  for (const auto& [shape, scale] : largest) {
    CAPTURE(shape);
    const TestGame game;
    const Model& model = *Assets::Find<Model>(shape);
    Put(model, NearDetail, scale, {});
    Put(model, MiddleDetail, scale, Aside);  // what stops shots
    // Steps of 45 degrees over half a turn; the other half would show the same outlines from
    // behind.
    for (const float heading : {20.f, 65.f, 110.f, 155.f})
      CHECK(RaysThatTellApart(model.bounds, scale, heading) <= 3);  // a few graze facets
  }
}
