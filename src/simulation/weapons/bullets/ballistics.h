// The arithmetic of shots: how they fly, how long, and how hard they hit.
#pragma once
#include "base/space.h"

struct Weapon;

constexpr Vector3 BulletGravity{0, -9.81f, 0};

// The same way at any frame rate, so that machines agree and mortars land where they were aimed.
struct Ballistics {
  Vector3 position, velocity;
  Vector3 heading;  // in which a motor pushes
  float speed = 0;  // along that, without the gun's own and the fall
  float age = 0;

  static Ballistics Launch(Vector3 position, Vector3 velocity, Vector3 gunVelocity);
  void Advance(const Weapon& weapon, float seconds);
};

float LifetimeOfShot(const Weapon& weapon, bool isOwn);
float BlastDamage(const Weapon& weapon, float distance);

// The point of the segment that is nearest to the given one.
Vector3 PointDistanceOnLine(Vector3 lineStart, Vector3 lineEnd, Vector3 point);
