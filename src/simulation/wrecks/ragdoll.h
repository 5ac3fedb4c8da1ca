// Limbs that tumble. Those of a living robot remember how they stood, and their twins on its wreck, which
// have the same names, go on from there.
#pragma once
#include "objects/component.h"
#include "objects/update_order.h"

class Joint;
class RigidBody;

class RagdollPart : public Component {
  MEMBERS(RagdollPart);
  static constexpr int order = UpdateOrder::Aids;  // once it has moved
  std::string partName;
  Ref<RigidBody> rigidbody;  // these are a wreck's
  Ref<Joint> joint;
  Ref<RigidBody> connectedBody;  // what the joint ties it to; none for one that hangs on the hull
  Vector3 posLastFrame;
  Rotation rotLastFrame;

  // It sleeps untied until it is there. Pushes from then on count.
  void ResetBody(Vector3 position, Rotation rotation, Vector3 velocity);
  void ResetToStored(RigidBody* hull);
  void LetGo();

 private:
  Vector3 originalPosition;  // within what it is attached to
  Rotation originalRotation;
  Vector3 posToSet, velToSet;
  Rotation rotToSet;

  void Created() override;
  void Enabled() override;
  void LateUpdate() override;
  void Disabled() override;
};

// On a set of them. All are put in place and tied in one
// step, or those that come first would pull at the others.
class Ragdoll : public Component {
  MEMBERS(Ragdoll);
  Ref<RigidBody> bodyParent;  // the hull
  std::vector<Ref<RagdollPart>> parts;
  bool resetNextPhysicsStep = false;

  void LoseHull();

 private:
  void PhysicsStep() override;
};
