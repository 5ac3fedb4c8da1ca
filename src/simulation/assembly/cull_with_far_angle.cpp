#include "assembly/cull_with_far_angle.h"

#include "base/clock.h"
#include "objects/component_entry.h"
#include "robot/player.h"

COMPONENT(CullWithFarAngleFromCamera);

void CullWithFarAngleFromCamera::RefreshPlayer() {
  player = Object().FindAbove<Player>();
  if (player && (player->isMine || player->isCustomizationPlayer)) player = nullptr;
}

void CullWithFarAngleFromCamera::Update() {
  constexpr float Interval = 0.1f;
  if (!player || Clock::Since(timeLastChecked) <= Interval) return;
  timeLastChecked = Clock::Now();
  const bool isWorthIt = player->angleFromCamera < minAngleFromCameraToCull ||
                         player->distanceFromCamera < minDistanceFromCameraToCull;
  for (SceneObject* object : renderers)
    if (object) object->SetActive(isWorthIt);
}
