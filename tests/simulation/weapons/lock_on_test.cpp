// LABELS real_time
#include <doctest/doctest.h>

#include "assembly/addon_on_vehicle.h"
#include "assembly/player_customization.h"
#include "camera/car_smooth_follow.h"
#include "catalogue/addon.h"
#include "core/frame_context.h"
#include "physics/rigid_body.h"
#include "room/players.h"
#include "support/gun_range.h"
#include "support/logged_warnings.h"
#include "support/test_fight.h"
#include "weapons/bullets/guided_shots.h"
#include "weapons/guns/lock_on_system.h"

namespace {
// Has the crosshair settled 80 m ahead before a test begins, which is where PlaceAside(0) puts a
// robot by default. The base class is built first, so the range stands by the time the lock-on
// system is looked up.
struct Launcher : GunRange {
  const LockOnSystem& system = LockOnSystem::Current();

  explicit Launcher(WeaponType type = WeaponType::RPG11, float framesASecond = 60)
      : GunRange(type, framesASecond) {
    SettleOn({0, 1, 80});
  }
  // The angle is measured at the eye, so it is how far the robot stands from a crosshair that
  // points straight ahead; the eye's height is dropped to put the robot on the ground.
  // PlaceAside(5) stands 80 m off and about 7 m to the side.
  Player& PlaceAside(float degrees, float metres = 80, int team = AlienTeam) {
    const Vector3 eye = Eye().position;
    return PlaceRobot(Robots::Assault, {Vector3{eye.x, 0, eye.z} + About(Up, degrees) * Forward * metres},
                      team);
  }
  Bullet& Missile() const { return *GuidedShots::Current().guidedBullets.at(0); }
};

// The robot goes straight on from there, whatever it stands on.
void Carry(EmptyGame& game, Player& robot, Vector3 start, Vector3 velocity) {
  // The place is worked out from the time since the start, not added up frame by frame, so the
  // path is the same at any frame rate: from {-20, 0, 25} at {10, 0, 0} the robot is at {0, 0, 25}
  // after 2 s. The hook that was there before is copied and called first, as the assignment would
  // otherwise lose it. The robot is held by reference and must outlive the hook's last call.
  game.beforeFrame = [&robot, start, velocity, began = Clock::Now(), before = game.beforeFrame] {
    if (before) before();
    robot.rigidbody->Place({start + velocity * Clock::Since(began), Along(velocity)});
    robot.rigidbody->SetVelocity(velocity);
  };
}
}  // namespace

TEST_CASE_FIXTURE(Launcher, "a launcher marks enemies near the crosshair, and locks on the nearest to it") {
  // Three of these four may not be marked: one is 20 degrees off, one is on the shooter's own
  // team, one stands 10 m beyond the missile's range. That leaves the robot at -12 degrees, which
  // gets a marker but is too far aside to be locked on.
  PlaceAside(20);
  PlaceAside(0, 50, HumanTeam);
  PlaceAside(-2, Gun().weapon->guidedBulletMaxDistance + 10);
  PlaceAside(-12);
  HoldTrigger(2);
  CHECK(system.Markers().size() == 1);
  CHECK(robot->playerIDLockingOnto == -1);

  PlaceAside(-7);
  const Player& nearest = PlaceAside(5);
  HoldTrigger(1.3f);
  CHECK(system.Markers().size() == 3);
  CHECK(robot->playerIDLockingOnto == nearest.playerID);
  // The lock takes more than 1.3 s and at most 1.7 s to build. Until then the trigger is held
  // without a shot, though the robot at 5 degrees is already preferred to those at -7 and -12.
  CHECK(shots.empty());
  HoldTrigger(.4f);
  REQUIRE(shots.size() == 1);
  CHECK(shots[0].targetPlayerID == nearest.playerID);
}

TEST_CASE("a launcher locks on what fills its sights, though the crosshair isn't on its middle") {
  GunRange range(WeaponType::RPG11);
  const Player& target = PlaceRobot(Robots::Assault, {Forward * 4});
  range.SettleOn(target.centerPosition);
  range.EnterSights();
  range.Run(.5f);
  range.Follow().AddToLookDelta({0, 12, 0});
  range.Run(2);
  // Makes sure that the view has really left the middle of the target; otherwise the lock would
  // show nothing. At 80 m a robot 12 degrees off isn't locked on, but at 4 m its body still fills
  // the sights.
  REQUIRE(target.angleFromCamera > 10);
  CHECK(LockOnSystem::Current().LockedTarget() == &target);
}

// doctest runs the case anew for each subcase, with a fresh fixture, so each way of losing the
// lock starts from a lock that has been proved. The same .15 s and the same two checks then serve
// them all.
TEST_CASE_FIXTURE(Launcher, "a lock is lost") {
  Player& target = PlaceAside(0);
  Run(2);
  REQUIRE(system.LockedTarget() == &target);
  SUBCASE("behind a wall") {
    // Stands 20 m in front of the target, across the line from the eye.
    PlaceBlock({{0, 0, 60}}, {30, 30, 1});
  }
  SUBCASE("with the target's death") {
    target.health = 0;
  }
  SUBCASE("when the target leaves") {
    target.Object().Destroy();
  }
  SUBCASE("with another gun") {
    robot->EquipWeapon(1, 0);
  }
  SUBCASE("while reloading") {
    // The lock is already complete, so the trigger fires at once and the rest of the time falls
    // into the reload.
    HoldTrigger(1.2f);
  }
  SUBCASE("for a launcher against aircraft") {
    PlayerCustomizables::Get(WeaponType::RPG11).guidedTowardsGroundTargets = false;
  }
  Run(.15f);
  CHECK(system.Markers().empty());
  CHECK(robot->playerIDLockingOnto == -1);
}

TEST_CASE_FIXTURE(Launcher, "a lock that slips winds back as fast as it was built") {
  const Player& target = PlaceAside(0);
  Run(2);
  LookAt(About(Up, 13) * target.centerPosition);
  // Half a second at 13 degrees takes about half a second off the lock. Of that, .3 s back on the
  // target isn't enough to regain it, but .65 s is; a lock built from nothing would need more than
  // 1.3 s.
  Run(.5f);
  CHECK_FALSE(system.CurrentTarget());
  LookAt(target.centerPosition);
  Run(.3f);
  CHECK_FALSE(system.LockedTarget());
  Run(.35f);
  CHECK(system.LockedTarget() == &target);
}

TEST_CASE("missiles reach robots that drive or fly across their way") {
  struct Prey {
    RobotParts parts;
    Vector3 start, velocity;
  };
  const Prey preys[] = {{Robots::Scout, {-20, 0, 25}, {10, 0, 0}},
                        {Robots::Scout, {-50, 0, 80}, {25, 0, 0}},
                        {Robots::Tank, {30, 0, 190}, {-12, 0, -5}},
                        {Robots::Helicopter, {-40, 40, 120}, {22, 2, 0}},
                        {Robots::Wings, {80, 50, 110}, {-40, 0, 10}}};
  for (const WeaponType type : {WeaponType::RPG11, WeaponType::S43TriRocket})
    for (const float framesASecond : {30, 120})
      for (const Prey& prey : preys) {
        INFO(NameOf(type), " at ", framesASecond, " frames, ", prey.start.z, " m");
        // A new range for each of the 20 combinations, so that no missile, report or robot is left
        // over from the one before.
        Launcher range(type, framesASecond);
        Player& target = PlaceRobot(prey.parts);
        Carry(range, target, prey.start, prey.velocity);
        Pilot::Current().SetShooting(true);
        // The comma makes each frame turn the crosshair to the moving target before it asks
        // whether the shot has gone, so the lock can build up while the robot crosses.
        REQUIRE(range.RunUntil([&] { return range.LookAt(target.centerPosition), !range.shots.empty(); }, 3));
        Pilot::Current().SetShooting(false);
        range.Look(0, 180);  // it needs no more help
        range.RunUntil([] { return GuidedShots::Current().guidedBullets.empty(); }, 6);
        // Each projectile of the salvo has to report the target exactly once, and at least one of
        // them by a direct hit and not just by its blast.
        CHECK(std::ranges::count(range.reports, &target, &HitLog::Report::victim) ==
              range.Gun().weapon->projectilesPerShot);
        CHECK(std::ranges::count(range.reports, false, &HitLog::Report::isSplash) > 0);
      }
}

TEST_CASE_FIXTURE(Launcher, "a missile on its way") {
  Player& target = PlaceAside(0, 150);
  Run(2);
  // The lock was built in the 2 s before, so a single frame of trigger is enough to fire.
  HoldTrigger(frameTime);
  Run(.9f);
  SUBCASE("has climbed over cover") {
    CHECK(Missile().flight.position.y > 10);
  }
  SUBCASE("goes off when its target dies") {
    target.health = 0;
    Run(.05f);
    CHECK(ends.size() == 1);
  }
  SUBCASE("follows a decoy of the other side only") {
    Weapon& flare = PlayerCustomizables::Get(WeaponType::Sniper);
    // The flag alone makes a decoy of an ordinary bullet. One is fired for each side, 30 m to the
    // right and 30 m to the left of the missile, so that distance can't decide between them and
    // only the team can.
    flare.isLockonDistraction = true;
    const Vector3 own = Missile().flight.position + Right * 30, enemys = own - Right * 60;
    Bullet::Fire({*robot, WeaponType::Sniper, own, Up});
    Bullet::Fire({target, WeaponType::Sniper, enemys, Up});
    Run(.5f);
    REQUIRE(ends.size() == 1);
    CHECK(Distance(ends[0], enemys) < 6);
  }
}

namespace {
constexpr int LockerID = 2, LockedID = 3;
}

TEST_CASE("three machines see the same flight, the victim is warned, and the master reports the hit") {
  TestClients({.delay = .03f}).Run(3, [](TestClient& me) {
    Player& own = EnterMatchAlive(me, {.gamemode = Gamemode::FFA});
    const Player &shooter = *Players::Find(LockerID), &victim = *Players::Find(LockedID);
    shooter.carGuns[0]->SetWeaponType(WeaponType::RPG11);
    PutAt(own, {{me.number == 0 ? 150.f : 0, 0, -60}});
    // Only the machine that owns the victim drives it; the others learn its path over the network.
    if (victim.isMine) Carry(me, own, {-60, 0, 70}, {15, 0, 0});
    EndProtection(me);
    const float whole = victim.health + victim.shield;
    HitLog hits;
    const auto& missiles = GuidedShots::Current().guidedBullets;
    bool wasWarned = false;
    if (shooter.isMine) Pilot::Current().SetShooting(true);
    me.Await([&] {
      CarSmoothFollow::Instance->angleOffset =
          Along(victim.centerPosition - FrameContext::Current().cameraPose.position);
      // Gathered over all frames, since the locking may be over by the frame in which the missile
      // appears.
      wasWarned |= LockOnSystem::IsLockingOnto(shooter, victim);
      return !missiles.empty();
    });
    Pilot::Current().SetShooting(false);
    CHECK(wasWarned);
    CHECK(GuidedShots::IsAimedAt(missiles[0], victim));

    // Only the stream can tell the others of this.
    if (me.number == 0) missiles[0]->flight.position.x += 40;
    float farthestAside = 0;
    me.Await([&] {
      // Keeps the farthest point seen on this machine. To pass 25 m on the two others, the
      // master's push of 40 m has to have reached them.
      if (!missiles.empty()) farthestAside = std::max(farthestAside, missiles[0]->flight.position.x);
      return missiles.empty();
    });
    CHECK(farthestAside > 25);
    REQUIRE(hits.ends.size() == 1);
    CHECK(Distance(hits.ends[0], victim.centerPosition) < 8);
    // Each machine sees the one burst, but only the master turns it into a report. The wait below
    // then lets the damage arrive everywhere.
    CHECK(hits.reports.size() == (me.number == 0 ? 1 : 0));
    me.Await([&] { return victim.health + victim.shield < whole; }, 3);
  });
}

namespace {
// Goes round the trigger and the lock, so that a test picks the moment and the target itself. Call
// it only on the machine that owns the shooter; the others get the shot over the network.
void SendMissile(Player& shooter, const Player& target) {
  const Vector3 from = shooter.centerPosition + Up * 2;
  shooter.FireExplosive(0, {.firePosition = from,
                            .muzzleForward = Forward,
                            .weaponType = WeaponType::RPG11,
                            .bulletID = 7,
                            .targetPlayerID = target.playerID});
}
}  // namespace

TEST_CASE("a missile is seen to burst at the robot that it hits, also over a long line") {
  TestClients({.delay = .1f}).Run(2, [](TestClient& me) {
    Player& own = EnterMatchAlive(me);
    const Player &shooter = *Players::Find(LockerID), &victim = *Players::Find(1);
    shooter.carGuns[0]->SetWeaponType(WeaponType::RPG11);
    EndProtection(me);
    PutAt(own, {{0, 0, -60}});
    me.Meet();
    if (victim.isMine) Carry(me, own, {-50, 0, 30}, {30, 0, 0});
    me.Run(1);
    const HitLog hits;
    if (shooter.isMine) SendMissile(own, victim);
    me.Await([&] { return !hits.ends.empty(); });
    // Each machine measures against the victim where it shows it itself. At 30 m/s the robot
    // covers 3 m in the .1 s of delay, so a burst at a stale place would soon be out of bounds.
    CHECK(Distance(hits.ends[0], victim.centerPosition) < 5);
  });
}

TEST_CASE("a missile is seen to burst at the wall that its target has gone behind") {
  TestClients({.delay = .05f}).Run(2, [](TestClient& me) {
    Player& own = EnterMatchAlive(me);
    const Player &shooter = *Players::Find(1), &victim = *Players::Find(2);
    shooter.carGuns[0]->SetWeaponType(WeaponType::RPG11);
    // The wall is 12 m ahead of the shooter and 28 m short of the victim, so a burst more than 20
    // m from the victim can't have been at the robot. No lock would hold through it, which is why
    // the missile is sent directly.
    PlaceBlock({{0, 0, -48}}, {60, 60, 1});
    PutAt(own, {{0, 0, shooter.isMine ? -60.f : -20}});
    me.Meet();
    me.Run(1);
    const HitLog hits;
    if (shooter.isMine) SendMissile(own, victim);
    me.Await([&] { return !hits.ends.empty(); });
    CHECK(Distance(hits.ends[0], victim.centerPosition) > 20);
  });
}

TEST_CASE("a missile is seen to end with its target") {
  TestClients().Run(2, [](TestClient& me) {
    Player& own = EnterMatchAlive(me);
    Player &shooter = *Players::Find(1), &victim = *Players::Find(2);
    shooter.carGuns[0]->SetWeaponType(WeaponType::RPG11);
    PutAt(own, {{0, 0, shooter.isMine ? -60.f : 60}});
    me.Meet();
    me.Run(1);
    const HitLog hits;
    if (shooter.isMine) SendMissile(own, victim);
    me.Await([] { return !GuidedShots::Current().guidedBullets.empty(); });
    // Every machine zeroes its own copy once it sees the missile, so each has to end the flight by
    // itself.
    victim.health = 0;
    me.Run(.1f);
    CHECK(hits.ends.size() == 1);
  });
}

TEST_CASE_FIXTURE(Launcher,
                  "a missile that the master doesn't list ends, but not before it can have heard of it") {
  PlaceAside(0, 150);
  Run(2);
  HoldTrigger(frameTime);
  Run(.4f);
  // After .4 s of flight an empty list proves nothing, as the master may not have heard of the
  // missile yet.
  GuidedShots::Current().FollowMaster({}, 0);
  CHECK(ends.empty());
  const Bullet& missile = Missile();
  SUBCASE("never") {
    Run(.2f);
    // The list names another missile only. By now .6 s have passed, which is long enough for the
    // master to have known this one.
    GuidedShots::Current().FollowMaster({{missile.guidedBulletID + 1, Up, Up}}, 0);
  }
  SUBCASE("no longer") {
    // Once the master has listed the missile, its absence from the next list ends it at once,
    // however young it is.
    GuidedShots::Current().FollowMaster(GuidedShots::Current().States(), 0);
    CHECK(ends.empty());
    GuidedShots::Current().FollowMaster({}, 0);
  }
  CHECK(ends.size() == 1);
}

TEST_CASE("a peer's missile needs a target that it can have locked on, and starts at its robot") {
  TestClients().Run(2, [](TestClient& me) {
    Player& own = EnterMatchAlive(me);
    Player& shooter = *Players::Find(LockerID);
    shooter.carGuns[0]->SetWeaponType(WeaponType::RPG11);
    const ShotLog log;
    const LoggedWarnings warnings;
    me.Meet();
    if (shooter.isMine) {
      // The first three are refused in turn: a target that is the shooter itself, a start 200 m
      // above the robot, and a gun moving at 1990 m/s. The last is in order and comes at the end,
      // so that its arrival tells the other machine that the rest have been judged.
      for (const auto& [height, speed, target] :
           {std::tuple{2.f, 0.f, LockerID}, {200.f, 0.f, 1}, {3.f, 1990.f, 1}, {3.f, 30.f, 1}})
        own.FireExplosive(0, {.firePosition = own.centerPosition + Up * height,
                              .muzzleForward = Up,
                              .gunVelocity = Up * speed,
                              .weaponType = WeaponType::RPG11,
                              .targetPlayerID = target});
      return;
    }
    me.Await([&] { return !log.shots.empty(); });
    CHECK(log.shots.size() == 1);
    CHECK(warnings.Name("can't lock on"));
    CHECK(warnings.Name("flung faster"));
    CHECK(warnings.Name("far from its robot"));
  });
}

TEST_CASE_FIXTURE(Launcher, "flares lead a missile astray, and nobody locks on a robot that has them out") {
  Player& target = PlaceAside(0, 150);
  target.playerCustomization->SetCustomization(PlayerCustomizables::Get(AddonType::Flares), 0);
  HoldTrigger(1.8f);
  REQUIRE(shots.size() == 1);
  target.GetAddonOnSlot(0)->Use();
  Run(.3f);
  CHECK(system.Markers().empty());
  RunUntil([&] { return GuidedShots::Current().guidedBullets.empty(); }, 8);
  REQUIRE(ends.size() == 1);
  CHECK(Distance(ends[0], target.centerPosition) > 5);
  // Blasts may still graze the target; only a direct hit would mean that the flares had failed.
  CHECK(std::ranges::none_of(reports, [](const Report& hit) { return !hit.isSplash; }));
}
