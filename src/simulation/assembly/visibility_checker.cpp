#include "assembly/visibility_checker.h"

#include "base/clock.h"
#include "base/random.h"
#include "objects/component_entry.h"
#include "physics/cast.h"
#include "picture/camera.h"

COMPONENT(VisibilityChecker);

namespace {
constexpr float RestAfterSighting = 0.2f, StaysVisibleFor = 0.3f;
constexpr float LongestLead = 4;  // metres; a respawn is no speed
}  // namespace

void VisibilityChecker::Enabled() {
  isVisibleByCamera = true;
  timeLastWasVisible = Clock::Now();
  posLastUpdate = Object().Position();
}

void VisibilityChecker::Update() {
  const Camera* camera = Camera::Main();
  const float now = Clock::Now();
  if (!camera) isVisibleByCamera = true;
  if (!camera || now - timeLastVisibilityCheck < timeBetweenVisibilityChecks ||
      now - timeLastWasVisible <= RestAfterSighting)
    return;

  // It must be drawn before it comes round the corner, so the rays go to where it is about to be.
  const Vector3 way = Object().Position() - std::exchange(posLastUpdate, Object().Position());
  timeLastVisibilityCheck = now;
  if (IsInSight(camera->Object(), Unit(way) * std::min(2 * Length(way), LongestLead)))
    timeLastWasVisible = now;
  isVisibleByCamera = now - timeLastWasVisible < StaysVisibleFor;
}

bool VisibilityChecker::IsInSight(const SceneObject& camera, Vector3 lead) const {
  const Vector3 eye = camera.Position(), here = Object().ToWorld(middle), ahead = here + lead;
  if (Dot(ahead - eye, camera.Ahead()) < 0 || IsWayClear(eye, ahead) || IsWayClear(ahead, eye)) return true;

  // What shows first over a ridge or beside a wall is a top corner, as the camera sees it.
  const Vector3 across = Unit(Cross(Up, here - eye)) * (std::max(size.x, size.z) / 2),
                top = here + Up * (size.y / 2);
  const Vector3 anywhere = Object().ToWorld(middle + Scale(size / 2, Chance().InSphere()));
  return IsWayClear(eye, top + across) || IsWayClear(eye, top - across) || IsWayClear(eye, anywhere);
}
