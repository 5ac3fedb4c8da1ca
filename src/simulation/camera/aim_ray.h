// Where the crosshair rests, and what lies under it. It is not in the middle: the robot would hide its aim.
#pragma once
#include "base/space.h"

Vector2 CrosshairRestPosition();  // pixels from the lower left

// Through that point, as the camera on the screen stands in this moment.
Ray CrosshairRay();
Ray CrosshairRay(const Pose& camera, float fieldOfView);

// Pitch and yaw of that ray against the camera's own axis.
Vector3 AngleOffsetFromScreenCenter(float fieldOfView);
// The same between a look and its aim: nothing while the camera turns itself round the crosshair.
Vector3 AngleOffsetFromLook();
// Turns a camera that looks along its aim, so that the crosshair lies on the aim at this field of view.
Rotation CrosshairCentering(float fieldOfView);
