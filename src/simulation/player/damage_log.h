// Who hurt this robot in this life, with what and when, and how it last died.
#pragma once
#include <array>
#include <map>
#include <vector>

#include "base/space.h"
#include "catalogue/part_types.h"
#include "objects/ref.h"

class Player;

// What one robot did to this one with one weapon.
struct DamageReceived {
  Ref<Player> damager;
  WeaponType weaponType{};
  std::map<int, float> shots;  // by the shot's id
};

// Shown a frame after the hit, when the robot stands where it is drawn.
struct HitEffect {
  bool inUse = false;
  Vector3 localPosition, hitNormal;
  Ref<Player> damagerPlayer;
  WeaponType weaponType{};
  std::int64_t frameHit = 0;
  float damage = 0;
  int shotID = 0;
};

struct DamageLog {
  std::vector<DamageReceived> damagesReceived;
  std::map<int, float> assistedDamagers;  // by playerID
  Ref<Player> lastDamager, playerLastDamaged;
  Vector3 lastDamagerPosition, lastLocalHitPoint;
  WeaponType enemyWeaponLastDamagedFrom{};
  float timeLastDamaged = 0, timeLastDamagedByAnEnemy = 0, timeLastDamagedByLocalPlayer = 0;
  float timeLastDamagedAnEnemy = 0, timeLastWheelsGotHit = -10, timeCPUDestroyed = 0;
  bool nextHitIsSplashDamage = false;
  std::array<HitEffect, 3> hitEffectsNextFrame;

  // Damage earns whole points, now and then.
  float lastDamageRoundupFromLocalPlayer = 0, dmgPointsToAddAtNextTick = 0, timeLastDidPointsTick = 0;

  // The last death.
  float timeLastKilled = 0;
  Vector3 killedPosition;
  WeaponType killedWeapon{};
  bool visibleOnDeath = false, doExplosionEffect = false, willBlowUp = false;
};
