/*
 * Keeps a list, one per game, of surfaces that do something to shots crossing them. A surface
 * joins the list when it is created, and each stretch of a shot's flight is then cast against the
 * listed colliders. A crossing may set the shot alight and shows particles where it went through.
 */
#include "weapons/bullets/bullet_pass_effect.h"

#include "effects/particle_systems_manager.h"
#include "objects/component_entry.h"
#include "objects/per_game.h"
#include "physics/cast.h"
#include "physics/collider.h"
#include "weapons/bullets/bullet.h"

COMPONENT(BulletPassEffect);

namespace {
struct Surfaces {
  std::vector<Ref<BulletPassEffect>> all;
};
}  // namespace

void BulletPassEffect::Created() {
  surface = Object().Find<Collider>();
  std::vector<Ref<BulletPassEffect>>& all = PerGame<Surfaces>().all;
  // Entries whose component is gone read as null; they are dropped here so that the list does not
  // keep growing.
  std::erase(all, nullptr);
  // Without a collider it stays off the list, since MarkPassing dereferences the surface
  // unchecked.
  if (surface) all.push_back(this);
}

void BulletPassEffect::MarkPassing(Bullet& bullet, Vector3 from, Vector3 to) {
  for (const BulletPassEffect* one : PerGame<Surfaces>().all) {
    if (!one || from == to) continue;
    const std::optional<Hit> hit = CastRayAt(*one->surface, {from, Unit(to - from)}, Distance(from, to));
    if (!hit) continue;
    if (one->effect == BulletEffect::Flaming) bullet.CatchFire();
    one->DidPassthrough(hit->point, hit->normal);
  }
}

void BulletPassEffect::DidPassthrough(Vector3 worldPosition, Vector3 worldNormal) const {
  ParticleSystemsManager::ShowParticleSystemAtPoint(goThroughEffect, worldPosition, Along(worldNormal));
}
