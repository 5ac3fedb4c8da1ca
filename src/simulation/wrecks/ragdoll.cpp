/*
 * Hands the pose of living limbs over to those of a wreck. LateUpdate notes where a limb stands;
 * ResetBody stores a pose and speed and leaves the limb asleep and untied; once
 * resetNextPhysicsStep is set, the next physics step places the whole set and ties it.
 */
#include "wrecks/ragdoll.h"

#include "objects/component_entry.h"
#include "physics/joint.h"
#include "physics/rigid_body.h"

COMPONENT(Ragdoll);
COMPONENT(RagdollPart);

void RagdollPart::Created() {
  rigidbody = Object().Find<RigidBody>();
  joint = Object().Find<Joint>();
  originalPosition = Object().local.position;
  originalRotation = Object().local.rotation;
  if (!joint) return;
  // Kept apart, because ResetToStored writes the hull into the joint of a limb that has none.
  connectedBody = joint->other;
  LetGo();
}

void RagdollPart::Enabled() {
  if (!rigidbody) return;
  rigidbody->SetVelocity({});
  rigidbody->SetSpin({});
}

void RagdollPart::LateUpdate() {
  posLastFrame = Object().Position();
  rotLastFrame = Object().WorldRotation();
}

void RagdollPart::Disabled() {
  if (!rigidbody) return;
  // Back to its place within the set, or the next wreck would begin with scattered limbs.
  Object().local = {originalPosition, originalRotation};
  Enabled();
  LetGo();
}

void RagdollPart::LetGo() {
  if (joint) joint->SetEnabled(false);
}

void RagdollPart::ResetBody(Vector3 position, Rotation rotation, Vector3 velocity) {
  if (!rigidbody) return;
  posToSet = position;
  rotToSet = rotation;
  velToSet = velocity;
  rigidbody->Sleep();
  LetGo();
}

void RagdollPart::ResetToStored(RigidBody* hull) {
  if (!rigidbody) return;
  rigidbody->Place({posToSet, rotToSet});
  rigidbody->SetVelocity(velToSet);
  rigidbody->SetSpin({});
  RigidBody* upper = connectedBody ? connectedBody.Get() : hull;
  if (!joint || !upper) return;
  joint->other = upper;
  joint->SetEnabled(true);
}

void Ragdoll::PhysicsStep() {
  if (!std::exchange(resetNextPhysicsStep, false)) return;
  for (RagdollPart* part : parts)
    if (part) part->ResetToStored(bodyParent);
}

void Ragdoll::LoseHull() {
  bodyParent = nullptr;
  // Limbs tied to other limbs stay together.
  for (RagdollPart* part : parts)
    if (part && !part->connectedBody) part->LetGo();
}
