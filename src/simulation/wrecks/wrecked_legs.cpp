/*
 * Turns a set of legs into limbs for a ragdoll: each thigh and shin becomes a WreckPiece with a
 * joint, directly below the set. The set must have a Visual, from which the legs are read one
 * number at a time until none is found.
 */
#include "wrecks/wrecked_legs.h"

#include "assembly/small_behaviours.h"
#include "physics/joint.h"
#include "physics/rigid_body.h"
#include "picture/visual.h"
#include "running_gear/leg.h"
#include "wrecks/burnt_shapes.h"
#include "wrecks/ragdoll.h"
#include "wrecks/wreck_piece.h"

static RigidBody* AddLimb(SceneObject& limb, SceneObject& set, RigidBody* upper, Vector3 axis) {
  constexpr float Bend = 70, Sway = 35;
  limb.AttachTo(set);  // one that hung on another would be moved by it, too
  WreckPiece& piece = limb.Add<WreckPiece>();
  limb.Add<Joint>([&](Joint& joint) {
    joint.other = upper;
    joint.axis = axis;
    joint.lowest = -Bend;
    joint.highest = Bend;
    joint.swing = Sway;
  });
  return piece.body;
}

void PrepareWreckedLegs(SceneObject& set, Vector3 axis) {
  Visual& shape = *set.Find<Visual>();
  for (int number = 0; const std::optional<Leg> leg = Leg::Of(shape, number); number++) {
    // The inner call runs first and gives the thigh's body, which the shin's joint then holds on
    // to.
    AddLimb(leg->Shin(), set, AddLimb(leg->Thigh(), set, nullptr, axis), axis);
    leg->AddRagdollParts(number);
  }
  for (const auto& piece : set.Children())
    if (!piece->Find<WreckPiece>()) piece->Destroy();  // hips stay on the hull
  for (Visual* visual : set.AllBelow<Visual>())
    if (visual->shape) visual->shape = BurntShapeOf(visual->shape);
  set.Add<Ragdoll>();
  set.Add<GameObjectDecay>();
}
