#include <doctest/doctest.h>

#include "base/clock.h"
#include "network/network_view.h"
#include "network/room_client.h"
#include "player/hit_judgement.h"
#include "player/pilot.h"
#include "support/logged_warnings.h"
#include "support/test_fight.h"
#include "weapons/car_gun.h"

static void ForgeHits(Player& own, Player& victim) {
  using enum WeaponType;
  const auto send = [&](int damager, int weapon, float amount, Vector3 point) {
    victim.view->Call(To::Others, "PlayerGotHitByPlayer", damager, victim.playerID, 0, weapon, point,
                      Vector3{}, amount, true, 0, Vector3{}, Vector3{});
  };
  const int gun = int(own.activeWeaponType), me = own.playerID;
  const Vector3 there = victim.centerPosition;
  send(me, 9999, 0, there);
  send(77, gun, 0, there);
  send(me, int(None), 99999, there);
  send(victim.playerID, int(None), 99999, there);
  send(me, int(SelfDestruct), 400, there);
  send(me, int(RAM), 5000, there);
  send(me, gun, -50, there);
  send(me, gun, 0, there + Up * 200);
  send(me, gun, 0, Up * 1e30f);
  victim.view->Call(To::Others, "PlayerKilled", me, gun, there, false);
  victim.view->Call(To::Others, "RpcGotKillAssist", me, 99.f);
}

static void AwaitCounts(TestClient& me, const Player& killer, const Player& victim, int kills) {
  me.Await([&] { return killer.kills == kills && victim.deaths == kills; }, 5);
  me.Meet();
}

TEST_CASE("forged hits do nothing; true ones kill, across a respawn and a change of master") {
  TestClients({.delay = 0.03f}).Run(2, [](TestClient& me) {
    const LoggedWarnings warnings;
    EnterMatchAlive(me);
    EndProtection(me);
    Player &victim = *NetworkManager::Find(1), &killer = *NetworkManager::Find(2);
    const Mortal listener;
    int hits = 0, deaths = 0;
    Player::gotHit.Tell(listener, [&](const RobotHit&) { hits++; });
    Player::died.Tell(listener, [&](const Death&) { deaths++; });
    me.Meet();

    // The one true hit comes last, so all before it have been judged by then.
    if (killer.isMine) {
      ForgeHits(killer, victim);
      victim.GotHit(killer, HitOn(victim, killer.activeWeaponType));
    }
    me.Await([&] { return hits > 0; }, 5);
    CHECK((hits == 1 && deaths == 0 && victim.IsAlive() && victim.score == 0));
    if (victim.isMine) CHECK(warnings.Name("doesn't carry"));
    me.Meet();

    // Its request for a new life is on the way before the others know of its death.
    if (victim.isMine) {
      victim.shield = 0;
      victim.health = 1;
      victim.timeUntilRegen = 100;
      Player::died.Tell(listener, [&](const Death&) {
        if (deaths == 1) victim.After(0, [] { Pilot::Current().RequestRespawnNoDelay(); });
      });
    }
    me.Meet();
    if (killer.isMine) victim.GotHit(killer, HitOn(victim, killer.activeWeaponType));
    AwaitCounts(me, killer, victim, 1);
    me.Await([&] { return victim.IsAlive() && victim.visible && killer.score >= 100; }, 5);
    me.Meet();

    // The master takes the last health, and hands on its role before it has told of the kill.
    if (victim.isMine) {
      victim.health = victim.shield = 0;
      victim.lastDamager = killer;
      victim.PublishVitals();
      RoomClient::SetMaster(killer.playerID);
    }
    me.Await([&] { return deaths == 2 && victim.deaths == 2; }, 5);
    CHECK(!victim.visible);
  });
}

TEST_CASE("a peer that asks for a new life too early gets it when it is due") {
  TestClients().Run(2, [](TestClient& me) {
    EnterMatchAlive(me);
    EndProtection(me);
    Player &master = *NetworkManager::Find(1), &peer = *NetworkManager::Find(2);
    me.Meet();
    if (master.isMine) Destroy(peer, master);
    me.Await([&] { return peer.deaths == 1 && !peer.visible; }, 5);
    if (peer.isMine) Pilot::Current().RequestRespawnNoDelay();
    me.Await([&] { return peer.IsAlive(); }, 10);
    if (master.isMine) CHECK(Clock::Now() - peer.timeLastKilled > 2);
    me.Meet();
  });
}

TEST_CASE("faint blasts, which push like full ones, are not believed without end") {
  OfflineMatch match({.bots = 1});
  Player &shooter = SpawnForFight(match), &victim = *shooter.enemyList.at(0);
  shooter.carGuns[0]->SetWeaponType(WeaponType::RPG);
  int believed = 0;
  for (int i = 0; i < 100; i++)
    believed += !WhyForged(HitOn(victim, WeaponType::RPG, 0.001f), shooter.playerID, shooter, victim);
  CHECK((believed >= 2 && believed < 15));
}
