// LABELS real_time
// What an honest peer does still counts when the line is bad and the master can't keep up.
#include <doctest/doctest.h>

#include "base/clock.h"
#include "catalogue/weapon.h"
#include "objects/game.h"
#include "physics/rigid_body.h"
#include "room/players.h"
#include "support/gun_range.h"
#include "support/logged_warnings.h"
#include "support/test_fight.h"
#include "weapons/bullets/guided_shots.h"

namespace {
constexpr int ShooterID = 2, VictimID = 3;
constexpr Roughness BadLine{.delay = 0.15f, .jitter = 0.03f, .loss = 0.02f};

// Fires as many shots as are due by the clock, not one a frame, so a slow frame is made up for by
// several shots in the next. At 600 RPM it is 11 shots a second: after half a second 5.5 are due,
// and the loop stops at 6.
void FireSteadily(TestClient& me, Player& shooter, Player& victim, int shots) {
  constexpr float QuickestPerk = 1.1f;
  const float began = Clock::Now(), shotsASecond = shooter.ActiveWeapon()->RPM / 60 * QuickestPerk;
  int fired = 0;
  me.Await([&] {
    for (; fired < std::min<float>(shots, Clock::Since(began) * shotsASecond); fired++)
      victim.GotHit(shooter, HitOn(victim, shooter.activeWeaponType));
    return fired == shots;
  });
}

void DriveOff(TestClient& me, Player& robot, float seconds) {
  // The comma makes the condition false, so this runs for the full time. The velocity is set anew
  // each time, or the robot would slow down; in four seconds it covers about 100.
  me.RunUntil([&] { return robot.rigidbody->SetVelocity(Right * 25), false; }, seconds);
}

// As in the game's own loop, a frame is told the time that has passed before it.
void RunSlowly(TestClient& me, float frameTime, int frames) {
  for (int frame = 0; frame < frames; frame++) {
    me.Hang(frameTime);
    Game::RunFrame(frameTime);
  }
}
}  // namespace

TEST_CASE("a master that crawls or hangs believes every hit of a steady gun on a robot that drives off") {
  struct Row {
    float frameTime;
    int frames;
  };
  // Ten frames of 0.4 seconds are a master that crawls, and one of 3.5 seconds is a master that
  // hangs for most of the fight.
  for (const Row row : {Row{0.4f, 10}, {3.5f, 1}})
    TestClients(BadLine).Run(3, [&](TestClient& me) {
      constexpr int Shots = 40;
      Player& own = EnterMatchAlive(me);
      Player &shooter = *Players::Find(ShooterID), &victim = *Players::Find(VictimID);
      PutAt(own, {{-100, 0, me.number * 20.f}});
      EndProtection(me);
      me.Run(1);
      const LoggedWarnings warnings;
      int believed = 0;
      // Counts the shooter's hits on each machine. The victim's health is put back after every
      // hit, since forty of them could kill it and end the count early.
      Player::gotHit.Subscribe(own, [&](const RobotHit& blow) {
        believed += &blow.damager == &shooter;
        victim.health = 1000;
      });
      me.Meet();
      if (shooter.isMine)
        FireSteadily(me, shooter, victim, Shots);
      else if (victim.isMine)
        DriveOff(me, victim, 4);
      else
        RunSlowly(me, row.frameTime, row.frames);
      // Hits that are still on their way or queued at the master get three more seconds to be
      // counted.
      me.RunUntil([&] { return believed == Shots; }, 3);
      INFO("frames of ", row.frameTime, " s");
      CHECK(believed == Shots);
      CHECK(!warnings.Name("dropped"));
    });
}

TEST_CASE("a missile doesn't burst before its shooter's eyes while word of it is still on its way") {
  TestClients({.delay = 0.2f}).Run(2, [](TestClient& me) {
    Player& own = EnterMatchAlive(me, {.gamemode = Gamemode::Conquest});
    Player& shooter = *Players::Find(ShooterID);
    shooter.carGuns[0]->SetWeaponType(WeaponType::RPG11);
    me.Run(0.5f);
    me.Meet();
    // The missile starts above the robot and flies straight up, so that nothing is in its path and
    // it has no reason to burst early.
    if (shooter.isMine)
      own.FireExplosive(0, {.firePosition = own.centerPosition + Up * 3,
                            .muzzleForward = Up,
                            .weaponType = WeaponType::RPG11,
                            .bulletID = 7});
    // Long enough for the news to cross the slow line. Both the shooter and the other client then
    // have to hold exactly one missile.
    me.Run(1.3f);
    CHECK(GuidedShots::Current().guidedBullets.size() == 1);
  });
}
