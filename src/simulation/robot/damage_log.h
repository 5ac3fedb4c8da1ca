// Who hurt this robot in this life, with what and when, and how it last died.
#pragma once
#include <map>
#include <utility>
#include <vector>

#include "base/space.h"
#include "catalogue/part_types.h"
#include "objects/ref.h"

class FollowFakeChild;
class Player;

struct DamageReceived {
  Ref<Player> damager;
  WeaponType weaponType{};
  float damage = 0;
};

struct DamageLog {
  std::vector<DamageReceived> damagesReceived;  // from others who have not died since; outlasts the death
  std::map<int, float> assistedDamagers;        // by playerID
  Ref<Player> lastDamager, playerLastDamaged;
  Vector3 lastLocalHitPoint;
  WeaponType enemyWeaponLastDamagedFrom{};
  float timeLastDamaged = 0, timeLastDamagedByAnEnemy = 0, timeLastDamagedByLocalPlayer = 0;
  float timeLastDamagedAnEnemy = 0, timeLastWheelsGotHit = -10;
  std::pair<int, int> lastShotShown{-1, -1};  // damager and shot: all its pellets share one effect
  // By damager and weapon (None for all its guns): until when the
  // hits that its owner has reported would have kept it firing.
  std::map<std::pair<int, WeaponType>, double> reportedFireUntil;

  std::vector<Ref<FollowFakeChild>> hitIndicatorEffectsList;  // glowing dents, which pass to the wreck

  // Damage earns whole points, now and then.
  float lastDamageRoundupFromLocalPlayer = 0, dmgPointsToAddAtNextTick = 0, timeLastDidPointsTick = 0;

  // The last death.
  float timeLastKilled = 0;
  Vector3 killedPosition;
  WeaponType killedWeapon{};
  bool visibleOnDeath = false, willBlowUp = false;
};
