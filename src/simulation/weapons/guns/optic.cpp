/*
 * Shows a lens or a glint while the scope is active, and in each frame fits one's own lens to the
 * camera.
 */
#include "weapons/guns/optic.h"

#include "core/frame_context.h"
#include "objects/component_entry.h"
#include "picture/particles.h"

COMPONENT(Optic);

void Optic::Created() {
  renderer = Object().AddChild("Lens").Add<Particles>([this](Particles& made) {
    made.effect = isOwn ? "ScopeLens" : "ScopeGlint";
    made.isOnFloor = false;
  });
}

void Optic::LateUpdate() {
  renderer->isShown = active;
  if (!isOwn || !active) return;
  const FrameContext& view = FrameContext::Current();
  renderer->Object().MoveTo(view.cameraPose * Pose{Forward * distanceFromCamera, About(Up, 180)});
  // Half of what the view spans at that distance: 2 away, with a field of 60 degrees, 2 * tan(30)
  // = 1.15.
  renderer->scale = distanceFromCamera * std::tan(view.fieldOfView / 2 / DegreesPerRadian);
}
