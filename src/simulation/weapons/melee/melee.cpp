/*
 * Finds the first robot along a ray or a thicker sweep, and turns the hit into effects and a
 * report of damage. Callers pass what ReachFor returned on to DealBlow, which weighs the damage
 * with DamageFrom. Teams are not looked at here, so a caller that spares teammates has to test for
 * them itself.
 */
#include "weapons/melee/melee.h"

#include "assembly/player_part_collider.h"
#include "base/easing.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "effects/decal_manager.h"
#include "effects/particle_systems_manager.h"
#include "physics/collider.h"
#include "robot/player.h"
#include "weapons/bullets/hit_reports.h"

std::optional<MeleeHit> ReachFor(const Player& dealer, const Ray& ray, float length, float thickness) {
  // A direction of no length, as between two equal points, has nothing to cast along and counts as
  // a miss.
  if (Unit(ray.direction) == Vector3{}) return {};
  const CastFilter filter{.layers = ShotLayers(), .skippedBody = dealer.rigidbody};
  const std::optional<Hit> hit =
      thickness > 0 ? CastSphere(ray, thickness, length, filter) : CastRay(ray, length, filter);
  const PlayerPartCollider* part = hit ? PartOf(hit->collider) : nullptr;
  // Scenery that comes first ends the reach, so nobody is struck through a wall.
  if (!part) return {};
  return MeleeHit{*hit, part->player, part->partIndex};
}

float DamageFrom(Vector3 from, const MeleeHit& hit, float damage) {
  const PlayerPartCollider& part = *PartOf(hit.collider);
  // The sign is dropped, so a blow from straight below counts like one from above.
  const float share = std::abs(Dot(Unit(hit.point - from), part.Object().Above()));
  // With 40 damage and a share of .5, a part set to 1 takes 20, one set to .5 takes 30, and one
  // set to 0 all 40.
  return damage * Blend(1.f, share, Clamp01(part.damageIsMaxAtTransformUp));
}

void DealBlow(Player& dealer, WeaponType weaponType, const MeleeHit& hit, float damage, Vector3 from) {
  const Weapon& weapon = PlayerCustomizables::Get(weaponType);
  ParticleSystemsManager::ShowParticleSystemAtPoint(
      dealer.isMine ? weapon.hitVehicleParticleSystem : weapon.hitVehicle3rdPersonParticleSystem, hit.point,
      Along(hit.normal),
      {.mainTint = weapon.bulletColor, .groundTint = Color{.5f, .5f, .5f}, .isOnFloor = false});
  DecalManager::AddHitToPlayer(hit.collider->Object(), hit.point, hit.normal, DecalManager::HitType::Scratch);
  if (!HitReports::ReportsHits(dealer, weapon)) return;
  HitReports::Send(*hit.victim, dealer,
                   {.weaponType = weaponType,
                    .hitIndex = hit.partIndex,
                    .worldHitPoint = hit.point,
                    .explosiveOrHitDamage = DamageFrom(from, hit, damage),
                    .damageAroundPart = true});
}
