// What the other side knows of this robot.
#pragma once
#include "base/clock.h"
#include "base/space.h"
#include "objects/ref.h"

class SceneObject;

struct Spotting {
  bool spotted = false, spottedIn3D = false, spottedByMe = false;
  Vector3 lastSpottedPosition;
  float timeLastSpotted = LongAgo;

  Ref<SceneObject> nameTagTransform;
};
