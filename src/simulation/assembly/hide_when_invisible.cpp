/*
 * Switches off the visuals of its object while the VisibilityChecker reports it unseen or, where
 * so set, while its player is dead. The list of hidden components doubles as the state: empty
 * means shown, and LateUpdate acts only when that differs from what is wanted.
 */
#include "assembly/hide_when_invisible.h"

#include "assembly/visibility_checker.h"
#include "objects/component_entry.h"
#include "picture/display.h"
#include "picture/visual.h"
#include "robot/player.h"

COMPONENT(HideWhenInvisible);

void HideWhenInvisible::Created() {
  player = Object().FindAbove<Player>();
  // Without a display no checker is looked up, and LateUpdate returns at once.
  if (!Display::IsOpen()) return;
  visibilityChecker = Object().Find<VisibilityChecker>();
  if (!visibilityChecker) visibilityChecker = Object().Add<VisibilityChecker>();
}

void HideWhenInvisible::LateUpdate() {
  if (!visibilityChecker) return;
  const bool isGone =
      showOnlyWhenPlayerAlive && player && !player->IsAlive() && !player->isCustomizationPlayer;
  const bool isShown = visibilityChecker->isVisibleByCamera && !isGone;
  // If nothing was found to hide, the list stays empty and the search runs again in the next
  // frame.
  if (isShown == hidden.empty()) return;
  if (isShown) return Show();
  if (autoFindRenderers)
    Object().Walk(Which::Active, [this](SceneObject& object) {
      Hide(object);
      return false;
    });
  for (SceneObject* object : renderers)
    if (object) Hide(*object);
}

void HideWhenInvisible::Show() {
  for (Component* visual : std::exchange(hidden, {}))
    if (visual) visual->SetEnabled(true);
}

void HideWhenInvisible::Hide(SceneObject& object) {
  for (const auto& component : object.Components()) {
    const bool isSeen = dynamic_cast<Visual*>(component.get()) || dynamic_cast<MeshVisual*>(component.get());
    // What is off already is not recorded, so Show leaves it off.
    if (!isSeen || !component->IsEnabled()) continue;
    component->SetEnabled(false);
    hidden.push_back(*component);
  }
}
