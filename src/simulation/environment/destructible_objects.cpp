#include "environment/destructible_objects.h"

#include "base/log.h"
#include "catalogue/weapon.h"
#include "environment/destructible_object.h"
#include "match/match_manager.h"
#include "network/rooms/room_client.h"
#include "objects/component_entry.h"
#include "physics/collider.h"
#include "picture/ground.h"
#include "picture/visual.h"
#include "robot/player.h"
#include "weapons/bullets/bullet.h"

COMPONENT(DestructibleObjects);

static void TakeHit(const BulletHit& end) {
  constexpr float OfBlast = 100, OfBullet = 20;
  if (!end.isReported || !end.hit.collider) return;
  if (auto* prop = end.hit.collider->Object().FindAbove<DestructibleObject>())
    prop->GotHit(end.weapon.explosive ? OfBlast : OfBullet);
}

void DestructibleObjects::Created() {
  Instance = *this;
  Bullet::struck.Subscribe(*this, TakeHit);
  MatchManager::playerJoined.Subscribe(*this, &DestructibleObjects::SendPlayerUpdatedObjects);
  PlaceLooseThings();
}

// Their place in the map's list tells them apart, as it is the same on every machine.
void DestructibleObjects::PlaceLooseThings() {
  const Ground* ground = Object().Find<Ground>();
  if (!ground || !ground->map) return;
  int id = 0;
  for (const MapThing& thing : ground->map->things) {
    id++;
    const Asset<Template> prop =
        ground->IsLoose(thing) ? Assets::Find<Template>("props/" + thing.shape) : nullptr;
    if (!prop) continue;
    prop->PlaceUnder(Object(), [&](SceneObject& object) {
      object.MoveTo(thing.place.pose);
      object.localScale = thing.place.scale;
      object.Find<DestructibleObject>()->objectID = id;
      if (!thing.paint.empty()) object.Find<Visual>()->coat = Coat{.paint = thing.paint};
    });
  }
}

void DestructibleObjects::FirstFrame() {
  if (RoomClient::IsMaster())
    CallAll<&DestructibleObjects::UpdateDestructibleObjects>(GetDestructibleObjectsArray());
}

void DestructibleObjects::Register(DestructibleObject& prop) {
  Ref<DestructibleObject>& known = destructibleObjects[prop.objectID];
  if (known) {
    const Vector3 place = known->Object().Position();
    return Log::Warning("DUPLICATE DESTRUCTIBLE OBJECT ID FOUND ", prop.objectID, " (", Fixed(place.x, 1),
                        ", ", Fixed(place.y, 1), ", ", Fixed(place.z, 1), ")");
  }
  known = prop;
}

std::vector<int> DestructibleObjects::GetDestructibleObjectsArray() const {
  std::vector<int> standing;
  for (const auto& [id, prop] : destructibleObjects)
    if (prop && prop->Object().IsActiveInScene()) standing.push_back(id);
  return standing;
}

void DestructibleObjects::DestroyedDestructibleObject(const DestructibleObject& prop) {
  // The others would hear of it on the next map, where the number is another prop's.
  if (MatchManager::Instance && MatchManager::Instance->goingToLoadNextMap)
    return RpcDestructibleObjectDestroyed(prop.objectID);
  CallAll<&DestructibleObjects::RpcDestructibleObjectDestroyed>(prop.objectID);
}

void DestructibleObjects::SendPlayerUpdatedObjects(Player& newcomer) {
  if (RoomClient::IsMaster() && !newcomer.IsSimulatedHere())
    CallMember<&DestructibleObjects::UpdateDestructibleObjects>(newcomer.playerID,
                                                                GetDestructibleObjectsArray());
}

void DestructibleObjects::RpcDestructibleObjectDestroyed(int objectID) {
  const auto found = destructibleObjects.find(objectID);
  if (found == destructibleObjects.end() || !found->second)
    return Log::WarnOnce("Destructible object of ", objectID, " not found");
  DestructibleObject& prop = *found->second;
  if (prop.destroyed || !prop.Object().IsActive()) return;  // two may break it at once
  prop.Destroyed(defaultDestructionEffectTemplate);
  propBroken.Raise();
}

void DestructibleObjects::UpdateDestructibleObjects(std::vector<int> objectsRemaining) {
  for (const auto& [id, prop] : destructibleObjects) {
    if (!prop) continue;
    // The list may be older than the news that one is broken.
    const bool stands = !prop->destroyed && std::ranges::count(objectsRemaining, id) > 0;
    prop->Object().SetActive(stands);
    if (!stands) prop->TellOthers();
  }
}
