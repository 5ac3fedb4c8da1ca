/*
 * Keeps ready copies of objects by name below an inactive parent. FillPools makes them ahead of
 * need, and Instantiate hands out the one that has waited longest, or a new object if none is
 * left. Copies do not come back; a later FillPools tops the queues up.
 */
#include "assembly/instantiation_pool.h"

#include <deque>
#include <map>

#include "assembly/part_object.h"
#include "catalogue/player_customizable.h"
#include "catalogue/player_customizables.h"
#include "objects/per_game.h"
#include "objects/scene.h"

namespace {
struct Pool {
  Ref<SceneObject> parentOfAll;  // hidden, so that nothing below it has begun to run
  std::map<std::string, std::deque<Ref<SceneObject>>, std::less<>> waiting;

  SceneObject& Parent() {
    if (!parentOfAll) {
      parentOfAll = Scenes::Active().Add("Pool Parent");
      parentOfAll->SetActive(false);
      Scenes::Keep(*parentOfAll);
      // The old parent is gone and its copies with it, so the queues would hold only dead
      // references.
      waiting.clear();
    }
    return *parentOfAll;
  }
};
}  // namespace

void GameObjectInstantiationPool::FillPools(int most) {
  constexpr size_t Copies = 4;
  Pool& pool = PerGame<Pool>();
  SceneObject& parent = pool.Parent();
  const auto FillPool = [&](const std::string& name, size_t max) {
    std::deque<Ref<SceneObject>>& copies = pool.waiting[name];
    // All names share one budget. With most at 5 and empty queues, the first part gets 4 copies,
    // the next gets 1, and the rest wait for another call.
    for (; copies.size() < max && most > 0; most--) copies.emplace_back(MakePartObject(name, parent));
  };
  for (const CustomizationType kind : {CustomizationType::Body, CustomizationType::Movement})
    for (const PlayerCustomizable* part : PlayerCustomizables::All(kind))
      if (part->enabledForUse && (part->human || part->alien) && !part->objectPrefab.empty())
        FillPool(part->objectPrefab, Copies);
  for (const char* airframe :
       {"helicopter_blade", "helicopter_blade_human", "vehicle_wings_alien", "vehicle_wings"})
    FillPool(airframe, 2);  // of those that lie about
  FillPool("hud/markers/NameTag", 8);
  FillPool("hud/markers/ItemLabel", 6);
}

SceneObject& GameObjectInstantiationPool::Instantiate(const std::string& name, SceneObject& parent) {
  Pool& pool = PerGame<Pool>();
  const auto found = pool.waiting.find(name);
  while (pool.parentOfAll && found != pool.waiting.end() && !found->second.empty()) {
    const Ref<SceneObject> copy = found->second.front();
    found->second.pop_front();
    // A copy that was destroyed while it waited is dropped, and the next one tried.
    if (!copy) continue;
    copy->Walk(Which::InactiveToo, [&](SceneObject& object) {
      // Only what sits on the pool's own layer takes over the new parent's; a layer of its own is
      // kept.
      if (object.layer == pool.parentOfAll->layer) object.layer = parent.layer;
      return false;
    });
    // Comes after the layers, because leaving the hidden parent can set the copy running.
    copy->AttachTo(parent, false);
    return *copy;
  }
  return MakePartObject(name, parent);
}
