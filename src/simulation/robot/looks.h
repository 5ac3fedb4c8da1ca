// Whether and how the robot is seen on this machine.
#pragma once
#include <vector>

#include "base/space.h"
#include "objects/ref.h"

class Figure;
class SceneObject;

struct Looks {
  Ref<Figure> figure;       // its coat and outline
  Color paintOutsideRooms;  // the garage writes it, and calls RefreshCamoEtc

  bool visible = false;  // alive in the world
  bool renderersShown = true, inCameraView = true, inCameraFOVView = true;
  float distanceFromCamera = 0;
  float angleFromCamera = 0;  // degrees from the crosshair
  float closestFireDistance = 1000;

  float opacity = 1;
  bool playerInvisible = false;  // one sees through it

  Ref<SceneObject> destroyedBody;  // its wreck, while it is dead
};
