// Trails a body, and stays on its side of walls and hills.
#pragma once
#include "objects/component.h"

class ChaseCamera : public Component {
  MEMBERS(ChaseCamera);
  FIELD(Ref<SceneObject>, target);
  FIELD(float, distance) = 8.5f;
  FIELD(float, height) = 2.6f;  // of the point that it looks at
  FIELD(float, pitch) = 10;
  FIELD(float, turnRate) = 4;

  void Follow(SceneObject& body);  // from right behind it, without swinging there

 private:
  float yaw = 0, freeDistance = 0;

  void LateUpdate() override;
  float TargetYaw() const;
};
