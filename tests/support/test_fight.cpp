#include "support/test_fight.h"

#include <stdexcept>

#include "base/clock.h"

void EndProtection(EmptyGame& game) {
  const auto isExposed = [](Player* robot) {
    if (robot->IsSimulatedHere()) robot->movedSinceSpawned = true;
    return !robot->IsAlive() || (robot->movedSinceSpawned && !robot->forceFieldActive &&
                                 Clock::Now() - robot->timeLastRespawned > 1.1f);
  };
  const auto robots = NetworkManager::Players;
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
  for (int hits = 0; hits < 1000 && victim.IsAlive(); hits++)
    victim.GotHit(killer, HitOn(victim, weaponType));
  if (victim.IsAlive()) throw std::runtime_error("the hits never counted");
}
