/*
 * Works the trigger of a GunRange through keys, the wheel or the pilot, and checks when shots
 * leave and how many. Shots are logged with their time, so most tests compare two of these times,
 * or count the shots after waiting long enough for a surplus one to show. The later tests follow
 * what firing does to the gun itself: its charge, heat, spread and sound.
 */
#include <doctest/doctest.h>

#include "catalogue/turret.h"
#include "core/screen_state.h"
#include "device/input.h"
#include "sound/playback.h"
#include "support/gun_range.h"
#include "support/recorder.h"

using doctest::Approx;

namespace {
void Press(Key key) {
  Input::Feed({{.kind = InputEvent::KeyDown, .key = key}});
}

// Runs at least one frame between press and release and one more after it, so that both are
// noticed. Even the shortest click thus takes two frames, which tests of exact timing have to
// allow for.
void Click(GunRange& range, Key key, float seconds = 0) {
  Press(key);
  range.Run(std::max(seconds, range.frameTime));
  Input::Feed({{.kind = InputEvent::KeyUp, .key = key}});
  range.Run(range.frameTime);
}
}  // namespace

TEST_CASE("each kind of gun keeps its rhythm at any frame rate, for a person and for a bot") {
  struct Row {
    WeaponType type;
    // An index into the logged shots, so shot 30 comes thirty intervals after the first, which is
    // shot 0.
    int shot;
    float seconds;  // from the first one
  };
  // Three shots make a burst of the M104Burst, so shot 16 is the second one of the sixth burst:
  // five times .464 seconds between bursts and once .066 within, 2.39 in all. The CrackL2 adds .6
  // of charging to every interval.
  const Row rows[] = {{WeaponType::MachineGun, 30, 30 * 60 / 603.f},
                      {WeaponType::Minigun, 45, 45 * 60 / 904.5f},
                      {WeaponType::M104Burst, 2, 2 * 60 / 904.5f},
                      {WeaponType::M104Burst, 16, 5 * 60 / 129.2f + 60 / 904.5f},
                      {WeaponType::GrenadeLauncher, 4, 4 * 60 / 90.4f},
                      {WeaponType::Hammer, 3, 3 * 60 / 75.4f},
                      {WeaponType::CrackL2, 2, 2 * (60 / 50.2f + .6f)}};
  for (const Row& row : rows)
    for (const float frames : {30, 60, 120})
      for (const bool isBot : {false, true}) {
        if (isBot && row.type == WeaponType::CrackL2) continue;  // bots don't charge up
        CAPTURE(NameOf(row.type));
        CAPTURE(frames);
        CAPTURE(isBot);
        GunRange range(row.type, frames);
        if (isBot)
          PlaceRobot({.bodyType = BodyType::Standard, .weapons = {row.type}}, {Right * 50}).shooting = true;
        else
          Pilot::Current().SetShooting(true);
        REQUIRE(range.RunUntil([&] { return std::ssize(range.shots) > row.shot; }, 6));
        // The limit is about one frame however many shots have gone by, so rounding to frames must
        // not add up: at 30 frames a second, shot 45 may be off by no more than shot 1.
        CHECK(std::abs(range.shots[row.shot].time - range.shots[0].time - row.seconds) <= 1.02f / frames);
      }
}

TEST_CASE("one click fires what its kind of gun makes of it") {
  struct Row {
    WeaponType type;
    float heldFor;
    size_t shots;
    float firstAfter;
  };
  // The machine gun fires about every .0995 seconds, so holding it for .55 gives shots at 0 and
  // after five more intervals, the last at .498: six in all.
  for (const Row& row :
       {Row{WeaponType::MachineGun, .55f, 6, 0}, Row{WeaponType::P9, 1, 1, 0}, Row{WeaponType::PK14, 0, 5, 0},
        Row{WeaponType::CrackL2, 0, 1, .6f}, Row{WeaponType::RPG11, 1, 0, 0}}) {  // it has no lock
    CAPTURE(NameOf(row.type));
    GunRange range(row.type);
    const float start = Clock::Now();
    Click(range, Key::Mouse0, row.heldFor);
    range.Run(2);
    REQUIRE(range.shots.size() == row.shots);
    if (row.shots) CHECK(std::abs(range.shots[0].time - start - row.firstAfter) < .04f);
    CHECK_FALSE(range.robot->shooting);
  }
}

TEST_CASE("a click that is a moment early is kept, and one that is far too early is not") {
  for (const auto& [early, shots] : {std::pair{.02f, 2u}, std::pair{.1f, 1u}}) {
    GunRange range(WeaponType::MarksmanM3, 120);
    Click(range, Key::Mouse0);
    // The first click has already used up two frames of the interval. Without them, the second
    // press would come later than meant.
    range.Run(range.Gun().ShotInterval() - early - 2 * range.frameTime);
    Click(range, Key::Mouse0);
    range.Run(1);
    CHECK(range.shots.size() == shots);
  }
}

TEST_CASE_FIXTURE(GunRange, "a click that can't fire is not made up for later") {
  SUBCASE("in a menu") {
    ScreenState::Current().paused = true;
  }
  SUBCASE("while typing") {
    ScreenState::Current().typing = true;
  }
  SUBCASE("behind a force field") {
    robot->forceFieldActive = true;
  }
  SUBCASE("right after a change of guns") {
    Pilot::Current().EquipWeapon(1, false, 0);
  }
  SUBCASE("dead") {
    robot->health = 0;
  }
  Click(*this, Key::Mouse0, .1f);
  // Every hindrance is lifted, whichever the subcase has set, so that a click kept for later would
  // show up in the second that follows.
  ScreenState::Current() = {};
  robot->forceFieldActive = false;
  robot->health = 50;
  Run(1);
  CHECK(shots.empty());
}

TEST_CASE_FIXTURE(GunRange, "a click that closes the pause within one frame doesn't fire") {
  ScreenState::Current().paused = true;
  Run(.1f);
  ScreenState::Current().paused = false;
  // No frame runs between the end of the pause and the press, so the game meets both in the same
  // one.
  Click(*this, Key::Mouse0);
  Run(1);
  CHECK(shots.empty());
}

TEST_CASE("putting a gun away ends its burst and its charging") {
  for (const auto& [type, shots] : {std::pair{WeaponType::PK14, 1u}, std::pair{WeaponType::CrackL2, 0u}}) {
    GunRange range(type);
    // Long enough for the first shot of the PK14's burst, but not for the CrackL2's charge. Coming
    // back to the gun must not bring the rest.
    Click(range, Key::Mouse0);
    Click(range, Key::Alpha2);
    REQUIRE(range.robot->activeCarGunIndex == 1);
    Click(range, Key::Alpha1);
    range.Run(2);
    CHECK(range.shots.size() == shots);
  }
}

TEST_CASE_FIXTURE(GunRange, "who changes to an empty mount in mid-fire is no longer shooting") {
  robot->carGuns[1]->SetWeaponType(WeaponType::None);
  Pilot::Current().SetShooting(true);
  Run(.3f);
  REQUIRE(robot->shooting);
  Pilot::Current().EquipWeapon(1, false, 0);
  Run(.1f);
  REQUIRE(robot->activeCarGunIndex == 1);
  // The pilot's trigger has not been released here, so the change itself has to end the shooting.
  CHECK_FALSE(robot->shooting);
}

TEST_CASE("what stops a gun for a moment delays its burst and its charge, but a reload ends them") {
  struct Row {
    WeaponType type;
    bool reloads;
    size_t before, after;
  };
  for (const Row& row : {Row{WeaponType::PK14, false, 2, 3}, Row{WeaponType::M104Burst, true, 2, 2},
                         Row{WeaponType::CrackL2, false, 0, 1}}) {
    CAPTURE(NameOf(row.type));
    CAPTURE(row.reloads);
    GunRange range(row.type);
    Click(range, Key::Mouse0, .1f);
    REQUIRE(range.shots.size() == row.before);
    // Both arms of the conditional must have the same type, hence the cast to void.
    row.reloads ? range.Gun().Recharge() : void(range.robot->forceFieldActive = true);
    range.Run(1);
    // While the force field is up, neither the burst nor the charge may go on. Both resume once it
    // is gone, whereas the reloaded gun stays silent because its burst is over.
    CHECK(range.shots.size() == row.before);
    range.robot->forceFieldActive = false;
    range.Run(.5f);
    CHECK(range.shots.size() == row.after);
  }
}

TEST_CASE("a blow with one arm holds the other guns still for a moment") {
  GunRange range(WeaponType::Hammer);
  Click(range, Key::Mouse0);
  Click(range, Key::Alpha2, .16f);
  // Makes sure that the change of guns is already complete, so that the remaining delay can only
  // stem from the blow.
  REQUIRE_FALSE(range.Gun().IsBeingSwitchedTo());
  Click(range, Key::Mouse0);
  range.Run(.3f);
  REQUIRE(range.shots.size() == 2);
  CHECK(range.shots[1].time - range.shots[0].time == Approx(.25f).epsilon(.1));
}

// If the slow gun needs 2 seconds between shots, the pistol may fire after 1, and the slow gun
// again only after 4, counted from its first shot.
TEST_CASE("after half the pause of a slow shot a pistol may follow, and then the pause lasts twice as long") {
  GunRange range(WeaponType::Sniper);
  const float pause = range.Gun().ShotInterval();
  Click(range, Key::Mouse0);
  Click(range, Key::Alpha2);
  range.HoldTrigger(pause);
  Click(range, Key::Alpha1);
  range.HoldTrigger(pause);
  REQUIRE(range.shots.size() > 2);
  CHECK(range.shots[1].time - range.shots[0].time == Approx(pause / 2).epsilon(.05));
  CHECK(range.shots.back().weaponType == WeaponType::Sniper);
  CHECK(range.shots.back().time - range.shots[0].time == Approx(pause * 2).epsilon(.03));
}

TEST_CASE_FIXTURE(GunRange, "the wheel goes round the guns that the turret has, but not in the sights") {
  // With the third mount out of use, the wheel skips it: a notch up from gun 0 goes round to gun
  // 1, as the last line shows.
  robot->carGuns[2]->enabledForUse = false;
  const auto turnWheel = [&](float notches) {
    Input::Feed({{.kind = InputEvent::MouseWheel, .moved = {0, notches}}});
    Run(.1f);
    return robot->activeCarGunIndex;
  };
  CHECK(turnWheel(-1) == 1);
  CHECK(turnWheel(1) == 0);
  EnterSights();
  CHECK(turnWheel(1) == 0);
  Pilot::Current().SetActiveControlType(ActiveControlType::Vehicle);
  CHECK(turnWheel(1) == 1);
}

TEST_CASE_FIXTURE(GunRange, "an empty charge is reloaded by itself, and one that is begun on request") {
  const int charge = Gun().ShotsPerCharge();
  // The charge is still full, so the request must start nothing.
  Click(*this, Key::R);
  CHECK_FALSE(Gun().recharging);

  Pilot::Current().SetShooting(true);
  REQUIRE(RunUntil([&] { return std::ssize(shots) > charge; }, 15));
  // The shot at this index is the first of the second charge, so the gap before it is the reload.
  // It also leaves one shot missing, which gives the next request something to fill.
  CHECK(shots[charge].time - shots[charge - 1].time == Approx(Gun().ReloadTime()).epsilon(.01));
  Pilot::Current().SetShooting(false);

  Click(*this, Key::R);
  Run(Gun().ReloadTime() / 2);
  CHECK(Gun().RechargeShare() == Approx(.5).epsilon(.03));
  SUBCASE("it goes on while another gun is in hand") {
    // The reference is taken before the change, because afterwards Gun() means the gun now in
    // hand.
    CarGun& first = Gun();
    Click(*this, Key::Alpha2, first.ReloadTime() / 2);
    CHECK(first.shotsRemainingInCharge == charge);
  }
  SUBCASE("broken off, it gives nothing") {
    Gun().CancelRecharge();
    Run(Gun().ReloadTime());
    // Still one short, from the shot fired before the reload was requested.
    CHECK(Gun().shotsRemainingInCharge == charge - 1);
  }
  SUBCASE("another gun comes full") {
    Gun().SetWeaponType(WeaponType::MG44);
    CHECK_FALSE(Gun().recharging);
    CHECK(Gun().shotsRemainingInCharge > charge);
  }
}

TEST_CASE("an overheated gun is silent until it is cold, and never runs dry") {
  for (const bool killCoolsIt : {false, true}) {
    CAPTURE(killCoolsIt);
    GunRange range(WeaponType::PlasmaRifle);
    CarGun& gun = range.Gun();
    // A gun with heat takes nothing from its charge. If it did, it would stop after this one shot
    // and not get hot.
    gun.shotsRemainingInCharge = 1;
    Pilot::Current().SetShooting(true);
    REQUIRE(range.RunUntil([&] { return gun.overheated; }, 10));
    const size_t shots = range.shots.size();
    // Rounded up, as the shot that crosses the limit still leaves: a limit of 12.5 would mean 13
    // shots.
    CHECK(shots == size_t(std::ceil(gun.ShotsBeforeOverheat())));
    if (killCoolsIt) gun.currentOverheatValue = 0;
    REQUIRE(range.RunUntil([&] { return range.shots.size() > shots; }, 10));
    // The heat counts in shots. A value of 1 after the next one shows that the gun had cooled down
    // to 0 before it fired again.
    CHECK(gun.currentOverheatValue == 1);
  }
}

TEST_CASE_FIXTURE(GunRange, "parts and options change the charge, but for guided guns and single shots") {
  Turret& turret = PlayerCustomizables::Get(robot->turret->TypeOfTurret);
  turret.ammoMultiplier = 1;
  PlayerCustomizables::Get(WeaponType::MachineGun).shotsPerCharge = 30;
  REQUIRE(Gun().ShotsPerCharge() == 30);
  turret.ammoMultiplier = 1.5f;
  CHECK(Gun().ShotsPerCharge() == 45);
  Gun().optionStats.ammoMultiplier = .5f;
  // 30 times 1.5 times .5 is 22.5, and the half is dropped. The next factor gives .45, but a
  // charge holds at least one shot.
  CHECK(Gun().ShotsPerCharge() == 22);
  Gun().optionStats.ammoMultiplier = .01f;
  CHECK(Gun().ShotsPerCharge() == 1);
  for (const WeaponType type : {WeaponType::RPG11, WeaponType::RPG}) {
    Gun().SetWeaponType(type);
    // Both multipliers are still far from 1 here, so these guns have to ignore them.
    CHECK(Gun().ShotsPerCharge() == Gun().weapon->shotsPerCharge);
  }
  Gun().SetWeaponType(WeaponType::PlasmaRifle);
  const float cold = Gun().ShotsBeforeOverheat();
  Gun().optionStats.ammoMultiplier *= 1.5f;
  CHECK(Gun().ShotsBeforeOverheat() == Approx(1.5f * cold));
}

TEST_CASE_FIXTURE(GunRange, "firing lifts the view and widens the spread") {
  const Vector3 calm = Eye().rotation * Forward;
  const float narrow = Gun().currentSpread;
  HoldTrigger(1.5f);
  // Compared as the height of the view's direction, which grows as the view is lifted.
  const float lifted = (Eye().rotation * Forward).y;
  REQUIRE(lifted > calm.y + .01f);
  CHECK(Gun().currentSpread > 2 * narrow);
  SUBCASE("both come back") {
    Run(3);
    CHECK(Angle(Eye().rotation * Forward, calm) < .1f);
    CHECK(Gun().currentSpread == Approx(narrow).epsilon(.05));
  }
  SUBCASE("a gun that is laid aside comes back steady") {
    Pilot::Current().EquipWeapon(1, false, 0);
    Run(3);
    Pilot::Current().EquipWeapon(0, false, 0);
    // A single frame, too short for the spread to shrink now. It has to have done so while the
    // other gun was in hand.
    Run(frameTime);
    CHECK(Gun().currentSpread == Approx(narrow).epsilon(.05));
  }
  SUBCASE("a change of guns leaves the view where it is") {
    // The climb that is left when the trigger is let go. After the change the view must neither
    // jump nor sink back, so a second later it is still this much above the calm one.
    const float climb = Gun().recoilAnglesVisual.x;
    CHECK(KickOf([] { Pilot::Current().EquipWeapon(1, false, 0); }, frameTime) < .1f * std::fabs(climb));
    Run(1);
    CHECK(LookAngles(Eye().rotation * Forward).x - LookAngles(calm).x == Approx(climb).epsilon(.1));
  }
}

TEST_CASE("the first shot after a pause sounds heavier than those that follow") {
  GunRange range;
  const Recorder recorder(range);
  range.Gun().SetWeaponType(WeaponType::MG44);
  const auto heavyOnes = [] {
    return std::ranges::count_if(
        Playback::All(), [](const Playback& playback) { return playback.sound->name == "gun_heavy"; });
  };
  range.Run(.1f);
  range.HoldTrigger(.15f);
  CHECK(heavyOnes() == 1);
  // This follows the first string at once, so it starts no heavy sound, and the earlier one has
  // faded by its end.
  range.HoldTrigger(2);
  CHECK(heavyOnes() == 0);
  // Half a second of rest is enough for the next shot to count as a first one again.
  range.Run(.5f);
  range.HoldTrigger(.15f);
  CHECK(heavyOnes() == 1);
}
