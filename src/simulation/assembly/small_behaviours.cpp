#include "assembly/small_behaviours.h"

#include "base/log.h"
#include "objects/component_entry.h"
#include "physics/rigid_body.h"
#include "player/player.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"

COMPONENT(GameObjectDecay);
COMPONENT(FixRigidbodyWhenFarAway);

void GameObjectDecay::Enabled() {
  Cancel(&GameObjectDecay::Hide);
  After(decayTime, &GameObjectDecay::Hide);
}

void FixRigidbodyWhenFarAway::PhysicsStep() {
  const Vector3 place = Object().Position();
  if (Length(place) <= GameSettings::General().rigidbodyMaxDistanceFromWorldCenter) return;
  Log::Warning("Rigidbody ", Object().name,
               " was too far away from world center, resetting position to 0,0,0 (", place.x, ", ", place.y,
               ", ", place.z, ")");
  if (const Player* player = Object().Find<Player>()) Log::Warning("Rigidbody was ", player->profileName);
  Object().MoveTo(Vector3{});
  // With the speed of its fall it would be out again in seconds.
  if (RigidBody* body = Object().Find<RigidBody>()) body->SetVelocity({});
}
