// Which way a robot faces, in degrees that grow to the right.
#pragma once
#include "base/space.h"

// From the world's forward. It goes by the axle, so that it holds while the nose points straight up.
float HeadingOf(Rotation rotation);
Rotation LevelYaw(Rotation rotation);  // without its pitch and roll
// How far something must turn about its own upright axis to face where the camera faces.
float GetSteerFromCamera(Rotation toRot, Rotation cameraRot);
// A heading within the robot's own plane: 0 faces the world's right, 90 its forward.
float GetSteerAngleIndependent(Rotation rotation);
