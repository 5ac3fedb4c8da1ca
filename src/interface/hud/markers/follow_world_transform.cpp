/*
 * Carries a point from the object's own space through the world onto the view, adding an offset at
 * each stage; without an object the panel stays put.
 */
#include "hud/markers/follow_world_transform.h"

#include "objects/component_entry.h"
#include "widgets/panel.h"

COMPONENT(FollowWorldTransform);

void FollowWorldTransform::Place(const HudView& view) {
  if (!worldTransform) return;
  const Vector3 place = worldTransform->ToWorld({localOffset.x, localOffset.y, 0}) + worldOffset;
  Panel::Of(Object()).position = view.Of(place) + uiOffset;
}
