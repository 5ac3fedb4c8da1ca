#include "effects/decal_manager.h"

#include "base/random.h"
#include "objects/per_game.h"
#include "objects/scene.h"
#include "picture/decals.h"
#include "picture/display.h"
#include "picture/effect_facts.h"
#include "player/player.h"

namespace {

constexpr int MarksOnWorld = 48, MarksOnPart = 21;

struct WorldMarks {
  Ref<Decals> decals;
};

// On an object of their own, which tells them from other marks that a robot may carry.
constexpr const char* HitMarks = "HitMarks";

void Mark(Decals& decals, std::string_view effect, Vector3 point, Vector3 normal, float width, float lift) {
  if (const EffectFacts* facts = EffectFacts::Find(effect))
    decals.Add(*facts, point + normal * lift, width, normal);
}

void MarkWorld(std::string_view effect, Vector3 point, Vector3 normal, float width, float lift) {
  if (!Display::IsOpen()) return;
  Ref<Decals>& decals = PerGame<WorldMarks>().decals;
  if (!decals)
    decals = Scenes::Active().Add("Marks").Add<Decals>([](Decals& made) { made.capacity = MarksOnWorld; });
  Mark(*decals, effect, point, normal, width, lift);
}

}  // namespace

void DecalManager::AddExplosionDecal(Vector3 hitPoint, Vector3 normal) {
  MarkWorld("Decal_Scorch", hitPoint, normal, Chance().Real(3.5f, 5), .03f);
}

void DecalManager::CreateExplosionFromBullet(Vector3 hitPoint, Vector3 normal, float size) {
  MarkWorld("Decal_Scorch", hitPoint, normal, Chance().Real(1.5f, 2.5f) * size, .03f);
}

void DecalManager::AddScratchDecal(Vector3 hitPoint, Vector3 normal) {
  MarkWorld("Decal_Scratch", hitPoint, normal, Chance().Real(.5f, 1), .01f);
}

void DecalManager::AddHitToPlayer(SceneObject& hitParent, Vector3 worldHitPoint, Vector3 worldNormal,
                                  HitType hitType) {
  if (!Display::IsOpen()) return;
  SceneObject* marks = hitParent.At(HitMarks);
  if (!marks) {
    marks = &hitParent.AddChild(HitMarks);
    marks->Add<Decals>().capacity = MarksOnPart;
  }
  Mark(*marks->Find<Decals>(), hitType == HitType::Bullet ? "Decal_Hole" : "Decal_Scratch", worldHitPoint,
       worldNormal, Chance().Real(.18f, .24f), .005f);
}

void DecalManager::ClearHits(Player& player) {
  player.Object().Walk(Which::InactiveToo, [](SceneObject& object) {
    if (object.name == HitMarks) object.Find<Decals>()->Clear();
    return false;
  });
}
