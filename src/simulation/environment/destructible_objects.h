// The props of a map that can break: the obstacles of the Ground beside it that are loose, and whatever else
// stands there as a DestructibleObject.
#pragma once
#include <map>

#include "base/event.h"
#include "network/rooms/network_view.h"
#include "objects/template.h"

class DestructibleObject;
class Player;

class DestructibleObjects : public NetworkComponent {
  MEMBERS(DestructibleObjects);
  static inline Ref<DestructibleObjects> Instance;           // of the map
  static inline Event<> propBroken;                          // on every machine
  FIELD(Asset<Template>, defaultDestructionEffectTemplate);  // the dust of those that leave nothing else

  std::map<int, Ref<DestructibleObject>> destructibleObjects;  // by their objectID

  void Register(DestructibleObject& prop);
  std::vector<int> GetDestructibleObjectsArray() const;  // that still stand
  void DestroyedDestructibleObject(const DestructibleObject& prop);
  void SendPlayerUpdatedObjects(Player& newcomer);  // by the master

  void RpcDestructibleObjectDestroyed(int objectID);
  REMOTE(RpcDestructibleObjectDestroyed)
  void UpdateDestructibleObjects(std::vector<int> objectsRemaining);
  REMOTE(UpdateDestructibleObjects)

 private:
  void Created() override;
  void FirstFrame() override;
  void PlaceLooseThings();
};
