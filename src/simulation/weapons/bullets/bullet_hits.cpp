// What the end of a shot does, and how that looks and sounds.
#include "assembly/player_part_collider.h"
#include "base/clock.h"
#include "base/easing.h"
#include "base/log.h"
#include "base/random.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "core/frame_context.h"
#include "effects/decal_manager.h"
#include "effects/distant_sound.h"
#include "effects/particle_systems_manager.h"
#include "effects/shock_wave.h"
#include "effects/skidmarks.h"
#include "physics/collider.h"
#include "robot/player.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_graphics_settings.h"
#include "tuning/game_settings.h"
#include "weapons/bullets/bullet.h"
#include "weapons/bullets/hit_reports.h"

namespace {

constexpr float OffTheSurface = .1f;  // or the surface would shelter everybody from its own blast

bool ShowsEffects() {
  return ParticleSystemsManager::HasAudience() && ParticleSystemsManager::ParticleQuality >= 3;
}

bool IsCloseToView(Vector3 point) {
  constexpr float AllRound = 30, Ahead = 130;
  // In the camera's own space a negative z lies behind it. A point 100 metres off counts when it
  // is ahead, but not when it is behind.
  const Vector3 seen = Inverse(FrameContext::Current().cameraPose) * point;
  return Length(seen) < (seen.z < 0 ? AllRound : Ahead);
}

bool WasJustKilled(const Player& robot) {
  // A time of 0 is no kill, or every robot would seem just killed during the clock's first second.
  return robot.timeLastKilled > 0 && Clock::Since(robot.timeLastKilled) < 1;
}

ParticleSystemType EffectAmong(const std::vector<ParticleSystemType>& types, ParticleSystemType otherwise) {
  // An empty list falls back on the given type, so OneOf has something to choose from.
  return types.empty() ? otherwise : OneOf(types);
}

void ShakeCamera(const Weapon& weapon, Vector3 point) {
  // A negative setting means that the power is derived. A radius of 10 counts as 8, so with a
  // damage of 50 it is 8 * 50 / 2 = 200.
  const float power = weapon.screenShakeOnHit >= 0
                          ? weapon.screenShakeOnHit
                          : std::min(weapon.explosionRadius, 8.f) * weapon.maxExplosiveDamage / 2;
  SendShockWave(point, power);
}

// The projectiles of one shot end together, and must be no louder than one that does as much.
float VolumeOfEach(const Weapon& weapon) {
  // Loudness adds up by power: four projectiles get .5 each, and 4 * .5 * .5 is 1 again. The lower
  // bound of 1 avoids dividing by zero.
  return 1 / std::sqrt(float(std::max(1, weapon.projectilesPerShot)));
}

// Only for the size of the effect: the master works out what the hit really costs.
float ApparentDamage(const Weapon& weapon, float distance, const Player& victim) {
  // The setting shortens the distance at which the curve is read: at .25, a hit from 100 metres is
  // read at 75. At 1 the damage no longer falls with distance.
  const float dropoff = 1 - std::clamp(GameSettings::General().damageDropoffMoveToZeroPercentage, 0.f, 1.f);
  const float damage = weapon.explosive ? weapon.directHitDamage : weapon.damageCurve.At(distance * dropoff);
  return damage * (victim.IsAircraft() ? weapon.antiAirDamageMultiplier : weapon.antiGroundDamageMultiplier);
}

ParticleSystemType HitEffectOf(const Weapon& weapon, const Player& damager, const Player& victim) {
  const std::vector<ParticleSystemType>& others = weapon.hitVehicleParticleSystemOtherPossbilities;
  // Lot 0 keeps the usual effect and lot n takes others[n - 1]. Hits between other players skip
  // the draw.
  if (damager.isMine || victim.isMine)
    if (const int lot = Chance().Whole(0, others.size() + 1); lot > 0) return others[lot - 1];
  return damager.isMine ? weapon.hitVehicleParticleSystem : weapon.hitVehicle3rdPersonParticleSystem;
}

// The own hits are heard at any distance. Being hit has a sound of its own in the HUD.
EffectSound HitSoundOf(const Player& damager, const Player& victim, float damage) {
  if (victim.isMine) return {.volume = 0};
  EffectSound sound{.instead = victim.LooksAlien() && !victim.forceFieldActive ? "hit_shield" : "",
                    .priority = 80};
  // The larger of two needs wins. A damage of 40 asks for 2 and a distance of 120 metres for 4, so
  // the sound carries 4.
  if (damager.isMine)
    sound.carry = std::max(std::clamp(damage / 20, .8f, 3.f), DistanceFromCamera(victim.centerPosition) / 30);
  return sound;
}

}  // namespace

// Shows the end of the shot on this machine, then reports it if that is this machine's task. An
// explosive shot shows its blast whatever it met, and on a robot the hit as well. The weapon and
// owner must still be set, which holds after End.
void Bullet::HandleHit(const Hit& hit) {
  const PlayerPartCollider* part = PartOf(hit.collider);
  Player* victim = part ? part->player.Get() : nullptr;
  if (weapon->explosive) ShowBlast(hit);
  if (victim)
    ShowHitOnRobot(hit, *part);
  else if (!weapon->explosive)
    ShowMiss(hit);

  const bool isReported = HitReports::ReportsHits(*owner, *weapon);
  if (isReported && weapon->explosive) {
    // The blast is reported even without a victim, since robots near it may be hurt. The part, if
    // there is one, marks the robot that takes the direct damage. Air bursts have Up as their
    // normal, so their centre is lifted by .1.
    ExplosionDoPlayerDamage(*owner, hit.point + hit.normal * OffTheSurface, weapon->weaponType(), part,
                            shotID);
  } else if (isReported && victim && !WasJustKilled(*victim)) {
    HitReports::Send(*victim, *owner,
                     {.weaponType = weapon->weaponType(),
                      .hitIndex = part->partIndex,
                      .worldHitPoint = hit.point,
                      .worldHitNormal = hit.normal,
                      .bulletStartPosition = startPoint,
                      .damageAroundPart = true,
                      .shotID = shotID});
  }
  // Listeners hear of the end on each machine that handles the hit, so those that must act once
  // have to look at isReported.
  struck.Raise({*owner, *weapon, hit, victim, isReported});
}

void Bullet::ShowBlast(const Hit& hit) const {
  // The shake comes before the test for effects, so it is felt at a low particle quality too.
  if (!owner->IsOnDisplay()) ShakeCamera(*weapon, hit.point);
  if (!ShowsEffects()) return;
  // A collider without a body is taken for scenery. There the blast stands along the surface and
  // may leave a mark, if the normal's y is above .7, a slope of up to about 45 degrees. On robots
  // and in the air it points up.
  const bool isOnScenery = hit.collider && !hit.collider->Body();
  ParticleSystemsManager::ShowParticleSystemAtPoint(
      EffectAmong(weapon->hitObjectParticleSystem, ParticleSystemType::Explosion), hit.point,
      Along(isOnScenery ? hit.normal : Up),
      {.scale = weapon->hitObjectParticleScale,
       .mainTint = weapon->hitEffectColor,
       .groundTint = Skidmarks::DustOfThing(hit.point, hit.collider),
       .isOnFloor = isOnScenery},
      {.volume = VolumeOfEach(*weapon), .useVariant2 = !weapon->human});
  // On a wall the mark could stand out over an edge.
  if (isOnScenery && hit.normal.y > .7f && !owner->IsOnDisplay())
    DecalManager::CreateExplosionFromBullet(hit, weapon->explosionRadius / 3.5f);
}

void Bullet::ShowHitOnRobot(const Hit& hit, const PlayerPartCollider& part) const {
  // Other machines show it when the report arrives.
  if (!ShowsEffects() || !owner->IsSimulatedHere()) return;
  const Player& victim = *part.player;
  if (!victim.IsAlive()) return;
  // A victim that isn't drawn gets no effect. For an own shot this is logged once, since the
  // player has hit something that isn't on the screen.
  if (!victim.renderersShown || !victim.inCameraView) {
    if (owner->isMine)
      Log::WarnOnce("Plaayerpart: ", NameOf(part.partType), " p: ", victim.profileName,
                    "\nrend: ", TrueOrFalse(victim.renderersShown), " ", TrueOrFalse(victim.inCameraView));
    return;
  }
  if (victim.SameTeamAs(*owner) || !(owner->isMine || IsCloseToView(hit.point))) return;
  if (part.partType == PartType::Body && !victim.forceFieldActive)
    DecalManager::AddHitToPlayer(part.Object(), hit.point, hit.normal, DecalManager::HitType::Bullet);
  // The damage passed on is an estimate that sets size and sound, and following lets the effect
  // drift with the victim.
  PlayerHitAnotherPlayer(*owner, victim, weapon->weaponType(), hit.point, hit.normal,
                         ApparentDamage(*weapon, Distance(startPoint, hit.point), victim), true);
}

// Half of the others' misses say enough about where they aim.
void Bullet::ShowMiss(const Hit& hit) const {
  if (!ShowsEffects() || !(owner->isMine || (IsCloseToView(hit.point) && Chance().Real() < .5f))) return;
  const ParticleSystemType plain =
      weapon->smallExplosionEffect ? ParticleSystemType::SmallExplosion : ParticleSystemType::Hit_Terrain;
  ParticleSystemsManager::ShowParticleSystemAtPoint(
      EffectAmong(weapon->hitObjectParticleSystem, plain), hit.point, Along(hit.normal),
      {.scale = weapon->hitObjectParticleScale,
       .mainTint = weapon->hitEffectColor,
       .groundTint = Skidmarks::DustOfThing(hit.point, hit.collider)},
      {.volume = VolumeOfEach(*weapon)});
}

void Bullet::PlayerHitAnotherPlayer(const Player& damager, const Player& damagedPlayer, WeaponType weaponType,
                                    Vector3 worldHitPoint, Vector3 worldNormal, float damage, bool follow) {
  // Unlike the shows above, this asks for an audience and not for a particle quality of 3.
  if (!ParticleSystemsManager::HasAudience()) return;
  const Weapon& weapon = PlayerCustomizables::Get(weaponType);
  const GameGraphicsSettings& graphics = GameSettings::Graphics();
  const Color tint =
      Blend(weapon.hitEffectColor, graphics.hitColorMix, std::clamp(graphics.hitColorMixValue, 0.f, 1.f));
  // A damage of 10 or less gives a scale of .5 and one of 40 or more gives 2, before the weapon's
  // own factor.
  EffectStyle style{.scale = std::clamp(damage / 20, .5f, 2.f) * weapon.hitVehicleParticleScale,
                    .mainTint = tint,
                    .groundTint = Color{.5f, .5f, .5f},
                    .health = damagedPlayer.HealthAndShieldPercentage(),
                    .isOnFloor = false,
                    .drift = follow ? damagedPlayer.Velocity() : Vector3{}};
  EffectSound sound = HitSoundOf(damager, damagedPlayer, damage);
  if (damager.IsSimulatedHere()) sound.volume *= VolumeOfEach(weapon);  // of others' shots one hit is shown
  sound.useVariant2 = !weapon.human;
  const Vector3 point = worldHitPoint + worldNormal * OffTheSurface;
  // A hit on a force field ends here, so the shooter gets neither the weapon's hit effect nor the
  // star below.
  if (damagedPlayer.forceFieldActive)
    return ParticleSystemsManager::Show("ShieldHit", {point, Along(worldNormal)}, style, sound);
  ParticleSystemsManager::ShowParticleSystemAtPoint(HitEffectOf(weapon, damager, damagedPlayer), point,
                                                    Along(worldNormal), style, sound);
  if (!damager.isMine || damagedPlayer.isMine) return;

  // The star that tells the shooter how much is left stands clear of the hull, which would cut it.
  const Vector3 toCamera = Unit(FrameContext::Current().cameraPose.position - point);
  // The style is used again, so the star keeps the victim's health and drift and loses the scaling
  // by damage. As toCamera has a length of 1, the star stands one metre nearer to the camera.
  style.scale = 1;
  ParticleSystemsManager::ShowParticleSystemAtPoint(ParticleSystemType::PlayerHitOrientTowardsCamera,
                                                    point + toCamera, Along(toCamera), style);
}
