// Sums on the direction of a look. In its angles x is the pitch, positive downwards, and y the yaw.
#pragma once
#include "base/space.h"

class Player;
struct Movement;

Vector3 Wrapped(Vector3 angles);  // each into (-180, 180]
Vector3 SignedEulerOf(Rotation rotation);
Vector3 LookAngles(Vector3 direction);
// In metres across and up: an upended robot is taller than it is long.
Vector2 SizeSeenBy(Rotation view, const Player& robot);

// Eases a look back that has turned further from the robot than its movement part allows.
Vector3 WithinSoftLimits(Vector3 angles, Rotation robot, const Movement& movement, float seconds);

// How far the robot leans to the side for somebody who looks along this yaw. On its roof it counts as level,
// so that rolling over doesn't throw the view round.
float RollSeenFrom(float yaw, Rotation robot);
