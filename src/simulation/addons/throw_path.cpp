/*
 * Draws the flight of a throw by stepping it forward anew each LateUpdate from origin, velocity
 * and gravityMultiplier, and puts a mark where it first meets the map. One path is shared by all
 * who aim and is made on demand by Current. Whether the mark is active also serves as the answer
 * of EndPoint.
 */
#include "addons/throw_path.h"

#include "addons/throwable.h"
#include "camera/camera_manager.h"
#include "objects/component_entry.h"
#include "objects/per_game.h"
#include "objects/scene.h"
#include "physics/cast.h"
#include "physics/world.h"
#include "picture/ribbons.h"
#include "picture/visual.h"

COMPONENT(ThrowPath);

namespace {
struct PathOfMap {
  Ref<ThrowPath> path;  // goes with its scene
};
}  // namespace

ThrowPath& ThrowPath::Current() {
  Ref<ThrowPath>& path = PerGame<PathOfMap>().path;
  // The reference is empty at first and again once the old scene has taken the path with it.
  if (!path) path = Scenes::Active().Add("ThrowPath").Add<ThrowPath>();
  return *path;
}

// Goes by the stored reference and not by Current, which would make a path just to hide it.
void ThrowPath::Hide() {
  if (ThrowPath* path = PerGame<PathOfMap>().path) path->Object().SetActive(false);
}

void ThrowPath::Created() {
  line = Object().Add<LineRibbon>([](LineRibbon& ribbon) {
    ribbon.width = .12f;
    ribbon.widths = Curve({{0, .3f}, {.2f, 1}, {1, 1}});
  });
  mark = Visual::Place("throw_marker", Object());
  mark->Object().SetActive(false);
}

void ThrowPath::Disabled() {
  if (mark) mark->Object().SetActive(false);  // or the next path would begin with the end of this one
}

std::optional<Vector3> ThrowPath::EndPoint() const {
  return mark->Object().IsActive() ? std::optional(mark->Object().Position()) : std::nullopt;
}

void ThrowPath::LateUpdate() {
  constexpr float Step = .05f;
  // 100 steps of .05 seconds follow a throw for 5 seconds; one that hasn't landed by then gets no
  // mark.
  constexpr int MostSteps = 100;
  line->points = {origin};
  std::optional<Hit> landing;
  Vector3 place = origin, speed = velocity;
  for (int i = 0; i < MostSteps && !landing; i++) {
    const Vector3 way = speed * Step;
    landing = CastRay({place, way}, Length(way), {.layers = CameraManager::GeometryRaycastMask()});
    place = landing ? landing->point : place + way;
    line->points.push_back(place);
    // Changed after the move, so the first step is flown at the full starting velocity: at a speed
    // of 40, it is 2 long.
    speed += World::gravity * (Step * Throwable::GravityMultiplier * gravityMultiplier);
  }
  mark->Object().SetActive(landing.has_value());
  if (!landing) return;
  mark->Object().MoveTo({landing->point, Along(Forward, landing->normal)});
  mark->Object().localScale = Vector3{1, 1, 1} * sphereScale;
}
