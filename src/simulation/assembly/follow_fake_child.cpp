/*
 * Moves its object in LateUpdate, either to a point fixed in the space of the followed parent or
 * along a constant velocity; each Follow clears the other's state, so that only one of the two is
 * in force.
 */
#include "assembly/follow_fake_child.h"

#include "base/clock.h"
#include "objects/component_entry.h"

COMPONENT(FollowFakeChild);

void FollowFakeChild::Follow(SceneObject& parent, Vector3 localPosition) {
  followParent = parent;
  followLocalPosition = localPosition;
  // With no velocity left over, the effect stays where it is once the parent is gone.
  velocity = {};
}

void FollowFakeChild::Follow(Vector3 newVelocity) {
  followParent = nullptr;
  velocity = newVelocity;
}

void FollowFakeChild::FollowKeepPrevious(SceneObject& parent) {
  if (followParent.WasSet()) Follow(parent, followLocalPosition);
}

void FollowFakeChild::Unfollow() {
  Follow(Vector3{});
}

void FollowFakeChild::LateUpdate() {
  if (followParent)
    Object().MoveTo(followParent->ToWorld(followLocalPosition));
  else if (velocity != Vector3{})
    Object().MoveTo(Object().Position() + velocity * Clock::FrameTime());
}
