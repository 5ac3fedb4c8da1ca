// Inside of physics: keeps which colliders touch from step to step, and tells the listeners.
#pragma once
#include <array>

#include "physics/collider.h"
#include "physics/contact.h"

struct TouchingPair {
  Ref<Collider> a, b;
  bool isTrigger = false;
  std::array<ContactPoint, 4> points{};  // as a sees them
  size_t pointCount = 0;
  Vector3 relativeVelocity;
  float impulse = 0, depth = 0;
};

class Touches {
 public:
  static void Add(const TouchingPair& pair);
  static void FindTriggered();
  static void Subscribe();  // ends the step
};
