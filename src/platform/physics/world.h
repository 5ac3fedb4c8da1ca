// Steps everything that is solid.
#pragma once
#include "base/space.h"

class RigidBody;

class World {
 public:
  static constexpr Vector3 UsualGravity{0, -9.8f, 0};
  static inline Vector3 gravity = UsualGravity;
  static inline bool stepsByItself = true;

  static void Step(float seconds);  // by the frame loop or by hand; contacts are told within it
  static void TakeUpChanges();      // of fixed colliders; all others are followed anyway
  static void Reset();              // the settings above, for the next game

  // For the frame loop: puts the objects of interpolated bodies
  // at this share of the way between the last two steps.
  static void ShowBodies(float stepShare);

 private:
  friend class RigidBody;
  static void Enter(RigidBody& body);  // again when it has another parent
  static void Leave(RigidBody& body);
};
