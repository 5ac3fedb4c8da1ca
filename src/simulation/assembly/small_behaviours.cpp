/*
 * Small independent components that hide, turn or move the object they are on. Those that follow
 * or stay upright work in LateUpdate and set the pose anew each frame, while the check for
 * distance runs with the physics. FollowFakeChild sleeps from its creation until a Follow call
 * enables it, and forgets its target when disabled.
 */
#include "assembly/small_behaviours.h"

#include "base/clock.h"
#include "base/easing.h"
#include "base/log.h"
#include "objects/component_entry.h"
#include "physics/rigid_body.h"
#include "robot/player.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"

COMPONENT(DontRotate);
COMPONENT(EventOnEnable);
COMPONENT(FollowFakeChild);
COMPONENT(FollowObject);
COMPONENT(GameObjectDecay);
COMPONENT(GameobjectAnimatorAdditionals);
COMPONENT(FixRigidbodyWhenFarAway);

void GameObjectDecay::Enabled() {
  // Each showing starts the full time again: shown at 0 and again at 6 seconds, with a decayTime
  // of 10, it hides at 16.
  Cancel(&GameObjectDecay::Hide);
  After(decayTime, &GameObjectDecay::Hide);
}

void DontRotate::LateUpdate() {
  if (world) return Object().TurnTo({});
  // Kept from before the turn below, which overwrites it; the blend starts from here.
  const Rotation before = Object().local.rotation;
  Object().TurnTo({});
  // Once it is upright in the world, the local angles are what undoes the carrier's turn. Axes set
  // to 0 turn with the carrier again: under a yaw of 30 degrees, localY gives -30 and holds still,
  // without it 0.
  Vector3 angles = EulerOf(Object().local.rotation);
  angles = {localX ? angles.x : 0, localY ? angles.y : 0, localZ ? angles.z : 0};
  Object().local.rotation =
      flip ? Blend(before, Euler(-angles), Clamp01(Clock::FrameTime() * lerpSpeed)) : Euler(angles);
}

void FollowObject::LateUpdate() {
  if (!ObjectToFollow) return;
  const Pose target = ObjectToFollow->World();
  // WorldOffset keeps its direction, while LocalOffset turns with the target.
  const Vector3 place = target.position + WorldOffset + target.rotation * LocalOffset;
  MatchRotation ? Object().MoveTo(Pose{place, ObjectToFollow->local.rotation}) : Object().MoveTo(place);
}

void FollowFakeChild::Follow(SceneObject& parent, Vector3 localPosition) {
  SetEnabled(true);
  followParent = parent;
  followLocalPosition = localPosition;
  velocity = {};
}

void FollowFakeChild::Follow(Vector3 newVelocity) {
  SetEnabled(true);
  followParent = nullptr;
  velocity = newVelocity;
}

// Reuses the local place of an earlier Follow, and doesn't enable the component itself.
void FollowFakeChild::FollowKeepPrevious(SceneObject& parent) {
  followParent = parent;
  velocity = {};
}

void FollowFakeChild::Unfollow() {
  followParent = nullptr;
  velocity = {};
}

void FollowFakeChild::LateUpdate() {
  const Vector3 place = followParent ? followParent->ToWorld(followLocalPosition) : Object().Position();
  // One sum serves both cases: following a parent sets the velocity to zero, and drifting has no
  // parent.
  Object().MoveTo(place + velocity * Clock::FrameTime());
}

void FixRigidbodyWhenFarAway::PhysicsStep() {
  const Vector3 place = Object().Position();
  if (Length(place) <= GameSettings::General().rigidbodyMaxDistanceFromWorldCenter) return;
  // A peer may claim such a place all the time, a little further off each time.
  Log::WarnOnce("Rigidbody ", Object().name,
                " was too far away from world center, resetting position to 0,0,0");
  if (const Player* player = Object().Find<Player>()) Log::WarnOnce("Rigidbody was ", player->profileName);
  Object().MoveTo(Vector3{});
  // With the speed of its fall it would be out again in seconds.
  if (RigidBody* body = Object().Find<RigidBody>()) body->SetVelocity({});
}
