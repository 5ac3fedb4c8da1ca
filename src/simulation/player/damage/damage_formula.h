// The arithmetic of a hit: what it is worth, and what it does to shield and health.
#pragma once
#include "robot/moments.h"
#include "robot/vitals.h"

struct Weapon;

struct DamageRules {
  float dropoff = 1;  // the share of the distance that counts
  float angleSignificance = 0.5f;
};

struct Attacker {
  Vector3 position{};
  float damageMultiplier = 1;  // of what a weapon's curve gives
  float nonExplosiveMultiplier = 1, explosiveMultiplier = 1;
};

struct Target {
  bool isAircraft = false;
  bool isSpared = false;  // the pupil in the tutorial
  float partMultiplier = 1;
};

struct HitDamage {
  float damage = 0;  // below 0 it heals
  float angleFactor = 1;
};

HitDamage DamageOf(const HitReport& hit, const Weapon& weapon, const Attacker& attacker, const Target& target,
                   const DamageRules& rules);

struct LandedDamage {
  float onHealth = 0, onShield = 0;
};

bool IsSplash(const HitReport& hit, const Weapon& weapon);  // a blast beside the victim
bool GoesThroughShield(WeaponType weaponType);
// A shield stops the whole of the hit that breaks it, unless that goes through shields.
LandedDamage Inflict(Vitals& vitals, float damage, bool goesThroughShield);

float RamDamage(float closingSpeed, bool isInFlight);
