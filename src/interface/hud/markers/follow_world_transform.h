// Pins its panel to an object of the world, whatever else is there.
#pragma once
#include "hud/markers/over_view.h"

class FollowWorldTransform : public OverView {
  MEMBERS(FollowWorldTransform);
  FIELD(Ref<SceneObject>, worldTransform);
  FIELD(Vector3, worldOffset);
  FIELD(Vector2, uiOffset);
  FIELD(Vector2, localOffset);  // in the object's own plane

 protected:
  void Place(const HudView& view) override;
};
