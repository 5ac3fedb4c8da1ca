/*
 * Fights are played out in offline matches, mostly by handing hit reports to GotHit, and for rams,
 * crashes and blasts by letting physics do it. The tests then read health, scores and the events
 * for deaths, points and chat. Fight supplies four robots and gathers those events in feed and
 * kills, so the order in which a test lets things happen is the order found there. Run lets game
 * time pass where an effect needs frames or has to wear off.
 */
#include <doctest/doctest.h>

#include "assembly/addon_on_vehicle.h"
#include "assembly/player_customization.h"
#include "assembly/player_part_collider.h"
#include "base/clock.h"
#include "core/notices.h"
#include "input/pilot.h"
#include "match/match_manager.h"
#include "network/rooms/network_view.h"
#include "physics/rigid_body.h"
#include "room/players.h"
#include "support/physics_yard.h"
#include "support/test_fight.h"
#include "support/test_robots.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "weapons/bullets/bullet.h"

TEST_CASE("a robot is worn down, dies once, is counted, and comes back") {
  OfflineMatch match({.gamemode = Gamemode::TeamDeathmatch, .bots = 1});
  Player& me = SpawnForFight(match);
  Player& enemy = *me.enemyList.at(0);
  const Trackable listener;
  float dealt = 0;
  std::vector<Player*> killers;
  // The running total after a single hit is that hit's damage, which is compared below with what
  // the enemy lacks.
  Player::damageDealt.Subscribe(listener, [&](const DamageDealt& damage) { dealt = damage.runningTotal; });
  Player::died.Subscribe(listener, [&](const Death& death) { killers.push_back(death.killer); });

  enemy.GotHit(me, HitOn(enemy, WeaponType::MachineGun));
  CHECK(dealt > 0);
  CHECK(enemy.health + enemy.shield ==
        doctest::Approx(enemy.maxHealthCached + enemy.maxShieldCached - dealt));

  Destroy(me, enemy);
  // The robot is already dead, so this hit must not add a second death.
  me.GotHit(enemy, HitOn(me, WeaponType::MachineGun));
  match.Run(0.1f);
  me.health = 1;  // as a new master, which hasn't heard of the kill, may say
  me.timeLastRespawned = Clock::Now();
  // The kill is announced again while health and respawn time make the robot look newly alive. The
  // counts below must still show one death.
  me.view->Call<&Player::PlayerKilled>(To::All, enemy.playerID, int(WeaponType::MachineGun), Vector3{},
                                       false);
  me.health = 0;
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

TEST_CASE("nobody is hurt or paid once the match is decided") {
  OfflineMatch match({.gamemode = Gamemode::TeamDeathmatch, .bots = 1});
  Player &me = SpawnForFight(match), &foe = *me.enemyList.at(0);
  // Set by hand, so that the hit and the points meet a finished match without one having to be
  // played to its end.
  MatchManager::Instance->matchFinished = true;
  foe.GotHit(me, HitOn(foe, WeaponType::Shredder, 50));
  CHECK(foe.health + foe.shield == foe.maxHealthCached + foe.maxShieldCached);
  const int score = me.score;
  me.AddScore(100);
  CHECK(me.score == score);
}

TEST_CASE("equals with the guns that they come with need 3 to 6 seconds of hits") {
  OfflineMatch match({.bots = 1});
  Player &me = SpawnForFight(match), &foe = *me.enemyList.at(0);
  // Goes through the enumeration itself, so a new body type is held to the same range without a
  // change here.
  for (const BodyType body : Enumerators<BodyType>()) {
    const float seconds = SecondsToKill(foe, me, body);
    INFO(NameOf(body), ": ", seconds);
    CHECK((seconds >= 3 && seconds <= 6));
  }
}

namespace {
// What is missing from health and shield together: of 100 and 50, with 80 and 0 left, it is 70.
// Healing makes it smaller.
float Wounds(const Player& robot) {
  return robot.maxHealthCached + robot.maxShieldCached - robot.health - robot.shield;
}

// Two against two, far apart.
struct Fight : OfflineMatch, Trackable {
  // These are set in order, once the base has created the match: me has to spawn first, since the
  // others come from its lists. The team list contains me as well, so the comparison gives index 1
  // if me stands first and 0 otherwise.
  Player &me = SpawnForFight(*this), &mate = *me.teamList.at(me.teamList[0] == &me),
         &foe = *me.enemyList.at(0), &other = *me.enemyList.at(1);
  std::string feed;
  std::vector<std::pair<Player*, WeaponType>> kills;

  Fight() : OfflineMatch({.bots = 3}) {
    // Fixed here because tests below expect exact scores, such as 200 for two kills or 50 for an
    // assist.
    GameSettings::General().pointsPerKillConstant = 100;
    GameSettings::General().pointsPerKillAssist = 50;
    // Neighbours stand 30 m apart, so a test has to move robots together before a blast or ram can
    // involve two.
    for (Player* robot : Players::All()) PutAt(*robot, {{-100, 0, 30.f * robot->playerID}});
    Player::pointsEarned.Subscribe(*this, [this](const PointsEarned& line) { feed += line.reason + ";"; });
    Notices::chatLine.Subscribe(*this, [this](const std::string& line) { feed += line + ";"; });
    Player::died.Subscribe(
        *this, [this](const Death& death) { kills.emplace_back(death.killer, death.weaponType); });
  }
  bool Says(std::string_view text) const { return feed.find(text) != feed.npos; }
  // True only if the victim ends up with less than before; a hit that is ignored or that heals
  // gives false.
  bool Hurts(Player& victim, Player& damager, WeaponType weapon, float amount = 0) {
    const float before = Wounds(victim);
    victim.GotHit(damager, HitOn(victim, weapon, amount));
    return Wounds(victim) > before;
  }
  // Also ends the protection of a new arrival, so that the robot can be hurt straight away.
  void Return(Player& robot) {
    robot.RequestRespawnToMasterClient(-1);
    EndProtection(*this);
  }
};
}  // namespace

TEST_CASE_FIXTURE(Fight, "friends, the dead and the newly arrived are spared, with exceptions") {
  using enum WeaponType;
  CHECK(!Hurts(me, me, MachineGun));
  CHECK(Hurts(me, me, RPG, 10));
  CHECK(!Hurts(mate, me, RPG, 10));
  CHECK(Hurts(mate, me, RobotExplosion, 10));
  const float wounds = Wounds(mate);
  // The explosion above has left a wound, without which there would be nothing to heal.
  mate.GotHit(me, HitOn(mate, HealingBeam));
  CHECK(Wounds(mate) < wounds);

  Destroy(foe, me);
  CHECK(!Hurts(me, foe, MachineGun));
  // Death stops a robot's bullets from counting, but not its rockets.
  CHECK(Hurts(me, foe, RPG, 10));
  // Return would end the protection that is being tested. Having moved isn't enough to lose it
  // right after arriving.
  foe.RequestRespawnToMasterClient(-1);
  foe.movedSinceSpawned = true;
  CHECK(!Hurts(foe, me, MachineGun));
}

TEST_CASE_FIXTURE(Fight,
                  "who kills a robot reads its name without the clan, or the one that stands in for it") {
  foe.username = "Ada";
  // The user name is found inside the profile name, so it is shown without clan and markup. The 90
  // letters below don't occur in theirs, and the profile name is shown instead.
  foe.profileName = "[CLAN]<b>Ada</b>";
  Destroy(foe, me);
  CHECK(feed.starts_with("Ada;"));
  feed.clear();
  other.username = std::string(90, 'W');
  other.profileName = "Guest1234";
  Destroy(other, me);
  CHECK(feed.starts_with("Guest1234;"));
}

TEST_CASE_FIXTURE(Fight, "a gun's hits end its robot's protection, a strike of its last life doesn't") {
  for (const WeaponType weapon : {WeaponType::LaserBarrage, WeaponType::MachineGun}) {
    // Reset on each turn, so the result belongs to this weapon alone.
    me.movedSinceSpawned = false;
    CHECK(Hurts(foe, me, weapon, 10));
    CHECK(me.movedSinceSpawned == (weapon == WeaponType::MachineGun));
  }
}

TEST_CASE_FIXTURE(Fight, "two kills in one blast count twice, and the tenth in a row is announced") {
  // The blast at x = 102 is 2 m from either robot, and with 1 health and no shield both die of it.
  PutAt(foe, {{100, 0, 0}});
  PutAt(other, {{104, 0, 0}});
  // Two kills on top of 8 reach exactly 10.
  me.PublishKillstreak(8);
  Run(0.1f);
  foe.shield = other.shield = 0;
  foe.health = other.health = 1;
  Bullet::ExplosionDoPlayerDamage(me, {102, 1, 0}, WeaponType::RPG, nullptr, 1);
  CHECK(
      (me.kills == 2 && foe.deaths == 1));  // at once, or the result of a match that they end would lack them
  // The kills were already counted at once; a few frames later they must not have been counted
  // again.
  Run(0.1f);
  CHECK(me.kills == 2);
  CHECK(me.killstreak == 10);
  CHECK(Says("DOUBLE KILL"));
  CHECK(Says("is on a 10 killstreak"));
  CHECK(me.pointsForMatch["kills"].count == 2);
  CHECK(me.score == 200 + me.pointsForMatch["kills_extra"].pointsTotal);
}

TEST_CASE_FIXTURE(Fight, "help is paid from a real wound on, revenge once, and giving up not at all") {
  // One bullet is too slight a wound to earn the assist, while the 40 of the rocket below is
  // enough.
  Hurts(foe, me, WeaponType::MachineGun);
  Destroy(foe, mate);
  CHECK(me.score == 0);
  Hurts(other, me, WeaponType::RPG, 40);
  Destroy(other, mate);
  CHECK(me.score == 50);

  Return(foe);
  // Being killed by foe sets up the revenge, and the next kill uses it up, so the one after that
  // is an ordinary kill.
  Destroy(me, foe);
  Return(me);
  Destroy(foe, me);
  CHECK(Says("REVENGE"));
  feed.clear();
  Return(foe);
  Destroy(foe, me);
  CHECK(!Says("REVENGE"));

  const int score = me.score;
  // Nobody has hurt me in this life, so the death goes to me: it adds a death and ends the streak
  // but costs no points.
  Pilot::Current().Respawn();
  Run(0.1f);
  CHECK(kills.back().first == &me);
  CHECK((me.score == score && me.kills == 2 && me.deaths == 2 && me.killstreak == 0));
}

TEST_CASE_FIXTURE(
    Fight, "a crash, or giving up, is blamed on whoever has just hurt the robot, never on its healer") {
  // Two blows, because the shield may swallow the first however strong it is.
  const auto crash = [](Player& robot) {
    for (int i = 0; i < 2; i++) robot.GotHit(robot, HitOn(robot, WeaponType::RAM, 9999));
  };
  // Both are hurt at the same moment. foe crashes after 5 s and the blame still falls on me, with
  // the rocket as weapon; other crashes after 11 s and has only itself to blame.
  Hurts(foe, me, WeaponType::RPG, 5);
  Hurts(other, me, WeaponType::RPG, 5);
  Run(5);
  foe.GotHit(other, HitOn(foe, WeaponType::HealingBeam));
  crash(foe);
  Run(6);
  crash(other);
  Return(foe);
  Hurts(foe, me, WeaponType::RPG, 5);
  foe.GiveUp(foe);
  CHECK(kills == decltype(kills){{&me, WeaponType::RPG}, {&other, WeaponType::RAM}, {&me, WeaponType::RPG}});
}

TEST_CASE_FIXTURE(Fight, "a lit burner sets on fire, which goes on hurting for a while") {
  me.playerCustomization->Fit({.addons = {AddonType::BulletBurner}});
  Hurts(foe, me, WeaponType::MachineGun);
  CHECK(!foe.IsBurning());
  // Lit 9 s ago, the burner is still at work. Without this the same hit sets nothing on fire, as
  // the check above shows.
  me.GetAddon(AddonType::BulletBurner)->timeLastUsed = Clock::Now() - 9;
  Hurts(foe, me, WeaponType::MachineGun);
  const float wounds = Wounds(foe);
  // No further hit follows, so new wounds can only come from the fire, which is out 2.2 s after it
  // was lit.
  Run(1);
  CHECK(Wounds(foe) > wounds);
  Run(1.2f);
  CHECK(!foe.IsBurning());
}

TEST_CASE_FIXTURE(Fight, "a blast throws wheels and legs aside") {
  for (const RobotParts& parts : {Robots::Assault, Robots::Legs}) {
    me.playerCustomization->Fit(parts);
    me.FinishAssembly();
    me.SetMaxHealth();
    PutAt(me, {{100, 0, 0}});
    // Lets the robot settle, so that the landing isn't measured as part of the push.
    Run(1);
    const float before = me.centerPosition.x;
    HitReport blast = HitOn(me, WeaponType::RPG, 20);
    // The blast goes off to the right, so the push is to the left and x has to fall.
    blast.worldHitPoint += Right * 1.5f;
    me.GotHit(foe, blast);
    Run(0.7f);
    CHECK(before - me.centerPosition.x > (me.HasLegs() ? 0.5f : 0.1f));
  }
}

TEST_CASE_FIXTURE(Fight, "a walker limps for a moment when its legs are hit") {
  me.playerCustomization->Fit(Robots::Legs);
  me.FinishAssembly();
  me.forceHandbrake = false;
  PutAt(me, {{100, 0, 0}});
  Pilot::Current().stick = Vector2{0, 1};
  // Two seconds to get up to walking speed, which the limp and the recovery are measured against.
  Run(2);
  const float speed = Length(me.Velocity());
  HitReport hit = HitOn(me, WeaponType::MachineGun);
  // Legs are hit under the part numbers of wheels.
  hit.hitIndex = FirstWheelPart;
  me.GotHit(foe, hit);
  Run(0.5f);
  CHECK(Length(me.Velocity()) < 0.75f * speed);
  Run(1.5f);
  CHECK(Length(me.Velocity()) > 0.9f * speed);
}

TEST_CASE_FIXTURE(Fight, "a ram hurts both once, a nudge and a friend nobody, and a wall its driver") {
  std::map<const Player*, int> rams;
  Player::gotHit.Subscribe(*this, [&](const RobotHit& hit) {
    // Adds 1 only for a ram by somebody else; damage that a driver does to itself on a wall isn't
    // counted.
    rams[&hit.victim] += hit.hit.weaponType == WeaponType::RAM && &hit.damager != &hit.victim;
  });
  // Starts 5.5 m short of the target and gives a single push, so at 25 m/s the run covers at most
  // about 8.75 m.
  const auto driveAt = [&](float x, float speed) {
    PutAt(me, {{x, 0, -5.5f}});
    Run(0.5f);
    me.rigidbody->SetVelocity(Forward * speed);
    Run(0.35f);
  };
  PutAt(foe, {{100, 0, 0}});
  PutAt(mate, {{130, 0, 0}});
  driveAt(100, 7);
  driveAt(130, 16);
  CHECK(Wounds(me) + Wounds(foe) + Wounds(mate) == 0);
  driveAt(100, 25);
  CHECK(rams[&me] == 1);
  CHECK(rams[&foe] == 1);
  CHECK(Wounds(foe) > 10);

  PlaceBlock({{160, 5, 0}}, {20, 10, 2});
  // The ram before may have left wounds, so only what the wall adds is measured.
  const float wounds = Wounds(me);
  driveAt(160, 35);
  CHECK(Wounds(me) > wounds + 3);
}

TEST_CASE_FIXTURE(Fight, "an aircraft that crashes blows up, and hurts the enemy beside it") {
  me.playerCustomization->Fit(Robots::Wings);
  me.FinishAssembly();
  me.SetMaxHealth();
  PlaceBlock({{160, 5, 0}}, {20, 10, 2});
  PutAt(foe, {{163, 0, -4}});
  const auto flyAtWall = [&](float speed) {
    PutAt(me, {{160, 3, -7}});
    me.hadAllGroundSinceJump = false;
    const float wounds = Wounds(me);
    // Holds the speed on every frame until the first wound, then stops the aircraft, so that one
    // flight makes one crash.
    beforeFrame = [&] { me.rigidbody->SetVelocity(Wounds(me) > wounds ? Vector3{} : Forward * speed); };
    Run(0.7f);
    // The function refers to this call's own variables and must be gone before they are.
    beforeFrame = {};
  };
  flyAtWall(8);
  CHECK(Wounds(me) == 0);
  flyAtWall(20);
  // A crash that is survived hurts the aircraft alone. With 5 health left, the next one kills it,
  // and only then does the enemy beside it suffer.
  CHECK((Wounds(me) > 10 && me.IsAlive() && Wounds(foe) == 0));
  me.shield = 0;
  me.health = 5;
  flyAtWall(20);
  CHECK(kills == decltype(kills){{&me, WeaponType::RAM}});
  CHECK(Wounds(foe) > 0);
}

TEST_CASE_FIXTURE(Fight, "a robot remembers who hurt it with what, until either has a new life") {
  Hurts(me, other, WeaponType::RPG, 10);
  Hurts(me, foe, WeaponType::RPG, 15);
  Hurts(me, me, WeaponType::RPG, 5);
  Destroy(other, mate);
  // Taken before the kill, since this is the amount that the last entry should show.
  const float left = me.health + me.shield;
  Destroy(me, foe);
  // Both entries are foe's, one for each weapon. What other did went with its death, and the
  // robot's own rocket isn't listed.
  REQUIRE(me.damagesReceived.size() == 2);
  CHECK(me.damagesReceived[0].damage == doctest::Approx(15).epsilon(0.15));
  CHECK(me.damagesReceived[1].weaponType == WeaponType::MachineGun);
  CHECK(me.damagesReceived[1].damage == doctest::Approx(left));
  Return(me);
  CHECK(me.damagesReceived.empty());
}
