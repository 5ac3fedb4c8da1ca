#include "assembly/hide_when_invisible.h"

#include "assembly/visibility_checker.h"
#include "objects/component_entry.h"
#include "picture/display.h"
#include "picture/visual.h"
#include "player/player.h"

COMPONENT(HideWhenInvisible);

void HideWhenInvisible::Created() {
  player = Object().FindAbove<Player>();
  if (!Display::IsOpen()) return;
  visibilityChecker = Object().Find<VisibilityChecker>();
  if (!visibilityChecker) visibilityChecker = Object().Add<VisibilityChecker>();
}

void HideWhenInvisible::LateUpdate() {
  if (!visibilityChecker) return;
  const bool isGone =
      showOnlyWhenPlayerAlive && player && !player->IsAlive() && !player->isCustomizationPlayer;
  const bool isShown = visibilityChecker->isVisibleByCamera && !isGone;
  if (isShown == hidden.empty()) return;
  if (isShown) {
    for (Visual* visual : std::exchange(hidden, {}))
      if (visual) visual->SetEnabled(true);
    return;
  }
  for (Visual* visual : Object().AllBelow<Visual>()) {
    if (!visual->IsEnabled()) continue;
    visual->SetEnabled(false);
    hidden.push_back(visual);
  }
}
