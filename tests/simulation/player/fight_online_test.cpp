// LABELS real_time
#include <doctest/doctest.h>

#include <map>

#include "base/clock.h"
#include "catalogue/weapon.h"
#include "core/notices.h"
#include "input/pilot.h"
#include "network/rooms/network_view.h"
#include "network/rooms/room_client.h"
#include "physics/rigid_body.h"
#include "player/network/hit_judgement.h"
#include "player/network/robot_stream.h"
#include "room/players.h"
#include "support/logged_warnings.h"
#include "support/test_fight.h"
#include "weapons/guns/car_gun.h"

// Plays fights over a simulated network, mostly with several clients that run the same lambda side
// by side, and checks that damage, deaths, scores and respawns come out alike on each machine.
// Within a lambda, isMine or me.number picks the client that acts, Await waits until the effect
// shows on this machine, and Meet brings the clients back in step before the next act. True hits
// start at GotHit, whereas ForgeHits sends made-up reports straight through the victim's view. The
// test of rate and reach has no second client and questions the hit judgement directly.
static void ForgeHits(Player& own, Player& victim) {
  using enum WeaponType;
  const auto send = [&](int damager, int weapon, float amount, Vector3 point) {
    victim.view->Call<&Player::PlayerGotHitByPlayer>(To::Others, damager, victim.playerID, 0, weapon, point,
                                                     Vector3{}, amount, true, 0, Vector3{}, Vector3{});
  };
  const int gun = int(own.activeWeaponType), me = own.playerID;
  const Vector3 there = victim.centerPosition;
  // Each report departs from a believable one in its own way: weapon 9999, then damager 77 in a
  // room of two, then huge damage without a weapon, once in the sender's name and once in the
  // victim's.
  send(me, 9999, 0, there);
  send(77, gun, 0, there);
  send(me, int(None), 99999, there);
  send(victim.playerID, int(None), 99999, there);
  send(me, int(SelfDestruct), 400, there);
  send(me, int(RAM), 5000, there);
  send(me, int(RAM), 3, there);
  // Taken at face value, a negative amount would add health instead of taking it.
  send(me, gun, -50, there);
  send(me, gun, 0, there + Up * 200);
  // Finite, but its square is 1e60 and overflows a float, so a distance worked out from it may
  // become infinite.
  send(me, gun, 0, Up * 1e30f);
  // These two skip the hit and claim its outcome at once, a kill and an assist.
  victim.view->Call<&Player::PlayerKilled>(To::Others, me, gun, there, false);
  victim.view->Call<&Player::RpcGotKillAssist>(To::Others, me, 99.f);
}

// One number serves for both counts, as each death here is this killer's doing. Meeting after the
// wait means that neither client goes on before both have seen the kill.
static void AwaitCounts(TestClient& me, const Player& killer, const Player& victim, int kills) {
  me.Await([&] { return killer.kills == kills && victim.deaths == kills; }, 5);
  me.Meet();
}

TEST_CASE("forged hits do nothing; true ones kill, across a respawn and a change of master") {
  TestClients({.delay = 0.03f}).Run(2, [](TestClient& me) {
    const LoggedWarnings warnings;
    EnterMatchAlive(me);
    EndProtection(me);
    Player &victim = *Players::Find(1), &killer = *Players::Find(2);
    const Trackable listener;
    int hits = 0, deaths = 0;
    // The events are static and count hits on either robot, so a single forgery that got through
    // would make hits 2 instead of 1.
    Player::gotHit.Subscribe(listener, [&](const RobotHit&) { hits++; });
    Player::died.Subscribe(listener, [&](const Death&) { deaths++; });
    me.Meet();

    // The one true hit comes last, so all before it have been judged by then.
    if (killer.isMine) {
      ForgeHits(killer, victim);
      victim.GotHit(killer, HitOn(victim, killer.activeWeaponType));
    }
    me.Await([&] { return hits > 0; }, 5);
    CHECK((hits == 1 && deaths == 0 && victim.IsAlive() && victim.score == 0));
    // The forgeries went to the others and not to their sender, so the refusal is logged on the
    // victim's machine.
    if (victim.isMine) CHECK(warnings.Name("doesn't carry"));
    me.Meet();

    // Its request for a new life is on the way before the others know of its death.
    if (victim.isMine) {
      // One health and no shield make the next true hit deadly, and the long wait keeps
      // regeneration from undoing that before it lands.
      victim.shield = 0;
      victim.health = 1;
      victim.timeUntilRegen = 100;
      // Relies on the counter above having run first, so that deaths is already 1 at the first
      // death. The second death gets no request, or the robot might be visible again at the last
      // check.
      Player::died.Subscribe(listener, [&](const Death&) {
        if (deaths == 1) victim.After(0, [] { Pilot::Current().RequestRespawnNoDelay(); });
      });
    }
    me.Meet();
    if (killer.isMine) victim.GotHit(killer, HitOn(victim, killer.activeWeaponType));
    AwaitCounts(me, killer, victim, 1);
    me.Await([&] { return victim.IsAlive() && victim.visible && killer.score >= 100; }, 5);
    // The second death comes from published vitals and not from a shot, so the one to be credited
    // with it is noted beforehand.
    victim.lastDamager = killer;  // before they meet, since the other one may be quicker to go on
    me.Meet();

    // The master takes the last health, and hands on its role before it has told of the kill.
    if (victim.isMine) {
      victim.health = victim.shield = 0;
      victim.PublishVitals();
      RoomClient::SetMaster(killer.playerID);
    }
    me.Await([&] { return deaths == 2 && victim.deaths == 2; }, 5);
    me.Await([&] { return killer.kills == 2 && killer.score >= 200; }, 5);
    CHECK(!victim.visible);
  });
}

TEST_CASE("who joins later sees a robot's wounds as they are, and any hit puts right what they had wrong") {
  TestClients().Run(2, [](TestClient& me) {
    const DirectStart start{.room = TestClient::RoomName};
    // The robot hurts itself without a weapon, because the first client is still alone in the room
    // and has no enemy to do it.
    const auto hurt = [](float damage) {
      Player& robot = *Players::Find(1);
      robot.GotHit(robot, HitOn(robot, WeaponType::None, damage));
    };
    if (me.number == 0) {
      StartMatch(me, start);
      const Player& own = SpawnForFight(me);
      // Goes 20 beyond the shield: with a shield of 80 the hit is 100, which empties it and leaves
      // 20 for the health.
      hurt(own.shield + 20);
      me.Await([&] { return own.shield == 0; }, 1);
    }
    me.Meet();
    if (me.number == 1) StartMatch(me, start);
    me.Run(1.5f);
    Player& hurtRobot = *Players::Find(1);
    const float health = hurtRobot.health;
    CHECK((health > 0 && hurtRobot.shield == 0));
    // Makes the newcomer's copy wrong on purpose. Merely subtracting the next hit of 10 there
    // would leave a shield of 20, so the zero checked below needs the true value to arrive with
    // the hit.
    if (me.number == 1) hurtRobot.shield = 30;
    me.Meet();
    if (me.number == 0) hurt(10);
    me.Await([&] { return hurtRobot.health < health; }, 2);
    CHECK(hurtRobot.shield == 0);
  });
}

TEST_CASE("a shield is seen to come back, also by who believed a hit that the master refused") {
  TestClients().Run(2, [](TestClient& me) {
    EnterMatchAlive(me);
    Player& robot = *Players::Find(2);
    robot.shield = 0;
    robot.timeLastDamaged = Clock::Now();
    // Left to itself, the second client would wait 100 seconds. A shield above 10 within 4 seconds
    // must therefore have reached it from the master.
    robot.timeUntilRegen = me.number == 0 ? 0.1f : 100;
    me.Await([&] { return robot.shield > 10; }, 4);
    me.Meet();
  });
}

TEST_CASE("nobody sees health come back while the master still lets the robot wait") {
  TestClients().Run(2, [](TestClient& me) {
    EnterMatchAlive(me);
    EndProtection(me);
    Player &master = *Players::Find(1), &robot = *Players::Find(2);
    me.Meet();
    if (master.isMine) robot.GotHit(master, HitOn(robot, WeaponType::None, 30));
    me.Await([&] { return robot.shield < robot.maxShieldCached; }, 2);
    me.Run(0.3f);
    const float left = robot.shield;
    // The reverse of the test before: now the robot's owner would start after 0.1 seconds while
    // the master waits. The shield is compared exactly, since in these 2 seconds it may not move
    // at all on either machine.
    robot.timeUntilRegen = me.number == 0 ? 100 : 0.1f;
    me.Run(2);
    CHECK(robot.shield == left);
    me.Meet();
  });
}

// Holds references, so the names that callers unpack stand for the live robots. A const binding
// still lets them change a robot's health or times.
struct Duel {
  Player &master, &peer;
};

// For two clients: returns when the peer's robot is gone on this machine.
static Duel LoseToMaster(TestClient& me) {
  EnterMatchAlive(me);
  EndProtection(me);
  Player &master = *Players::Find(1), &peer = *Players::Find(2);
  me.Meet();
  if (master.isMine) Destroy(peer, master);
  // Each client waits for itself and there is no Meet after it, so a test that needs both to be
  // past this point has to call Meet.
  me.Await([&] { return peer.deaths == 1 && !peer.visible; }, 5);
  return {master, peer};
}

TEST_CASE("a robot without a core ends, though its owner and the master saw different enemies hurt it last") {
  TestClients().Run(2, [](TestClient& me) {
    EnterMatchAlive(me);
    EndProtection(me);
    Player &master = *Players::Find(1), &peer = *Players::Find(2);
    me.Meet();
    if (peer.isMine) {
      // Set on the owner's machine alone, so that the two machines disagree about the last enemy
      // when the robot ends itself.
      peer.lastDamager = master;
      peer.SelfDestruct();
    }
    me.Await([&] { return peer.deaths == 1 && !peer.IsAlive(); }, 5);
    me.Meet();
  });
}

TEST_CASE("a peer that asks for a new life too early gets it when it is due") {
  TestClients().Run(2, [](TestClient& me) {
    const auto [master, peer] = LoseToMaster(me);
    if (peer.isMine) Pilot::Current().RequestRespawnNoDelay();
    me.Await([&] { return peer.IsAlive(); }, 10);
    // Measured by the master against its own record of the kill. More than 2 seconds shows that
    // the early request was kept waiting and not granted at once.
    if (master.isMine) CHECK(Clock::Now() - peer.timeLastKilled > 2);
    me.Meet();
  });
}

TEST_CASE("who asks to come in before the master has seen the robot comes in at the first press") {
  TestClients().Run(2, [](TestClient& me) {
    const auto awaitPeer = [&] {
      // The player may not exist here yet, so Find is tested before it is followed. The 8 seconds
      // leave room for the 3 that the master hangs.
      me.Await([] { return Players::Find(2) && Players::Find(2)->IsAlive() && Players::Find(2)->visible; },
               8);
      me.Meet();
    };
    const DirectStart start{.room = TestClient::RoomName};
    if (me.number == 0) StartMatch(me, start);
    me.Meet();
    if (me.number == 0) {
      // Stalls the master while the newcomer starts and presses, so the request is already waiting
      // when the master gets to the new robot.
      me.Hang(3);
    } else {
      StartMatch(me, start);
      Pilot::Current().RequestRespawnNoDelay();
    }
    awaitPeer();

    NetworkManager::enteredMatch.Raise();  // on the next map everybody gets a side anew
    me.Meet();
    if (me.number == 1) {
      RoomClient::SetMemberProperty(RoomClient::OwnId(), "team", NoTeam);
      Pilot::Current().RequestRespawnNoDelay();
    }
    awaitPeer();
  });
}

TEST_CASE("who asks a master to come in that has just gone comes in by the next one") {
  TestClients({}, 1.5f).Run(3, [](TestClient& me) {
    EnterMatch(me);
    me.Meet();
    // The first client drops out just as the others ask, so their request may go to a master that
    // can't answer. Coming alive then takes its successor.
    if (me.number == 0) me.Die();
    Pilot::Current().RequestRespawn();
    me.Await([] { return Player::LocalPlayer->IsAlive(); });
  });
}

TEST_CASE("a robot whose machine goes on shooting after its death is brought back, and its owner is told") {
  TestClients().Run(2, [](TestClient& me) {
    std::string told;
    const Trackable listener;
    // Keeps the latest line only, so the notice has to be the last one the owner was told.
    Notices::chatLine.Subscribe(listener, [&](const std::string& line) { told = line; });
    const auto [master, peer] = LoseToMaster(me);
    me.Meet();
    if (master.isMine) {
      RobotState state;
      // What a living robot would send, handed to the master's stream for one that is dead here.
      state.isOnMap = state.shooting = true;
      peer.timeLastKilled -= 100;  // as if a new round had just taken it out, of which the owner will hear
      peer.Object().Find<RobotStream>()->ReadState(state, RoomClient::Time());
      CHECK(!peer.IsAlive());
      // The first state left the robot dead. With this time moved on, a second state, stamped 0.1
      // seconds later to count as newer, has to bring it back.
      peer.timeHealthZero += 100;
      peer.Object().Find<RobotStream>()->ReadState(state, RoomClient::Time() + 0.1);
    }
    me.Await([&] { return peer.IsAlive() && peer.visible; }, 5);
    if (peer.isMine) CHECK(told == "You were bugged. Fixing...");
    me.Meet();
  });
}

TEST_CASE("a robot that a master gave health but no place comes in after all") {
  TestClients().Run(2, [](TestClient& me) {
    const auto [master, peer] = LoseToMaster(me);
    me.Await([&] { return !peer.hasMovedToSpawnPoint; }, 5);
    me.Meet();
    if (master.isMine) {
      // Health is published without a respawn, which leaves the robot between dead and placed.
      peer.health = 50;
      peer.PublishVitals();
    }
    me.Hurry();
    // The height is asked for as well, so that a robot with health that still lies below -50
    // doesn't pass.
    me.Await([&] { return peer.IsAlive() && peer.visible && peer.Object().Position().y > -50; }, 30);
    me.Meet();
  });
}

TEST_CASE("a ram between two machines throws the rammed one back, and costs both what it does at home") {
  TestClients({.delay = 0.04f, .jitter = 0.005f, .loss = 0.01f}).Run(2, [](TestClient& me) {
    constexpr float Speed = 25, AtHome = 31;
    Player& own = EnterMatchAlive(me);
    const Player &rammed = *Players::Find(1), &rammer = *Players::Find(2);
    // Both stand at x = 100, the rammer 30 behind. At a speed of 25 it arrives in little more than
    // a second, well within the 5 seconds awaited.
    PutAt(own, {{100, 0, own.playerID == rammer.playerID ? -30.f : 0}});
    EndProtection(me);
    me.Run(0.5f);
    const LoggedWarnings warnings;
    const Trackable listener;
    std::map<const Player*, float> damage;
    Player::gotHit.Subscribe(listener, [&](const RobotHit& blow) {
      if (blow.hit.weaponType == WeaponType::RAM && &blow.damager != &blow.victim)
        damage[&blow.victim] += blow.damage;
    });
    me.Meet();
    float nearest = Speed;
    // This condition also drives the ram: each poll renews the speed until the first damage is
    // noted. After that both robots move freely, so the throw is the collision's own work.
    const auto isThrownBack = [&] {
      if (rammer.isMine && damage.empty()) own.rigidbody->SetVelocity(Forward * Speed);
      nearest = std::min(nearest, Distance(rammer.Object().Position(), rammed.Object().Position()));
      return rammed.Object().Position().z > 4;
    };
    me.Await(isThrownBack, 5);
    me.Run(2);
    CHECK_MESSAGE(rammed.Object().Position().z < 20, "no farther than a push takes it");
    CHECK_MESSAGE(rammer.Object().Position().z > 0, "it wasn't stopped dead");
    // Tells how deep they sank into each other: for a robot 4 long, the centres must have stayed
    // more than 2.4 apart.
    CHECK(nearest > 0.6f * rammed.dimensionsCached.z);
    for (const Player* robot : Players::All()) {
      // With doctest's relative margin this admits roughly 23 to 41. A robot that took no ram
      // damage reads as 0 from the map and fails.
      CHECK(damage[robot] == doctest::Approx(AtHome).epsilon(0.25));
      CHECK(Length(robot->lastCollisionImpulse) > 10000);
    }
    CHECK(!warnings.Name("ram"));
    me.Meet();
  });
}

TEST_CASE("what a peer's report of hits can do is bounded by its weapon's rate and reach") {
  using enum WeaponType;
  OfflineMatch match({.bots = 1});
  Player &shooter = SpawnForFight(match), &victim = *shooter.enemyList.at(0);
  // Of 60 reports per row, least and most bound how many are believed. At 0.09 seconds apart they
  // span 5.4 seconds and must all pass; at 0 they fall on one moment, and the rate holds them
  // down.
  const struct {
    WeaponType weapon;
    float amount, distance, secondsApart;
    int least, most;  // of 60
  } rows[] = {
      {MachineGun, 0, 50, 0.09f, 60, 60},  // with the quickest perk
      {MachineGun, 0, 50, 0, 10, 22},      // less than a kill
      {RPG, 0.001f, 50, 0, 2, 14},         // the faintest blast pushes like a full one
      {Puncher, 64, 8, 0.8f, 60, 60},      {Puncher, 64, 50, 0.8f, 0, 0},
      {HealingBeam, 0, 8, 0.1f, 0, 0},      // or one could wound and heal an enemy for points
      {RobotExplosion, 40, 8, 0.1f, 0, 0},  // it hurts friends, too
  };
  for (const auto& row : rows) {
    CAPTURE(&row - rows);
    shooter.carGuns[0]->SetWeaponType(row.weapon);
    PutAt(shooter, {});
    PutAt(victim, {Forward * row.distance});
    match.Run(2);
    int believed = 0;
    for (int i = 0; i < 60; i++) {
      const HitReport hit = HitOn(victim, row.weapon, row.amount);
      // A report counts when no reason against it is found and HitCounts agrees too. GotHit is
      // never called, so the victim isn't worn down by the 60 tries.
      believed += !WhyForged(hit, shooter.playerID, shooter, victim, RoomClient::Time()) &&
                  HitCounts(hit, shooter.ActiveWeapon()->damageCurve.At(0), shooter, victim);
      if (row.secondsApart > 0) match.Run(row.secondsApart);
    }
    CHECK(believed >= row.least);
    CHECK(believed <= row.most);
  }

  // Two changes with no time between them leave the machine gun in hand and the RPG as the weapon
  // held a moment ago.
  shooter.carGuns[0]->SetWeaponType(RPG);
  shooter.carGuns[0]->SetWeaponType(MachineGun);
  const auto isRocketBelieved = [&] {
    return !WhyForged(HitOn(victim, RPG, 10), shooter.playerID, shooter, victim, RoomClient::Time());
  };
  CHECK_MESSAGE(isRocketBelieved(), "it was in the air when the gun was changed");
  match.Run(9);
  CHECK(!isRocketBelieved());
}

TEST_CASE("the only enemy may not come over") {
  TestClients().Run(2, [](TestClient& me) {
    EnterMatch(me, {.gamemode = Gamemode::TeamDeathmatch});
    // A sum of 1 stands for one player on team 0 and one on team 1, where a switch would leave
    // nobody to fight.
    me.Await([] { return Players::Find(1)->team + Players::Find(2)->team == 1; });
    CHECK(!Pilot::Current().TrySwitchTeams());
    me.Meet();
  });
}
