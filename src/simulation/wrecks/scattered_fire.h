// Burning oil and splinters on the ground round a blast. Robots in it are seen to burn, but it hurts nobody.
#pragma once
#include "base/space.h"

void ScatterFire(Vector3 origin, float maxDistance, int count);  // at most so many, and none above the origin
