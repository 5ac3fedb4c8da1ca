// What appears often in a fight is made before it begins and used again and
// again: the pieces of wrecks, and what is named here by its type. With all
// of a type in use, the one that was taken longest ago is taken away.
#pragma once
#include <map>

#include "base/enumeration.h"
#include "catalogue/part_types.h"
#include "objects/component.h"
#include "objects/template.h"
#include "sound/sound.h"

struct PlayerCustomizable;

class GameObjectPoolManager : public Component {
 public:
  // Each has its row in the template, so that content can't ask for what nobody has made.
  INNER_ENUMERATION(PooledObjectType, HelicopterBlade, Wings, Flare, IRSmoke, HeliAlien, WingsAlien);
  struct PoolObject {
    MEMBERS(PoolObject);
    FIELD(PooledObjectType, type){};
    FIELD(Asset<Template>, prefab);
    FIELD(bool, deactivateOnAwake) = false;  // so that one that is in use begins anew, too
    FIELD(int, count) = 1;
  };

  MEMBERS(GameObjectPoolManager);
  FIELD(std::vector<PoolObject>, poolObjects);

  FIELD(Asset<Template>, smokeAndFirePrefab);  // on what flies off
  FIELD(Asset<Template>, smokeAndSmallFirePrefab);
  FIELD(Asset<Template>, smokeAndSmallFireAlienPrefab);
  FIELD(std::vector<Asset<Sound>>, impactSounds);  // of heavy wreckage

  // How many pieces are made of each part that is in use.
  FIELD(int, bodyPieces) = 2;
  FIELD(int, wheelPieces) = 4;
  FIELD(int, legPieces) = 4;  // whole sets
  FIELD(int, weaponPieces) = 1;
  FIELD(int, addonPieces) = 1;
  FIELD(int, turretPieces) = 1;

  // Of the map; placed when first asked for where nobody has.
  static GameObjectPoolManager& Current();
  // Active there, as if it were new.
  static SceneObject& Create(PooledObjectType type, Vector3 position, Rotation rotation = {});
  // What is left of a part, hidden and hanging on nothing; none where nothing is.
  static SceneObject* TakePiece(const PlayerCustomizable& part, BodyType body);

 private:
  std::map<PooledObjectType, std::vector<Ref<SceneObject>>> gameObjectLists;  // the one taken last comes last

  void Created() override;
  void Destroyed() override;
  void Fill(const PoolObject& pool);
  void Prepare(PlayerCustomizable& part);
  void Equip(SceneObject& piece, const PlayerCustomizable& part) const;
  int CountOf(const PlayerCustomizable& part) const;
  SceneObject& GetAvailableGameObject(const PoolObject& pool);
};
