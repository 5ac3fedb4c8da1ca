// Keeps a pooled effect with a moving part without being its child, so that it outlives the part.
#pragma once
#include "objects/component.h"

class FollowFakeChild : public Component {
  MEMBERS(FollowFakeChild);
  void Follow(SceneObject& parent, Vector3 localPosition);
  void Follow(Vector3 newVelocity);              // drifts instead
  void FollowKeepPrevious(SceneObject& parent);  // the same place on another, such as the wreck
  void Unfollow();                               // also whenever it is hidden

 private:
  Ref<SceneObject> followParent;
  Vector3 followLocalPosition, velocity;

  void LateUpdate() override;
  void Disabled() override { Unfollow(); }
};
