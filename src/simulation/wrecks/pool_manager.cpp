// Has the wrecks of all parts ready when a match begins: loading one in the frame of a death would be seen.
#include "assembly/instantiation_pool.h"
#include "catalogue/player_customizables.h"
#include "effects/particle_systems_manager.h"
#include "objects/component_entry.h"

class GameObjectPoolManager : public Component {
  MEMBERS(GameObjectPoolManager);

 private:
  static void InitPooledObjects(CustomizationType kind, size_t copies) {
    for (const PlayerCustomizable* part : PlayerCustomizables::All(kind))
      if (part->enabledForUse && !part->destroyedObjectPrefab.empty())
        GameObjectInstantiationPool::FillPool(part->destroyedObjectPrefab, copies);
  }

  void Created() override {
    if (!ParticleSystemsManager::HasAudience()) return;
    InitPooledObjects(CustomizationType::Body, 2);
    InitPooledObjects(CustomizationType::Movement, 4);
    InitPooledObjects(CustomizationType::Turret, 1);
  }
};
COMPONENT(GameObjectPoolManager);
