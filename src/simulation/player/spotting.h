// What the other side knows of this robot.
#pragma once
#include "base/space.h"
#include "objects/ref.h"

class SceneObject;

struct Spotting {
  bool spotted = false, spottedIn3D = false, spottedByMe = false;
  Vector3 lastSpottedPosition;
  float timeLastSpotted = -100;

  Ref<SceneObject> nameTagTransform;
};
