/*
 * Finds the nearest front-facing triangle that a ray meets on a robot's worn parts, and turns an
 * ornament to stand there. SurfaceOn passes one Nearest through all slots, Meet narrows it
 * triangle by triangle, and the slot that narrowed it last is the answer.
 */
#include "menus/garage/robot_surface.h"

#include "assembly/player_customization.h"
#include "physics/collision_shape.h"
#include "picture/visual.h"
#include "robot/player.h"

namespace {
struct Nearest {
  float distance = INFINITY;
  Vector3 normal;
};

// Two-sided surfaces count from their front only, as everything else. The ray keeps its length within the
// shape, so distances compare whatever its scale.
void Meet(const Ray& ray, const Visual& visual, Nearest& nearest) {
  const SceneObject& object = visual.Object();
  const Vector3 start = object.ToLocal(ray.start);
  const Ray within{start, object.ToLocal(ray.start + ray.direction) - start};
  const auto& [vertices, indices] = visual.shape->levels[MiddleDetail];
  // Vertices left over after the last full triple are ignored.
  for (size_t i = 0; i + 2 < indices.size(); i += 3) {
    const CollisionTriangle triangle{vertices[indices[i]].place, vertices[indices[i + 1]].place,
                                     vertices[indices[i + 2]].place};
    const std::optional<float> distance = triangle.Crossing(within);
    // On equal distances the earlier triangle stays.
    if (!distance || *distance >= nearest.distance) continue;
    const Vector3 normal = triangle.Normal();
    if (Dot(normal, within.direction) < 0) nearest = {*distance, Unit(object.WorldRotation() * normal)};
  }
}
}  // namespace

std::optional<SurfacePoint> SurfaceOn(const Player& robot, const Ray& ray) {
  std::optional<SurfacePoint> surface;
  Nearest nearest;
  for (CustomizedPart* slot : robot.playerCustomization->Slots()) {
    if (!slot->spawnedObject) continue;
    // Compared after the slot's visuals are done, so a slot that is hit farther away doesn't
    // replace the one in front.
    const float before = nearest.distance;
    for (const Visual* visual : slot->spawnedObject->AllBelow<Visual>())
      if (visual->shape && visual->IsEnabled()) Meet(ray, *visual, nearest);  // not a stowed gun
    if (nearest.distance < before) surface = {slot, ray.At(nearest.distance), nearest.normal};
  }
  return surface;
}

Rotation StandingOn(Vector3 normal, const Player& robot) {
  // On a nose or a back the direction ahead nearly vanishes in the surface. Below 0.1, about 6
  // degrees from the normal for a unit vector, the robot's upward direction takes its place.
  const Vector3 front = OnPlane(robot.Object().Ahead(), normal);
  return Along(Length(front) > 0.1f ? front : OnPlane(robot.Object().Above(), normal), normal);
}
