// The rotation that a robot off the ground wants to have.
#pragma once
#include "base/space.h"

// Falling: it keeps a share of where its nose points, and lands between level with the ground and upright.
Rotation FallingAttitude(Rotation own, Vector3 groundUp, Vector3 groundForward, float keptForward,
                         float uprightShare);
// On wings: its own heading, the camera's pitch up to a limit, and a bank into the turn.
Rotation WingAttitude(Rotation own, Rotation camera, float yawRate, float steepestPitch);
// Under a rotor: the camera's heading, some of its pitch, and a lean into the turn.
Rotation RotorAttitude(Rotation camera, float yawRate);
