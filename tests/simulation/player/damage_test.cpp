#include <doctest/doctest.h>

#include "network/room_client.h"
#include "player/pilot.h"
#include "support/test_fight.h"

TEST_CASE("a robot is worn down, dies once, is counted, and comes back") {
  OfflineMatch match({.gamemode = Gamemode::TeamDeathmatch, .bots = 1});
  Player& me = SpawnForFight(match);
  Player& enemy = *me.enemyList.at(0);
  const Mortal listener;
  float dealt = 0;
  std::vector<Player*> killers;
  Player::damageDealt.Tell(listener, [&](const DamageDealt& damage) { dealt = damage.runningTotal; });
  Player::died.Tell(listener, [&](const Death& death) { killers.push_back(death.killer); });

  enemy.GotHit(me, HitOn(enemy, WeaponType::MachineGun));
  CHECK(dealt > 0);
  CHECK(enemy.health + enemy.shield ==
        doctest::Approx(enemy.maxHealthCached + enemy.maxShieldCached - dealt));

  Destroy(me, enemy);
  me.GotHit(enemy, HitOn(me, WeaponType::MachineGun));
  match.Run(0.1f);
  CHECK(killers == std::vector{&enemy});
  CHECK(!me.visible);
  CHECK(me.deaths == 1);
  CHECK(enemy.kills == 1);
  CHECK(enemy.score == 150);
  CHECK(me.respawnDelayTime >= 1);

  match.Run(me.respawnDelayTime);
  Pilot::Current().RequestRespawn();
  CHECK(me.visible);
  CHECK(me.health == me.maxHealthCached);
}
