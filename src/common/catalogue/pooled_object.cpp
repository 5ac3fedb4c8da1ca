#include "catalogue/pooled_object.h"

#include "base/random.h"
#include "catalogue/player_customizable.h"
#include "objects/component_entry.h"
#include "objects/scene.h"
#include "picture/visual.h"

COMPONENT(PooledObject);

void PooledObject::Cleanup() {
  if (Object().Parent()) Scenes::Move(Object(), *Object().InScene());
}

void PlayerCustomizable::InitPooledObjects(int count, SceneObject& home) {
  pooledDestroyedObjects.clear();
  for (int key = 0; key <= std::ssize(customObjectPrefabs); key++) {
    const std::string& own = key == 0 ? objectPrefab : customObjectPrefabs[key - 1].prefab;
    const std::string& shape = destroyedObjectPrefab.empty() ? own : destroyedObjectPrefab;
    std::vector<Ref<SceneObject>>& pieces = pooledDestroyedObjects[key];
    for (int i = 0; i < count && !shape.empty(); i++) {
      SceneObject& piece = Visual::Place(shape, home).Object();
      piece.SetActive(false);
      piece.Add<PooledObject>();
      pieces.emplace_back(piece);
    }
  }
}

SceneObject* PlayerCustomizable::GetPooledObject(BodyType body) const {
  const auto row = std::ranges::find(customObjectPrefabs, body, &CustomObjectPrefab::bodyType);
  const auto own = row == customObjectPrefabs.end() ? 0 : 1 + int(row - customObjectPrefabs.begin());
  const auto found = pooledDestroyedObjects.find(own);
  if (found == pooledDestroyedObjects.end() || found->second.empty()) return nullptr;
  for (SceneObject* piece : found->second) {
    if (!piece) return nullptr;
    PooledObject& pooled = *piece->Find<PooledObject>();
    if (!pooled.IsFree()) continue;
    piece->SetActive(false);  // it may hang on something that is hidden
    pooled.Cleanup();
    return piece;
  }
  return OneOf(found->second);
}
