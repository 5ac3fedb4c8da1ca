// A few rays now and then tell whether walls hide an object from the camera. In doubt it counts as visible.
#pragma once
#include "objects/component.h"

class VisibilityChecker : public Component {
  MEMBERS(VisibilityChecker);
  FIELD(float, timeBetweenVisibilityChecks) = 0.05f;
  FIELD(Vector3, middle){0, 1, 0};  // of what it stands for, within its object
  FIELD(Vector3, size){2, 2, 4};
  bool isVisibleByCamera = true;

 private:
  float timeLastWasVisible = 0, timeLastVisibilityCheck = 0;
  Vector3 posLastUpdate;

  void Enabled() override;
  void Update() override;
  bool IsInSight(const SceneObject& camera, Vector3 lead) const;
};
