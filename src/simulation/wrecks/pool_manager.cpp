// Has the wrecks of all parts ready when a match begins: loading one in the frame of a death would be seen.
#include <ranges>

#include "assembly/instantiation_pool.h"
#include "catalogue/body.h"
#include "catalogue/player_customizables.h"
#include "effects/particle_systems_manager.h"
#include "objects/component_entry.h"
#include "picture/model.h"
#include "wrecks/burnt_copy.h"

class GameObjectPoolManager : public Component {
  MEMBERS(GameObjectPoolManager);

 private:
  // Wings, blades and legs: a wreck takes over the robot's own and gives them these shapes.
  std::vector<Asset<Model>> burntPieces;
  std::vector<Asset<Model>> lostParts;  // guns and addons, which lie about as they are

  static auto PartsInUse(CustomizationType kind) {
    return PlayerCustomizables::All(kind) | std::views::filter(&PlayerCustomizable::enabledForUse);
  }

  static void FillPool(const std::string& shape, size_t copies) {
    if (!shape.empty()) GameObjectInstantiationPool::FillPool(shape, copies);
  }

  static void InitPooledObjects(const PlayerCustomizable& part, size_t copies) {
    FillPool(part.destroyedObjectPrefab.empty() ? part.objectPrefab : part.destroyedObjectPrefab, copies);
    for (const CustomObjectPrefab& row : part.customObjectPrefabs)
      FillPool(part.GetWreckPrefab(row.bodyType), copies);
  }

  void LoadLostParts(CustomizationType kind) {
    for (const PlayerCustomizable* part : PartsInUse(kind))
      if (!part->objectPrefab.empty()) lostParts.push_back(Assets::Find<Model>(part->objectPrefab));
  }

  void LoadBurntPieces(const std::string& shape) {
    const Asset<Model> whole = Assets::Find<Model>(shape);
    if (!whole) return;
    for (const ModelPiece& piece : whole->pieces) {
      if (Asset<Model> burnt = Assets::Find<Model>(BurntShapeOf(piece.model))) burntPieces.push_back(burnt);
      LoadBurntPieces(piece.model);
    }
  }

  void Created() override {
    if (!ParticleSystemsManager::HasAudience()) return;
    for (const PlayerCustomizable* part : PartsInUse(CustomizationType::Body)) {
      InitPooledObjects(*part, 2);
      FillPool(BareWreckOf(static_cast<const Body&>(*part)), 1);
    }
    for (const PlayerCustomizable* part : PartsInUse(CustomizationType::Turret)) InitPooledObjects(*part, 1);
    LoadLostParts(CustomizationType::Weapon);
    LoadLostParts(CustomizationType::Addon);
    for (const PlayerCustomizable* part : PartsInUse(CustomizationType::Movement)) {
      if (!part->destroyedObjectPrefab.empty())
        burntPieces.push_back(Assets::Find<Model>(part->destroyedObjectPrefab));
      LoadBurntPieces(part->objectPrefab);
    }
  }
};
COMPONENT(GameObjectPoolManager);
