#include "menus/garage/robot_surface.h"

#include "assembly/player_customization.h"
#include "picture/visual.h"
#include "player/player.h"

namespace {
struct Nearest {
  float distance = INFINITY;
  Vector3 normal;
};

// Two-sided surfaces count from their front only, as everything else.
void Meet(const Ray& ray, Vector3 a, Vector3 b, Vector3 c, Nearest& nearest) {
  const Vector3 ab = b - a, ac = c - a, across = Cross(ray.direction, ac);
  const float area = Dot(ab, across);
  const Vector3 normal = Cross(ab, ac);
  if (area == 0 || Dot(normal, ray.direction) >= 0) return;
  const Vector3 fromA = ray.start - a, turned = Cross(fromA, ab);
  const float u = Dot(fromA, across) / area, v = Dot(ray.direction, turned) / area;
  const float distance = Dot(ac, turned) / area;
  if (u < 0 || v < 0 || u + v > 1 || distance <= 0 || distance >= nearest.distance) return;
  nearest = {distance, normal};
}

// The ray keeps its length within the shape, so distances compare whatever its scale.
void Meet(const Ray& ray, const Visual& visual, Nearest& nearest) {
  const SceneObject& object = visual.Object();
  const Vector3 start = object.ToLocal(ray.start);
  const Ray within{start, object.ToLocal(ray.start + ray.direction) - start};
  const ModelSkin skin = visual.shape->Skin();
  Nearest found{nearest.distance, {}};
  for (size_t i = 0; i + 2 < skin.indices.size(); i += 3)
    Meet(within, skin.corners[skin.indices[i]], skin.corners[skin.indices[i + 1]],
         skin.corners[skin.indices[i + 2]], found);
  if (found.distance < nearest.distance)
    nearest = {found.distance, Unit(object.WorldRotation() * Unit(found.normal))};
}
}  // namespace

std::optional<SurfacePoint> SurfaceOn(const Player& robot, const Ray& ray) {
  std::optional<SurfacePoint> surface;
  Nearest nearest;
  for (CustomizedPart* slot : robot.playerCustomization->Slots()) {
    if (!slot->spawnedObject) continue;
    const float before = nearest.distance;
    for (const Visual* visual : slot->spawnedObject->AllBelow<Visual>())
      if (visual->shape) Meet(ray, *visual, nearest);
    if (nearest.distance < before) surface = {slot, ray.At(nearest.distance), nearest.normal};
  }
  return surface;
}
