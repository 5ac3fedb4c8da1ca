/*
 * Plays out shots on a test range and checks whom they hit, where they end and how the turret gets
 * there. Most tests place robots and blocks, let the view settle on a point, pull the trigger and
 * read the logs: shots for what left the gun, ends for where it stopped, reports for who was
 * struck. Many blocks are placed so that the line from the eye and the one from the muzzle fare
 * differently. The last tests look at what is drawn of guns and effects.
 */
#include <doctest/doctest.h>

#include "assembly/customizable_body.h"
#include "base/easing.h"
#include "camera/car_smooth_follow.h"
#include "catalogue/turret.h"
#include "core/ui_settings.h"
#include "physics/cast.h"
#include "physics/rigid_body.h"
#include "picture/particles.h"
#include "picture/visual.h"
#include "support/gun_range.h"
#include "support/pictures.h"

namespace {
enum class Stance { Standing, InSights, Turning };

// The distance at which HitsTarget puts its robot. The punch is asked for first, so it gets 5 in
// every stance; a beam gets 14, or 18 while the hull turns.
float RangeFor(const Weapon& weapon, Stance stance) {
  if (weapon.punch) return 5;
  const bool isShort = weapon.beam || weapon.weaponType() == WeaponType::BlazeB0;
  return isShort && stance != Stance::Turning ? 14 : isShort ? 18 : 30;
}

// Puts a robot 35 degrees off the start direction, lets the view settle on it, fires, and tells
// whether a report names it. The robot's team follows the weapon, since a beam looks for a
// teammate and the rest for an enemy.
bool HitsTarget(const Weapon& weapon, Stance stance) {
  GunRange range(weapon.weaponType(), 30);
  const Vector3 place = About(Up, 35) * Forward * RangeFor(weapon, stance);
  Player& target = PlaceRobot(Robots::Tank, {place, About(Up, 125)}, weapon.beam ? HumanTeam : AlienTeam);
  range.Run(1);
  range.SettleOn(target.centerPosition);
  if (stance == Stance::InSights) range.EnterSights();
  range.Run(weapon.UsesGuidedBullets() ? 1.5f : .3f);

  Pilot::Current().SetShooting(true);
  // Turns the hull by 110 degrees a second and brings the view back to the target. It runs inside
  // the condition of RunUntil and returns false in every stance, so that only a report can end the
  // wait.
  const auto turn = [&] {
    if (stance != Stance::Turning) return false;
    RigidBody& body = *range.robot->rigidbody;
    body.Place({body.Exact().position, About(Up, 110 * range.frameTime) * body.Exact().rotation});
    range.LookAt(target.centerPosition);
    return false;
  };
  // The turn has to stand on the left: because it returns false, the reports are still asked for.
  // A mortar's shell needs the longer limit for its flight.
  range.RunUntil([&] { return turn() || !range.reports.empty(); }, weapon.firesLikeMortar ? 6 : 2);
  return std::ranges::count(range.reports, &target, &HitLog::Report::victim) > 0;
}
}  // namespace

TEST_CASE("every gun hits the enemy under the crosshair, and every beam the teammate") {
  std::vector<Weapon> guns;
  {
    // This game is there only to fill the catalogue. The list holds copies of the weapons, which
    // outlast it, and HitsTarget then sets up a range of its own for each.
    const TestGame game;
    for (const PlayerCustomizable* part : PlayerCustomizables::All(CustomizationType::Weapon))
      if (part->enabledForUse) guns.push_back(static_cast<const Weapon&>(*part));
  }
  // Without this, an empty catalogue would pass the loops below unnoticed.
  REQUIRE(guns.size() > 30);
  for (const Weapon& gun : guns)
    for (const Stance stance : {Stance::Standing, Stance::InSights, Stance::Turning}) {
      CAPTURE(NameOf(gun.weaponType()));
      CAPTURE(int(stance));
      CHECK(HitsTarget(gun, stance));
    }
}

TEST_CASE("a shot goes where the view has jumped to, while the turret is still on its way") {
  for (const WeaponType type : {WeaponType::MarksmanM3, WeaponType::Sniper}) {
    GunRange range(type);
    const Vector3 mark{60, 4, 0};
    // The block is 1 thick and its middle lies .5 behind the mark, so its near face is at x 60 and
    // the mark lies on it.
    PlaceBlock({mark + Right * .5f}, {1, 8, 40});
    for (int frame = 0; frame < 4; frame++) {
      range.LookAt(mark);
      range.Run(range.frameTime);
    }
    // Four frames must be too few for the turret, or the test would show nothing about a jump of
    // the view.
    REQUIRE(std::abs(range.Gun().currentTurretDeltaFromCorrect) > 45);
    // Taken before the trigger, so that the end of the shot is compared with what the crosshair
    // covered at that time.
    const Vector3 covered = range.robot->gunTarget;
    range.HoldTrigger(range.frameTime);
    range.Run(.3f);
    REQUIRE(range.ends.size() == 1);
    CHECK(Distance(range.ends[0], covered) < .3f);
  }
}

TEST_CASE_FIXTURE(GunRange, "nobody fires through a wall that only the camera sees over") {
  Player& target = PlaceRobot(Robots::Tank, {{0, 0, 60}});
  SettleOn(target.Object().Position() + Up * 1.5f);
  const Vector3 muzzle = Gun().MuzzlePosition();
  SUBCASE("it stands before the muzzle") {
    // Blocks are given by their middle and full size. This one is centred on the ground, so its
    // top is half its height, .15 above the muzzle, and the shot has to end on it.
    PlaceBlock({{0, 0, muzzle.z + 2}}, {10, 2 * muzzle.y + .3f, .3f});
    HoldTrigger(.05f);
    REQUIRE(Follow().playerAimingOn == &target);
    REQUIRE(ends.size() == 1);
    CHECK(ends[0].z < muzzle.z + 3);
  }
  SUBCASE("it hides all of the robot, whose eye is on its way to the sights") {
    // The top is at 2.5. The single frame below catches the view after it has started for the
    // sights but while the robot still counts as aimed at.
    PlaceBlock({{0, 0, muzzle.z + 2}}, {10, 5, .3f});
    Pilot::Current().SetActiveControlType(ActiveControlType::Gun);
    Run(frameTime);
    REQUIRE(Follow().playerAimingOn == &target);
    HoldTrigger(.1f);
    CHECK(!shots.empty());
  }
  SUBCASE("the muzzle pokes through it") {
    // The block lies .3 behind the muzzle, so a shot from there would start beyond it. No shot may
    // leave, and none may be taken from the charge either.
    PlaceBlock({muzzle - Forward * .3f}, {.6f, .6f, .05f});
    HoldTrigger(frameTime);
    CHECK(shots.empty());
    CHECK(Gun().shotsRemainingInCharge == Gun().ShotsPerCharge());
  }
  // Runs after each subcase, as doctest starts the test anew for every one of them: whichever way
  // the wall stands, the robot is not hit.
  CHECK(reports.empty());
}

TEST_CASE("over a far wall one hits only those who see something of one's robot") {
  for (const float height : {1.8f, 2.8f}) {
    CAPTURE(height);
    GunRange range;
    const Player& target = PlaceRobot(Robots::Assault, {{0, 0, 100}});
    // The middle is on the ground, so the top is at the given height. The robot counts as aimed at
    // over both walls, but only over the one of 1.8 may it be hit.
    PlaceBlock({{0, 0, 25}}, {60, 2 * height, .5f});
    range.SettleOn(target.Object().Position() + Up * 1.5f);
    REQUIRE(range.Follow().playerAimingOn == &target);
    range.HoldTrigger(.3f);
    range.Run(.3f);
    CHECK(range.reports.empty() == (height > 2));
  }
}

TEST_CASE("one hits whom one sees on a terrace, though the gun sees only its edge") {
  GunRange range(WeaponType::MarksmanM3);
  // The terrace reaches up to y 10 and from z 50 to 130, so the robot stands on top of it, 10.5
  // behind the edge.
  PlaceBlock({{0, 5, 90}}, {60, 10, 80});
  const Player& target = PlaceRobot(Robots::Assault, {{0, 10, 60.5f}});
  range.SettleOn(target.Object().Position() + Up * 1.5f);
  REQUIRE(range.Follow().playerAimingOn == &target);
  // Makes sure that the straight way from the muzzle is blocked, as otherwise a hit would prove
  // nothing.
  REQUIRE(!IsWayClear(range.Gun().MuzzlePosition(), range.robot->gunTarget));
  range.HoldTrigger(range.frameTime);
  CHECK(range.reports.size() == 1);
}

TEST_CASE_FIXTURE(GunRange,
                  "past a far corner one hits whom one sees, though the gun at one's side is behind it") {
  const Player& target = PlaceRobot(Robots::Assault, {{0, 0, 100}});
  const float side = Gun().MuzzlePosition().x;
  REQUIRE(side > .7f);
  // The wall begins at half the muzzle's offset plus .1. With the muzzle at .7 that is .45, while
  // the straight line from there to the robot is still at about .53 when it gets to the wall, and
  // so runs into it.
  PlaceBlock({{side / 2 + 10.1f, 0, 25}}, {20, 20, .5f});
  SettleOn(target.Object().Position() + Up * 1.5f);
  REQUIRE(Follow().playerAimingOn == &target);
  HoldTrigger(.3f);
  Run(.3f);
  CHECK(!reports.empty());
}

TEST_CASE_FIXTURE(GunRange, "through the sights one hits what one sees over a wall that the gun is behind") {
  EnterSights();
  const Vector3 muzzle = Gun().MuzzlePosition(), eye = Eye().position;
  REQUIRE(eye.y > muzzle.y + .1f);
  // The top is .025 above the muzzle and thus below the eye, which is at least .1 above it. The
  // block stands behind the muzzle, as in the case above where no shot leaves, but here the view
  // goes over it.
  PlaceBlock({muzzle - Forward * .2f - Up * .2f}, {1, .45f, .05f});
  HoldTrigger(frameTime);
  Run(.1f);
  CHECK(shots.size() == 1);
}

TEST_CASE("a bot's gun turns to its target and hits it, also a mortar on a hill") {
  for (const WeaponType type : {WeaponType::MarksmanM3, WeaponType::PlasmaRifle, WeaponType::AirMortar}) {
    CAPTURE(NameOf(type));
    Range range;
    // Without spread, a miss can only come from the aim.
    PlayerCustomizables::Get(type).minSpread = 0;
    // The top of this block is at 15, where the target is put.
    PlaceBlock({{-40, 7.5f, -20}}, {5, 15, 5});
    Player& target = PlaceRobot(Robots::Tank, {{-40, 15, -20}}, HumanTeam);
    Player& bot = PlaceRobot({.bodyType = BodyType::Standard, .weapons = {type}});
    range.Run(1);
    bot.gunTarget = target.centerPosition + Up * .5f;
    range.Run(1.5f);
    const CarGun& gun = *bot.ActiveCarGun();
    CHECK(Angle(gun.spawnedObject->Ahead(), bot.gunTarget - gun.Object().Position()) < 2);
    bot.shooting = true;
    REQUIRE(range.RunUntil([&] { return !range.reports.empty(); }, 6));
    CHECK(range.reports[0].victim == &target);
  }
}

TEST_CASE("a mortar's shell comes down before a robot has strolled out of its blast") {
  Range range;
  Player& target = PlaceRobot(Robots::Assault, {Forward * 60, About(Up, 90)}, HumanTeam);
  Player& bot = PlaceRobot({.bodyType = BodyType::Standard, .weapons = {WeaponType::AirMortar}});
  range.Run(1);
  bot.gunTarget = target.centerPosition;
  range.Run(1);
  bot.shooting = true;
  // One frame of shooting, so that a single shell has to do and no later one can make up for it.
  range.Run(range.frameTime);
  bot.shooting = false;
  // Set anew before each frame, so that nothing in the simulation slows the robot down while the
  // shell is in the air.
  range.beforeFrame = [&] { target.rigidbody->SetVelocity(Right * 5); };
  CHECK(range.RunUntil([&] { return !range.reports.empty(); }, 6));
}

TEST_CASE("a turret takes the shorter way, and no more than its top speed") {
  Range range;
  Player& bot = PlaceRobot();
  const auto yaw = [&] { return NormalizeAngle(EulerOf(bot.activeTurret->local.rotation).y); };
  bot.gunTarget = About(Up, 100) * Forward * 500;
  range.Run(2);
  // From 100 to -100 it is 160 degrees by way of the back and 200 by way of the front. The yaw
  // therefore has to stay beyond 99 on either side.
  bot.gunTarget = About(Up, -100) * Forward * 500;
  for (int frame = 0; frame < 120; frame++) {
    const float before = yaw();
    range.Run(range.frameTime);
    REQUIRE(std::abs(yaw()) > 99);
    // The difference is normalised because the yaw jumps at the back: from 179 to -179 is a step
    // of 2, not of -358.
    REQUIRE(NormalizeAngle(yaw() - before) <= bot.turret->maxRotationSpeed * range.frameTime * 1.01f);
  }
  CHECK(yaw() == doctest::Approx(-100).epsilon(.01));
}

TEST_CASE("a beam clings to the teammate nearest to the aim that it can reach, and spares enemies") {
  GunRange range(WeaponType::HealingBeam);
  const float length = range.Gun().weapon->beamMaxLength;
  const auto place = [&](float degrees, float away, int team) -> Player& {
    return PlaceRobot(Robots::Scout, {About(Up, degrees) * Forward * away}, team);
  };
  // None of these may be chosen: an enemy straight ahead, a teammate beyond the beam's length, one
  // behind, and one with a block at .6 of the way to it.
  place(0, 8, AlienTeam);
  place(-12, length + 8, HumanTeam);
  place(170, 8, HumanTeam);
  PlaceBlock({place(-35, 16, HumanTeam).Object().Position() * .6f}, {3, 12, 3});
  range.Run(.5f);
  range.HoldTrigger(.5f);
  CHECK(range.reports.empty());

  place(80, 9, HumanTeam);
  // Further away than the one at 80 degrees, but closer to the aim, so it is the angle that has to
  // decide.
  const Player& nearest = place(45, 14, HumanTeam);
  range.Run(.5f);
  // The shots that found nobody are dropped, so that the numbers of shots and reports can be
  // compared.
  range.shots.clear();
  range.HoldTrigger(1);
  CHECK(range.reports.size() == range.shots.size());
  for (const HitLog::Report& report : range.reports) CHECK(report.victim == &nearest);
  range.Run(.2f);
  CHECK_FALSE(range.Gun().IsFiringSteadily());
}

TEST_CASE("the signs of a repair rise round its robot, but not before its driver's eye") {
  const TestDisplay display(16, 16);
  GunRange range;
  RobotParts healing = Robots::Scout;
  healing.weapons = {WeaponType::HealingBeam};
  Player& mate = PlaceRobot(healing, {Forward * -9}, HumanTeam);
  range.beforeFrame = [&] {
    mate.gunTarget = range.robot->centerPosition;
    mate.shooting = true;
  };
  const auto areSeen = [&] {
    range.Run(1);
    return std::ranges::any_of(mate.Object().AllBelow<Particles>(), [](const Particles* one) {
      return one->effect == "HealTarget" && one->IsPlaying() && one->isShown;
    });
  };
  CHECK(areSeen());
  UISettings::Set("FPS_MODE", true);
  // The setting is turned off again afterwards, which shows that it alone hid the signs before the
  // sights get their turn to.
  CHECK_FALSE(areSeen());
  UISettings::Set("FPS_MODE", false);
  CHECK(areSeen());
  range.EnterSights();
  CHECK_FALSE(areSeen());
}

TEST_CASE("an eye of a turret looks at the target, and its guns with it") {
  GunRange range(WeaponType::MachineGun, 60,
                 {.bodyType = BodyType::ZovozeMini, .turretType = TurretType::ZovozeMini});
  const CarGun& gun = range.Gun();
  const SceneObject& mount = gun.Object();
  // At a distance of 60, a height of 30 makes the mount look up by about 27 degrees, and 0 has to
  // bring it down again.
  for (const float height : {30, 0}) {
    range.SettleOn({0, height, 60});
    const Vector3 way = range.robot->gunTarget - mount.Position();
    CHECK(Angle(mount.Ahead(), way) < 4);
    CHECK(Angle(gun.spawnedObject->Ahead(), mount.Ahead()) < 1);
  }
}

TEST_CASE("whoever dies in the sights leaves no gun in the air") {
  const TestDisplay display(16, 16);
  GunRange range;
  const auto isDrawn = [&] {
    return std::ranges::any_of(range.Gun().spawnedObject->AllBelow<Visual>(), &Visual::IsEnabled);
  };
  CHECK(isDrawn());
  Pilot::Current().ToggleAiming();
  range.Run(1.5f);
  // The gun is already hidden in the sights. Dying ends the aiming, and that must not bring the
  // gun back while the robot is invisible.
  CHECK(!isDrawn());
  range.robot->health = range.robot->shield = 0;
  range.robot->SetVisible(false);
  range.Run(.1f);
  CHECK(!range.robot->aiming);
  CHECK(!isDrawn());
}

TEST_CASE("some bodies keep only the gun up that is in use") {
  const TestDisplay display(16, 16);
  GunRange range(WeaponType::MachineGun, 60, {.bodyType = BodyType::MiniBot});
  const auto stowed = [&](int slot) { return range.robot->carGuns[slot]->IsStowed(); };
  // The inner brackets are needed, as doctest can't take a bare && apart.
  CHECK((!stowed(0) && stowed(1)));
  range.EnterSights();
  range.robot->EquipWeapon(1, 1);
  CHECK(range.robot->aiming);  // while it comes up
  range.Run(.5f);
  CHECK((stowed(0) && !stowed(1)));
  CHECK(range.robot->aiming);
  range.LeaveSights();
  CHECK(range.Gun().gunReadyToAim);

  // The whole body is hidden and shown again, and showing it must not reveal the stowed gun.
  for (const bool isShown : {false, true}) range.robot->customizableBody->SetRenderersEnabled(isShown, false);
  range.Run(range.frameTime);
  const auto isDrawn = [&](int slot) {
    return std::ranges::any_of(range.robot->carGuns[slot]->spawnedObject->AllBelow<Visual>(),
                               &Visual::IsEnabled);
  };
  CHECK((!isDrawn(0) && isDrawn(1)));
}
