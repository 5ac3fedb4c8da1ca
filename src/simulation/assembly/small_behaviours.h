// Small things that templates and pools add to an object.
#pragma once
#include "objects/component.h"
#include "objects/content_call.h"
#include "objects/reference.h"
#include "objects/update_order.h"

// Hides its object a while after each time it was shown.
class GameObjectDecay : public Component {
  MEMBERS(GameObjectDecay);
  FIELD(float, decayTime) = 10;
  void Hide() { Object().SetActive(false); }
  OPERATION(Hide)

 private:
  void Enabled() override;
};

// Tells others that its object is shown.
class EventOnEnable : public Component {
  MEMBERS(EventOnEnable);
  FIELD(ContentCall, onEnableEvent);

 private:
  void Enabled() override { onEnableEvent.Run(Object()); }
};

// For an animation that hides its own object at the end.
class GameobjectAnimatorAdditionals : public Component {
  MEMBERS(GameobjectAnimatorAdditionals);
  void DeactivateGO() { Object().SetActive(false); }
  OPERATION(DeactivateGO)
};

// Stays upright, or unturned about some axes, whatever carries it.
class DontRotate : public Component {
  MEMBERS(DontRotate);
  static constexpr int order = UpdateOrder::Aids;
  FIELD(bool, localX) = true;
  FIELD(bool, localY) = true;
  FIELD(bool, localZ) = true;
  FIELD(bool, flip) = false;
  FIELD(float, lerpSpeed) = 3000;
  FIELD(bool, world) = false;

 private:
  void LateUpdate() override;
};

// Goes where another object is, without hanging on it.
class FollowObject : public Component {
  MEMBERS(FollowObject);
  static constexpr int order = UpdateOrder::Aids;
  FIELD(Ref<SceneObject>, ObjectToFollow);
  FIELD(Vector3, WorldOffset);
  FIELD(Vector3, LocalOffset);
  FIELD(bool, MatchRotation) = false;

 private:
  void LateUpdate() override;
};

// Keeps its object at a place of another, which needn't carry it, or lets it drift.
class FollowFakeChild : public Component {
  MEMBERS(FollowFakeChild);
  static constexpr int order = UpdateOrder::Aids;  // once all that it may follow has moved
  Ref<SceneObject> followParent;

  void Follow(SceneObject& parent, Vector3 localPosition);
  void Follow(Vector3 newVelocity);
  void FollowKeepPrevious(SceneObject& parent);
  void Unfollow();

 private:
  Vector3 followLocalPosition, velocity;

  void Created() override { SetEnabled(false); }
  void LateUpdate() override;
  void Disabled() override { Unfollow(); }
};

// Brings back what has fallen out of the world, before its numbers grow too coarse for the physics.
class FixRigidbodyWhenFarAway : public Component {
  MEMBERS(FixRigidbodyWhenFarAway);

 private:
  void PhysicsStep() override;
};
