/*
 * Brings robots into a state where hits count, and then deals hits directly, with no bullets
 * fired. EndProtection has to come before any hit that should hurt, as SpawnForFight does it.
 * SecondsToKill counts the hits that a fresh victim withstands and turns them into time by the
 * weapon's rate of fire.
 */
#include "support/test_fight.h"

#include <stdexcept>

#include "assembly/player_customization.h"
#include "base/clock.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "room/players.h"

void EndProtection(EmptyGame& game) {
  // Marks robots simulated here as moved, since standing still would keep them protected. A dead
  // robot counts as exposed, so it doesn't hold up the wait.
  const auto isExposed = [](Player* robot) {
    if (robot->IsSimulatedHere()) robot->movedSinceSpawned = true;
    return !robot->IsAlive() || (robot->movedSinceSpawned && !robot->forceFieldActive &&
                                 Clock::Now() - robot->timeLastRespawned > 1.1f);
  };
  const auto robots = Players::All;
  // count_if visits every robot and so marks them all in the same frame; a search that stops at
  // the first protected one would not.
  if (!game.RunUntil([&] { return std::ranges::count_if(robots(), isExposed) == std::ssize(robots()); }, 20))
    throw std::runtime_error("a robot never lost its protection");
}

Player& SpawnForFight(EmptyGame& game) {
  Player& robot = SpawnIn(game);
  EndProtection(game);
  return robot;
}

HitReport HitOn(const Player& victim, WeaponType weaponType, float amount) {
  return {.weaponType = weaponType,
          .worldHitPoint = victim.centerPosition,
          .worldHitNormal = Up,
          .bulletStartPosition = victim.centerPosition + Up * 10,
          .explosiveOrHitDamage = amount};
}

void Destroy(Player& victim, Player& killer, WeaponType weaponType) {
  // The limit turns hits that never do harm into an error, where the loop would otherwise not end.
  for (int hits = 0; hits < 1000 && victim.IsAlive(); hits++)
    victim.GotHit(killer, HitOn(victim, weaponType));
  if (victim.IsAlive()) throw std::runtime_error("the hits never counted");
}

float SecondsToKill(Player& victim, Player& killer, BodyType body, std::optional<WeaponType> otherGun) {
  for (Player* robot : {&killer, &victim}) {
    robot->selectedCustomizations.clear();  // a bot draws perks that trade health for something else
    robot->playerCustomization->Fit({.bodyType = body});
    robot->FinishAssembly();
    PutAt(*robot, {Forward * (robot == &killer ? 0 : 30.f)});
  }
  victim.health = 1;
  victim.SetMaxHealth();
  const Weapon& gun = otherGun ? PlayerCustomizables::Get(*otherGun) : *killer.ActiveWeapon();
  int hits = 0;
  for (; victim.IsAlive() && hits < 999; hits++) victim.GotHit(killer, HitOn(victim, gun.weaponType()));
  // RPM counts bursts a minute, each of several shots and projectiles. 30 hits at 600 RPM with
  // single shots and projectiles give 30 * 60 / 600 = 3 seconds; the first hit is counted as a
  // full interval.
  return hits * 60 / (gun.RPM * gun.projectilesPerShot * gun.shotsPerBurst);
}
