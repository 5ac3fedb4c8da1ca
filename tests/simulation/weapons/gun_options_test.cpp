// What the catalogue and the tuning can turn on for a gun, though no shipped one has it.
#include <doctest/doctest.h>

#include "support/gun_range.h"
#include "tuning/game_settings.h"
#include "tuning/gun_settings.h"

using doctest::Approx;

TEST_CASE_FIXTURE(GunRange, "a recoil pattern leads the view and the spread point by point") {
  Weapon& weapon = PlayerCustomizables::Get(WeaponType::MachineGun);
  // The first two numbers of a point are angles of the view, the third is the spread. The first
  // point holds before any shot and each shot moves on by one, so three shots lead to the fourth:
  // -1.2, -.5 and .9.
  weapon.recoilPattern = {{0, 0, .1f}, {-.4f, .2f, .3f}, {-1, .2f, .4f}, {-1.2f, -.5f, .9f}};
  weapon.hipfireRecoilMultiplier = 1;
  PlayerCustomizables::Rules().useRecoilPatterns = true;
  // Gives the gun time to take up the spread of the first point.
  Run(.1f);
  REQUIRE(Gun().currentSpread == Approx(.1f));
  Pilot::Current().SetShooting(true);
  REQUIRE(RunUntil([&] { return shots.size() == 3; }, 1));
  CHECK(Gun().recoilAngles.x == Approx(-1.2f));
  CHECK(Gun().recoilAngles.y == Approx(-.5f));
  CHECK(Gun().currentSpread == Approx(.9f));
}

TEST_CASE_FIXTURE(GunRange, "a gun that can't turn fires straight ahead, wherever its owner looks") {
  PlayerCustomizables::Get(WeaponType::MachineGun).canRotate = false;
  // A point 45 degrees to the right, far outside the 2 degrees allowed below.
  SettleOn(robot->centerPosition + Vector3{50, 0, 50});
  HoldTrigger(.3f);
  REQUIRE_FALSE(shots.empty());
  CHECK(Angle(shots.back().muzzleForward, robot->Object().Ahead()) < 2);
}

TEST_CASE("a thick shot of one's own hits what it grazes") {
  for (const bool isOwn : {true, false}) {
    Range range;
    PlayerCustomizables::Get(WeaponType::PlasmaRifle).rayThickness = .5f;
    Player& shooter = isOwn ? PlaceOwnRobot() : PlaceRobot();
    // The block begins at x .3 and the shot flies along x 0. A thin shot passes it, and one with a
    // thickness of .5 touches it.
    PlaceBlock({{.8f, 0, 20}}, {1, 9, 1});
    FireAlong(shooter, WeaponType::PlasmaRifle, {0, 3, 3}, Forward);
    range.Run(.3f);
    CHECK(range.ends.size() == size_t(isOwn));
  }
}

TEST_CASE("a fuse for aircraft lets the rest be") {
  for (const bool isOnlyForAircraft : {true, false}) {
    Range range;
    PlayerCustomizables::Get(WeaponType::Doom).onlyExplodeNearAirTargets = isOnlyForAircraft;
    PlaceRobot(Robots::Assault, {Forward * 40});
    // The rocket passes the robot 2 to the side without touching it, so only its fuse can end the
    // flight.
    FireAlong(PlaceOwnRobot(), WeaponType::Doom, {2, 2, 0}, Forward);
    range.Run(.8f);
    CHECK(range.ends.empty() == isOnlyForAircraft);
  }
}

TEST_CASE("a rocket whose motor starts late flies on slowly until then") {
  Range range;
  PlayerCustomizables::Get(WeaponType::RPG).accelerationDelay = .2f;
  Bullet& rocket = FireAlong(PlaceOwnRobot(), WeaponType::RPG, Up * 20, Forward);
  range.Run(.2f);
  // The speed is still the one at launch when the delay is over. The next .2 seconds add about 18.
  CHECK(rocket.flight.velocity.z == Approx(55).epsilon(.01));
  range.Run(.2f);
  CHECK(rocket.flight.velocity.z == Approx(73).epsilon(.05));
}

TEST_CASE_FIXTURE(GunRange, "in the sights, a shot can be made to leave beside the eye") {
  GameSettings::Guns().actuallyChangeBulletPos = true;
  GameSettings::Guns().adjustAimWhenChangingBulletPos = true;
  PlayerCustomizables::Get(WeaponType::MachineGun).adsBulletAxis = {.5f, -.3f};
  EnterSights();
  HoldTrigger(.1f);
  REQUIRE_FALSE(shots.empty());
  // Turned into the eye's own frame, the offset can be compared with adsBulletAxis whichever way
  // the view points.
  const Vector3 aside = Inverse(Eye()) * shots[0].firePosition;
  CHECK(aside.x == Approx(.5f).epsilon(.1));
  CHECK(aside.y == Approx(-.3f).epsilon(.1));
}
