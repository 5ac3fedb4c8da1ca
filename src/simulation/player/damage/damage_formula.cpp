/*
 * Works out what a hit is worth and takes it from a robot's shield and health. DamageOf finds a
 * base amount, then multiplies in the angle, the kind of damage and the target's own factors;
 * Inflict applies an amount to the Vitals it is given and passes negative ones on to healing.
 * Nothing is remembered between calls and Inflict writes only to those Vitals, so a hit can be
 * tried on a copy.
 */
#include "player/damage/damage_formula.h"

#include <algorithm>

#include "base/easing.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"

namespace {
float BaseDamage(const HitReport& hit, const Weapon& weapon, const Attacker& attacker, const Target& target,
                 float dropoff) {
  const bool bringsAmount = hit.explosiveOrHitDamage > 0 && (weapon.explosive || weapon.closeRangeDamage);
  if (bringsAmount || hit.weaponType == WeaponType::None) return hit.explosiveOrHitDamage;
  // A dropoff of 0 makes every shot read the curve at distance 0. With 0.75 and a weapon factor of
  // 1, a shot from 40 away is read at 30.
  const float distance = Distance(attacker.position, hit.worldHitPoint) * dropoff *
                         (target.isAircraft ? weapon.antiAirDamageDropoff : weapon.antiGroundDamageDropoff);
  return weapon.damageCurve.At(distance) * attacker.damageMultiplier;
}

float AngleFactor(const HitReport& hit, const Weapon& weapon, const Attacker& attacker, float significance) {
  constexpr float GunReach = 7, Tolerance = 0.1f;
  const Vector3 normal = Unit(hit.worldHitNormal);
  if (normal == Vector3{}) return 1;  // blows, rams and blasts name no surface to glance off
  const bool isDirectHit = Distance(hit.bulletStartPosition, attacker.position) < GunReach &&
                           std::fabs(hit.explosiveOrHitDamage - weapon.directHitDamage) < Tolerance;
  if (weapon.explosive && !isDirectHit) return 1;
  // Squareness is 1 head-on and 0 along the surface. At 60 degrees off the normal it is 0.5, and
  // with a combined significance of 0.5 the hit keeps 1 - 0.5 * 0.5 = 0.75.
  const float squareness = std::fabs(Dot(Unit(hit.worldHitPoint - hit.bulletStartPosition), normal));
  return 1 + (squareness - 1) * Clamp01(weapon.damageDotSignificance * significance);
}

// The damage is negative here, so subtracting it adds. Health comes first, and what exceeds its
// maximum is not passed on to the shield, which gains only from a heal that finds health full.
LandedDamage Heal(Vitals& vitals, float damage) {
  if (vitals.health < vitals.maxHealthCached) {
    vitals.health = std::min(vitals.health - damage, vitals.maxHealthCached);
    return {.onHealth = damage};
  }
  if (vitals.shield >= vitals.maxShieldCached) return {};
  vitals.shield = std::min(vitals.shield - damage, vitals.maxShieldCached);
  return {.onShield = damage};
}
}  // namespace

HitDamage DamageOf(const HitReport& hit, const Weapon& weapon, const Attacker& attacker, const Target& target,
                   const DamageRules& rules) {
  constexpr float SparedShare = 0.3f, MostWhenSpared = 35, Tolerance = 0.05f;
  float damage = BaseDamage(hit, weapon, attacker, target, rules.dropoff);
  if (target.isSpared) damage = std::min(damage * SparedShare, MostWhenSpared);
  const float angleFactor = AngleFactor(hit, weapon, attacker, rules.angleSignificance);
  damage *= angleFactor;

  const bool isBlast = weapon.explosive && std::fabs(damage - weapon.directHitDamage) >= Tolerance;
  damage *= isBlast ? attacker.explosiveMultiplier : attacker.nonExplosiveMultiplier;
  damage *= target.isAircraft ? weapon.antiAirDamageMultiplier : weapon.antiGroundDamageMultiplier;
  return {damage * target.partMultiplier, angleFactor};
}

bool IsSplash(const HitReport& hit, const Weapon& weapon) {
  constexpr float Tolerance = 0.05f;
  return weapon.explosive && std::fabs(hit.explosiveOrHitDamage - weapon.directHitDamage) >= Tolerance;
}

bool GoesThroughShield(WeaponType weaponType) {
  return PlayerCustomizables::Get(weaponType).damageThroughShield ||
         GameSettings::General().anythingCanDamageThroughShield;
}

LandedDamage Inflict(Vitals& vitals, float damage, bool goesThroughShield) {
  if (damage < 0) return Heal(vitals, damage);
  LandedDamage landed{.onShield = Clamp(vitals.shield, 0, damage)};
  // Reads the shield as it was before the hit. With a shield of 30, a hit of 100 takes those 30
  // and no health; if it goes through shields, the other 70 land on health.
  if (vitals.shield <= 0 || goesThroughShield) landed.onHealth = damage - landed.onShield;
  vitals.shield -= landed.onShield;
  vitals.health = std::max(0.f, vitals.health - landed.onHealth);
  return landed;
}

float RamDamage(float closingSpeed, bool isInFlight) {
  constexpr float HarmlessSpeed = 8;
  const GameGeneralSettings& general = GameSettings::General();
  if (closingSpeed <= HarmlessSpeed) return 0;
  return closingSpeed * closingSpeed *
         (isInFlight ? general.ramPlayerDamageVSVelocityFlying : general.ramPlayerDamageVSVelocity);
}
