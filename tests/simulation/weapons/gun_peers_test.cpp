// LABELS real_time
#include <doctest/doctest.h>

#include "base/clock.h"
#include "base/log.h"
#include "camera/car_smooth_follow.h"
#include "core/frame_context.h"
#include "network/rooms/network_view.h"
#include "room/players.h"
#include "support/gun_range.h"
#include "support/logged_warnings.h"
#include "support/test_fight.h"
#include "support/test_match.h"

namespace {
constexpr int Shooter = 1, ShooterID = 2, VictimID = 3;

// Wraps the beforeFrame that is already there instead of replacing it, because the client's pace
// hangs on it. The old one is copied into the capture before the new one is assigned. The target
// is held by reference and must outlive the client's remaining frames. The angle is worked out
// anew each frame, as the camera may move.
void KeepLookingAt(TestClient& me, const Player& target) {
  me.beforeFrame = [&target, keepPace = me.beforeFrame] {
    keepPace();
    CarSmoothFollow& camera = *CarSmoothFollow::Instance;
    camera.angleOffset = Along(target.centerPosition - FrameContext::Current().cameraPose.position);
  };
}
}  // namespace

TEST_CASE("three machines see the same shots, and each hit is reported once") {
  // The same function runs on three machines, and Run returns the text that each handed to Report.
  // Meet is where they wait for each other.
  const std::vector<std::string> seen = TestClients().Run(3, [](TestClient& me) {
    Player& own = EnterMatchAlive(me, {.gamemode = Gamemode::FFA});
    const Player &shooter = *Players::Find(ShooterID), &victim = *Players::Find(VictimID);
    // The shooter stands at the origin with the victim 25 ahead, and the third machine's robot is
    // 60 to the side, out of the line of fire.
    PutAt(own, {{me.number == 0 ? 60.f : 0, 0, me.number == Shooter ? 0.f : 25}});
    own.movedSinceSpawned = true;
    if (me.number == Shooter) KeepLookingAt(me, victim);
    me.Run(1.5f);
    const float whole = victim.health + victim.shield;
    HitLog hits;
    ShotLog log;

    // One slow shot, a short string of quick ones, and a rocket.
    for (const auto& [type, count] :
         {std::pair{WeaponType::Sniper, 1u}, {WeaponType::MP14, 5u}, {WeaponType::RPG, 1u}}) {
      // Every machine sets this on its own copy of the shooter, and the meeting after it makes
      // sure that none lags behind when the first shot comes.
      shooter.carGuns[0]->SetWeaponType(type);
      me.Meet();
      if (me.number == Shooter) {
        // The log is not cleared between guns, so the goals are 1, 6 and 7 shots.
        const size_t goal = log.shots.size() + count;
        Pilot::Current().SetShooting(true);
        me.Await([&] { return log.shots.size() == goal; });
        Pilot::Current().SetShooting(false);
      }
      me.Meet();
      me.Run(type == WeaponType::Sniper ? 1.8f : 1.1f);  // longer than until the next shot would be due
    }
    REQUIRE(log.shots.size() == 7);
    // The shooter's machine alone reports hits. The others see the same seven shots but must not
    // count them a second time.
    CHECK(hits.reports.size() == (me.number == Shooter ? 7 : 0));
    CHECK(victim.health + victim.shield < whole);
    const GunShot& rocket = log.shots.back();
    // The direction is worked out from the shot as this machine received it. Equal texts therefore
    // mean that seed, spread and place of firing arrived alike.
    const Vector3 direction = Spray(PlayerCustomizables::Get(WeaponType::RPG), rocket).Next()->direction;
    me.Report(Text(rocket.bulletID, " ", direction.x, " ", direction.y, " ", rocket.firePosition.z));
  });
  CHECK(seen[0] == seen[1]);
  CHECK(seen[0] == seen[2]);
}

TEST_CASE("a rocket bursts at the robot that it has hit also where it is seen to fly past") {
  TestClients().Run(2, [](TestClient& me) {
    Player& own = EnterMatchAlive(me);
    Player& victim = *Players::Find(1);
    Players::Find(ShooterID)->carGuns[0]->SetWeaponType(WeaponType::RPG);
    EndProtection(me);
    const HitLog hits;
    if (me.number == Shooter) {
      const Vector3 above = own.centerPosition + Up * 3;
      // Fired straight up from above the shooter, so that on neither machine it comes near the
      // victim by itself.
      own.FireExplosive(
          0, {.firePosition = above, .muzzleForward = Up, .weaponType = WeaponType::RPG, .bulletID = 7});
      me.Run(.2f);
      HitReport hit =
          HitOn(victim, WeaponType::RPG, PlayerCustomizables::Get(WeaponType::RPG).directHitDamage);
      // The same number as the bulletID above, which ties this report to the rocket in flight.
      hit.shotID = 7;
      HitReports::Send(victim, own, hit);
    }
    me.Meet();
    me.Run(.2f);
    // What counts is the other machine, where the rocket has to leave its path and end within 5 of
    // the victim.
    if (me.number == Shooter) return;
    REQUIRE(hits.ends.size() == 1);
    CHECK(Distance(hits.ends[0], victim.centerPosition) < 5);
  });
}

TEST_CASE("a peer's impossible shots are dropped and logged once, and nobody fires another's guns") {
  TestClients().Run(2, [](TestClient& me) {
    EnterMatchAlive(me);
    Players::Find(ShooterID)->carGuns[0]->SetWeaponType(WeaponType::RPG);
    ShotLog log;
    int warnings = 0;
    Log::written.Subscribe(
        log, [&](LogLevel, const std::string& line) { warnings += line.find("no gun can") != line.npos; });
    me.Meet();
    if (me.number == Shooter) {
      // Makes the remote call directly, past the code that fires a gun, so that values can be sent
      // which that code would not produce.
      const auto send = [](int robot, int gun, int weapon, Vector3 from, Vector3 direction, float spread) {
        Players::Find(robot)->view->Call<&Player::RpcFireExplosive>(To::Others, gun, from, direction,
                                                                    Vector3{}, weapon, 1, spread, 1, 77);
      };
      constexpr int Rocket = int(WeaponType::RPG);
      for (const int gun : {-1, 3}) send(ShooterID, gun, Rocket, Up, Up, 0);
      for (const int weapon : {-1, 0, 9999}) send(ShooterID, 0, weapon, Up, Up, 0);
      for (const float number : {NAN, INFINITY, 1e30f}) {
        send(ShooterID, 0, Rocket, Up * number, Up, 0);
        send(ShooterID, 0, Rocket, Up, Up * number, 0);
        send(ShooterID, 0, Rocket, Up, Up, number);
      }
      send(ShooterID, 0, Rocket, Up, {}, 0);
      send(ShooterID, 0, int(WeaponType::SOKMFGS), Up, Up, 0);
      // Robot 1 belongs to the other machine, so the sender has no right to its guns.
      send(1, 0, Rocket, Up, Up, 0);
      // The one proper shot comes last. The receiver waits for it, and by then the 17 before it
      // must have left no shot in the log and just one warning of this kind.
      send(ShooterID, 0, Rocket, Up * 99, Up, 0);
      return;
    }
    me.Await([&] { return !log.shots.empty(); });
    REQUIRE(log.shots.size() == 1);
    CHECK(log.shots[0].firePosition == Up * 99);
    CHECK(warnings == 1);
  });
}

TEST_CASE("a peer fires no faster than its gun, and not long after its death") {
  TestClients().Run(2, [](TestClient& me) {
    EnterMatchAlive(me);
    Player& shooter = *Players::Find(ShooterID);
    shooter.carGuns[0]->SetWeaponType(WeaponType::RPG);
    ShotLog log;
    const LoggedWarnings warnings;
    // Both machines call this and meet before and after. The shooter's machine fires the rockets,
    // while the other waits up to 5 seconds for the warning that it refused one.
    const auto fireUntilRefused = [&](int rockets, const char* refusal) {
      me.Meet();
      if (!shooter.isMine) me.Await([&] { return warnings.Name(refusal); }, 5);
      for (int i = 0; shooter.isMine && i < rockets; i++)
        shooter.FireExplosive(0,
                              {.firePosition = Up * 99, .muzzleForward = Up, .weaponType = WeaponType::RPG});
      me.Meet();
    };
    fireUntilRefused(20, "more shots than");
    if (!shooter.isMine) {
      // Of 20 rockets sent at once, a few may pass to allow for uneven arrival, but fewer than
      // half.
      CHECK((log.shots.size() >= 2 && log.shots.size() < 10));
      // Only the receiver takes the shooter for dead, 2 seconds ago. The shooter's own copy lives
      // on and so still sends its rocket. This has to happen before the next meeting lets it fire.
      shooter.health = 0;
      shooter.timeLastKilled = Clock::Now() - 2;
    }
    fireUntilRefused(1, "from the dead");
  });
}
