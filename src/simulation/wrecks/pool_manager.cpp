/*
 * Keeps wreck pieces and effects ready, so that little has to be made during a fight. Pieces of a
 * part are listed on that part, filled by Prepare and handed out by TakePiece; the named types are
 * listed here, filled by Fill and handed out by Create. With an audience both are filled at the
 * start, otherwise when first asked for. An object is switched off and cleaned up before it serves
 * again; TakePiece leaves it hidden for the caller to place, Create shows it at once.
 */
#include "wrecks/pool_manager.h"

#include "base/text.h"
#include "catalogue/movement.h"
#include "catalogue/player_customizables.h"
#include "catalogue/pooled_object.h"
#include "effects/particle_systems_manager.h"
#include "objects/component_entry.h"
#include "objects/layers.h"
#include "objects/per_game.h"
#include "wrecks/destroyed_part.h"
#include "wrecks/wreck_piece.h"
#include "wrecks/wrecked_legs.h"

COMPONENT(GameObjectPoolManager);

namespace {
constexpr auto KindsWithPieces = {CustomizationType::Body, CustomizationType::Movement,
                                  CustomizationType::Weapon, CustomizationType::Addon,
                                  CustomizationType::Turret};
Ref<GameObjectPoolManager>& OfThisMap() {
  return PerGame<Ref<GameObjectPoolManager>>();
}
}  // namespace

GameObjectPoolManager& GameObjectPoolManager::Current() {
  // Placing the template has to run Created, which enters the manager here; the next line counts
  // on that.
  if (!OfThisMap()) Assets::Find<Template>("PoolManager")->Place({});
  return *OfThisMap();
}

// Where nobody watches, pieces are made when the first robot with that part is destroyed: few ever are.
void GameObjectPoolManager::Created() {
  OfThisMap() = this;
  if (!ParticleSystemsManager::HasAudience()) return;
  for (const PoolObject& pool : poolObjects) Fill(pool);
  for (const CustomizationType kind : KindsWithPieces)
    for (PlayerCustomizable* part : PlayerCustomizables::All(kind))
      if (part->enabledForUse) Prepare(*part);
}

// The lists sit on the parts of the catalogue, not on this manager, and must not keep pieces made
// for a map that is gone. An empty list is also what makes TakePiece prepare a part anew.
void GameObjectPoolManager::Destroyed() {
  for (const CustomizationType kind : KindsWithPieces)
    for (PlayerCustomizable* part : PlayerCustomizables::All(kind)) part->pooledDestroyedObjects.clear();
}

int GameObjectPoolManager::CountOf(const PlayerCustomizable& part) const {
  switch (part.customizationType) {
    case CustomizationType::Body:
      return bodyPieces;
    case CustomizationType::Movement: {
      const auto& movement = static_cast<const Movement&>(part);
      if (movement.tracks) return 0;  // they stay on the hull
      return movement.legs ? legPieces : wheelPieces;
    }
    case CustomizationType::Weapon:
      return weaponPieces;
    case CustomizationType::Addon:
      return addonPieces;
    default:
      return turretPieces;
  }
}

void GameObjectPoolManager::Prepare(PlayerCustomizable& part) {
  part.InitPooledObjects(CountOf(part), Object());
  for (const auto& [key, pieces] : part.pooledDestroyedObjects)
    for (SceneObject* piece : pieces) {
      piece->layer = Layers::Number("DestroyedPart");
      piece->SetActive(true);  // so that all is set up before its first use
      Equip(*piece, part);
      piece->SetActive(false);
    }
}

// What is added here is what the builder of wrecks later looks for: hulls, wheels and turrets get
// a WreckPiece, hulls a DestroyedPart as well, and legs are set up limb by limb.
void GameObjectPoolManager::Equip(SceneObject& piece, const PlayerCustomizable& part) const {
  using enum CustomizationType;
  if (part.customizationType == Weapon || part.customizationType == Addon)
    return;  // falls and lies as what it becomes then
  if (part.customizationType == Movement)
    if (const auto& movement = static_cast<const struct Movement&>(part); movement.legs)
      // A spider's point to the side.
      return PrepareWreckedLegs(piece, movement.TypeOfMovement == MovementType::SpiderLegs ? Forward : Right);
  WreckPiece& wreck = piece.Add<WreckPiece>();
  if (part.customizationType != Body) return;
  piece.Add<DestroyedPart>();
  wreck.HoldFire(part.human ? smokeAndSmallFirePrefab : smokeAndSmallFireAlienPrefab);
}

SceneObject* GameObjectPoolManager::TakePiece(const PlayerCustomizable& part, BodyType body) {
  GameObjectPoolManager& pools = Current();
  // The part comes in as one that can't be changed, so it is looked up again by kind and ID to
  // fill its list.
  if (part.pooledDestroyedObjects.empty())
    pools.Prepare(*PlayerCustomizables::Find(part.customizationType, part.customizationID));
  SceneObject* piece = part.GetPooledObject(body);
  if (!piece) return nullptr;
  // A piece may still lie in an older wreck. Switching it off lets that one drop its links before
  // the new one sets its own.
  piece->SetActive(false);
  piece->Find<PooledObject>()->Cleanup();
  return piece;
}

void GameObjectPoolManager::Fill(const PoolObject& pool) {
  std::vector<Ref<SceneObject>>& all = gameObjectLists[pool.type];
  for (int i = 0; i < pool.count && pool.prefab; i++) {
    SceneObject& object = pool.prefab->PlaceUnder(Object());
    object.SetActive(false);
    object.Add<PooledObject>();
    object.name = Text(i, " ", object.name);
    all.emplace_back(object);
  }
}

// Takes the first that is not in use, or else the front one, and moves it to the back, which keeps
// the list in order of use. With A, B, C all in use, A is taken and B, C, A remains; with only B
// free, it becomes A, C, B.
SceneObject& GameObjectPoolManager::GetAvailableGameObject(const PoolObject& pool) {
  std::vector<Ref<SceneObject>>& all = gameObjectLists[pool.type];
  if (all.empty()) Fill(pool);
  const auto free =
      std::ranges::find_if(all, [](const SceneObject* object) { return !object->IsActiveInScene(); });
  const auto taken = free == all.end() ? all.begin() : free;
  std::rotate(taken, taken + 1, all.end());
  return *all.back();
}

SceneObject& GameObjectPoolManager::Create(PooledObjectType type, Vector3 position, Rotation rotation) {
  GameObjectPoolManager& pools = Current();
  // Counts on a row for the type, as the result of the search is used as it is.
  const PoolObject& pool = *std::ranges::find(pools.poolObjects, type, &PoolObject::type);
  SceneObject& object = pools.GetAvailableGameObject(pool);
  if (pool.deactivateOnAwake) object.SetActive(false);
  object.Find<PooledObject>()->Cleanup();
  object.MoveTo({position, rotation});
  object.SetActive(true);
  return object;
}
