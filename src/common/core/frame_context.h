// What many things ask in every frame and one thing knows: where the view is, and which map is loaded.
#pragma once
#include "base/space.h"

struct FrameContext {
  // Written by the camera in use once it is placed.
  Pose cameraPose;
  float fieldOfView = 60;

  // Written by whoever switches scenes.
  int mapNumber = 0;  // goes up with every map, so that what belongs to an earlier one can be told apart
  bool isLoading = false;

  static FrameContext& Current();
};
