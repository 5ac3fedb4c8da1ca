/*
 * Keeps inactive wreck copies ready and hands them out, in pools keyed by the part's address and
 * the wreck's template name. Both methods find that name through WreckOf, so filling and asking
 * agree. Fill the pools first, and ask with the same part object: an equal copy of it has another
 * address and finds nothing.
 */
#include "catalogue/wreck_pool.h"

#include "base/random.h"
#include "catalogue/player_customizable.h"
#include "objects/scene.h"

static const std::string& WreckOf(const PlayerCustomizable& part, const std::string& ownTemplate) {
  return part.destroyedObjectPrefab.empty() ? ownTemplate : part.destroyedObjectPrefab;
}

void WreckPool::InitPooledObjects(const PlayerCustomizable& part, int count, SceneObject& holder,
                                  const Template::Prepare& prepare) {
  const auto fill = [&](const std::string& name) {
    const Asset<Template> wreck = name.empty() ? nullptr : Assets::Find<Template>(name);
    if (!wreck) return;
    // A copy, so that the shared template keeps its own active flag.
    Template hidden = *wreck;
    hidden.recipe.active = false;
    std::vector<Ref<SceneObject>>& pool = pieces[{&part, name}];
    // Pieces that are gone don't count: with 4 wanted and 1 lost, one is placed. Variants sharing
    // a wreck share its pool.
    std::erase_if(pool, [](const Ref<SceneObject>& piece) { return !piece; });
    while (std::ssize(pool) < count) pool.push_back(&hidden.PlaceUnder(holder, prepare));
  };
  fill(WreckOf(part, part.objectPrefab));
  for (const CustomObjectPrefab& variant : part.customObjectPrefabs) fill(WreckOf(part, variant.prefab));
}

SceneObject* WreckPool::GetPooledObject(const PlayerCustomizable& part, BodyType body) const {
  const auto found = pieces.find({&part, WreckOf(part, part.GetObjectPrefab(body))});
  if (found == pieces.end() || found->second.empty()) return nullptr;
  const std::vector<Ref<SceneObject>>& pool = found->second;
  for (const Ref<SceneObject>& piece : pool) {
    if (!piece) return nullptr;
    if (piece->IsActive()) continue;
    Scenes::Move(*piece, *piece->InScene());
    return &*piece;
  }
  return &*pool[Chance().Whole(0, static_cast<int>(pool.size()))];
}
