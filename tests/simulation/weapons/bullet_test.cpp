/*
 * Fires single bullets on a range and checks where they end, whom they hurt and what is heard of
 * them. FireAlong and FireAt return the bullet, which can still be read after its flight, while
 * the Range gathers what happens: ends for shots that struck something and reports for robots that
 * were hit. Many tests repeat at 30 and 120 frames a second, as the outcome must not depend on the
 * length of a step. Robots get half a second to settle before they are shot at in most cases, and
 * a list is checked for its size before its entries are read.
 */
#include <doctest/doctest.h>

#include "assembly/player_part_collider.h"
#include "core/frame_context.h"
#include "sound/listener.h"
#include "sound/playback.h"
#include "support/recorder.h"
#include "support/shooting_range.h"

using doctest::Approx;

TEST_CASE("shots come down where their arithmetic says, at any frame rate") {
  using enum WeaponType;
  struct Row {
    WeaponType type;
    Vector3 direction;
    // The z at which the shot meets the ground. The two fastest fly almost straight: falling .02
    // for each metre, they need 2 / .02 = 100 to come down from 2.
    float reach;
  };
  // From 2 m up. The rocket gains 90 m/s a second up to 120, and hardly falls.
  for (const Row& row : {Row{GrenadeLauncher, Forward, 33.2f},
                         {AirMortar, {0, 1, 1}, 152.9f},
                         {RPG, {0, -.02f, 1}, 89.2f},
                         {PlasmaRifle, {0, -.02f, 1}, 100},
                         {MachineGun, {0, -.02f, 1}, 100}})
    for (const float rate : {30, 120}) {
      CAPTURE(NameOf(row.type));
      CAPTURE(rate);
      Range range(rate);
      // The shooter stands well aside, so its own body is not in the way of a shot that starts at
      // the middle.
      Player& shooter = PlaceOwnRobot(Robots::Assault, {Right * 20});
      FireAlong(shooter, row.type, Up * 2, row.direction);
      REQUIRE(range.RunUntil([&] { return !range.ends.empty(); }, 5));
      // Approx allows .005 × (1 + reach), about half a metre at 100, for both frame rates.
      CHECK(range.ends[0].z == Approx(row.reach).epsilon(.005));
      range.Run(.2f);
      // Time goes on after the impact to show that the shot doesn't end a second time.
      CHECK(range.ends.size() == 1);
    }
}

TEST_CASE("a shot that meets nothing ends with its lifetime, harmless, and is used again") {
  using enum WeaponType;
  struct Row {
    WeaponType type;
    bool isOwn;
    // The height reached when the lifetime runs out. For PlasmaRifle it depends on who fires: 1200
    // for one's own shot, 300 for another's.
    float height;
  };
  for (const Row& row : {Row{BlazeB0, true, 21.92f},
                         {PlasmaRifle, true, 1200},
                         {PlasmaRifle, false, 300},
                         {MachineGun, true, 630},
                         {Doom, false, 390}})
    for (const float rate : {30, 120}) {
      CAPTURE(NameOf(row.type));
      Range range(rate);
      Player& shooter = row.isOwn ? PlaceOwnRobot() : PlaceRobot();
      Bullet& bullet = FireAlong(shooter, row.type, Right * 20, Up);
      REQUIRE(range.RunUntil([&] { return !bullet.live; }, 6));
      CHECK(bullet.flight.position.y == Approx(row.height).epsilon(.001));
      CHECK(range.ends.empty());
      range.Run(.1f);
      // Comparing addresses shows that the spent bullet was taken up again instead of a new one
      // being made.
      CHECK(&FireAlong(shooter, row.type, Up * 9, Up) == &bullet);
    }
}

TEST_CASE("every weapon that shoots hits the robot before it, and says so once") {
  for (const float rate : {30, 120}) {
    Range range(rate);
    Player& shooter = PlaceOwnRobot();
    Player& target = PlaceRobot(Robots::Tank, {Forward * 20});  // out of reach of the widest blast
    range.Run(.5f);
    for (const WeaponType type : Enumerators<WeaponType>()) {
      // Also makes the wait below long enough: at 40 or more a shot crosses the 20 to the target
      // within half a second.
      if (PlayerCustomizables::Get(type).MuzzleVelocity() < 40) continue;
      CAPTURE(NameOf(type));
      range.reports.clear();
      // Filled up before each shot, so that the target outlives all the weapons and damage from
      // one has no effect on the next.
      target.health = target.maxHealthCached = 1e6f;
      FireAlong(shooter, type, shooter.centerPosition,
                target.centerPosition + Up * .3f - shooter.centerPosition);
      range.Run(.5f);
      REQUIRE(range.reports.size() == 1);
      CHECK(range.reports[0].victim == &target);
      CHECK(range.reports[0].weaponType == type);
    }
  }
}

TEST_CASE("no slow shot passes through a robot that drives at it") {
  constexpr Vector3 Approach = Forward * -25;
  for (const WeaponType type : {WeaponType::BlazeB0, WeaponType::GrenadeLauncher, WeaponType::RPG}) {
    CAPTURE(NameOf(type));
    Range range;
    Player& shooter = PlaceOwnRobot(Robots::Assault, {Right * 20});
    Player& target = PlaceRobot(Robots::Tank);
    range.Run(.5f);
    // Small steps of the starting distance make shot and robot meet at different moments within a
    // frame, so a gap between two steps can't be missed by luck.
    for (float away = 14; away < 16; away += .1f) {
      CAPTURE(away);
      target.SetMaxHealth();
      target.rigidbody->Place({Forward * away, About(Up, 180)});
      range.reports.clear();
      // Pushed anew before each frame, or the ground would slow the robot down.
      range.beforeFrame = [&] { target.rigidbody->SetVelocity(Approach); };
      FireAlong(shooter, type, Up * 1.2f, Forward);
      range.Run(.4f);
      // Counts direct hits alone. A rocket that passed through and burst behind the robot would
      // report only its blast.
      CHECK(std::ranges::count(range.reports, false, &HitLog::Report::isSplash) == 1);
    }
  }
}

TEST_CASE("a shot that turns round below a roof comes down again") {
  Range range;
  Player& shooter = PlaceOwnRobot(Robots::Assault, {Right * 20});
  // The return type must be written out: without it the lambda would return a copy, and the bullet
  // watched below would never move.
  const auto fire = [&]() -> Bullet& { return FireAlong(shooter, WeaponType::LaserBarrage, Up, Up); };
  const Bullet& first = fire();
  range.RunUntil([&] { return first.flight.velocity.y <= 0; }, 4);
  // The first shot finds out how high it rises, and the roof goes 1 above that, with its underside
  // at .9. The second shot must then turn round without touching it.
  PlaceBlock({first.flight.position + Up}, {9, .2f, 9});
  fire();
  range.Run(6);
  // Both shots have come to an end. One that had struck the roof would have ended high above the
  // ground.
  REQUIRE(range.ends.size() == 2);
  for (const Vector3 end : range.ends) CHECK(end.y < 1);
}

TEST_CASE("what stands between shooter and target") {
  using enum WeaponType;
  enum Between { Wall, Teammate, Mesh };
  struct Row {
    WeaponType type;
    Between between;
    bool passes;
  };
  for (const Row& row : {Row{MachineGun, Wall, false},
                         {Sniper, Wall, false},
                         {MachineGun, Teammate, true},
                         {Sniper, Teammate, false},
                         {MachineGun, Mesh, true},
                         {Sniper, Mesh, true}}) {
    CAPTURE(NameOf(row.type));
    CAPTURE(row.between);
    Range range(30);
    Player& shooter = PlaceOwnRobot();
    Player& target = PlaceRobot(Robots::Assault, {Forward * 20});
    // Only .05 thick, while at 30 frames a second the machine gun's shot covers several metres in
    // a step. Checking just the places where it stops would miss the wall.
    if (row.between == Wall) PlaceBlock({Forward * 10}, {9, 9, .05f});
    if (row.between == Teammate) PlaceRobot(Robots::Assault, {Forward * 10}, HumanTeam);
    if (row.between == Mesh)
      PlayerPartCollider::AddHitBox(target.Object(), Box::Around({0, 1, -4}, {4, 4, .1f}),
                                    PartType::ShootThrough, 99);
    range.Run(.5f);
    FireAt(shooter, row.type, target);
    range.Run(.2f);
    REQUIRE(range.ends.size() == 1);
    // Tells the obstacles, at 10 and 16, from the target at 20: whatever ends beyond 17 got
    // through.
    CHECK((range.ends[0].z > 17) == row.passes);
  }
}

TEST_CASE("a blast weakens with distance") {
  using enum WeaponType;
  TestGame game;
  const Weapon& rocket = PlayerCustomizables::Get(RPG);
  // Falls evenly from 62 to 18 at 6.5, so halfway, at 3.25, it is (62 + 18) / 2 = 40. Further out
  // it stays at 18.
  for (const auto& [distance, damage] : {std::pair{0.f, 62}, {3.25f, 40}, {6.5f, 18}, {7.f, 18}})
    CHECK(BlastDamage(rocket, distance) == Approx(damage));
}

TEST_CASE("a rocket hurts whom it hits most, those around once each, and nobody behind a wall") {
  using enum WeaponType;
  Range range;
  Player& shooter = PlaceOwnRobot();
  Player& target = PlaceRobot(Robots::Assault, {Forward * 7});
  Player& beside = PlaceRobot(Robots::Assault, {{4, 0, 6}});
  PlaceRobot(Robots::Assault, {{12, 0, 6}});
  PlaceRobot(Robots::Assault, {{-5, 0, 6}});
  PlaceBlock({{-2.8f, 0, 6}}, {.2f, 9, 9});
  range.Run(.5f);
  FireAt(shooter, RPG, target);
  range.Run(.3f);
  // Five robots stand here, but one is too far off at 12 and one is behind the wall. The three
  // left are reported in a fixed order: shooter, direct hit, splash.
  REQUIRE(range.reports.size() == 3);
  const auto &own = range.reports[0], &direct = range.reports[1], &splash = range.reports[2];
  CHECK((own.victim == &shooter && direct.victim == &target && splash.victim == &beside));
  CHECK((own.isSplash && !direct.isSplash && splash.isSplash));
  // More than the 62 that the blast alone does at no distance, and in one report, so the target is
  // not hurt a second time by the splash.
  CHECK(direct.explosiveOrHitDamage == 92);
  CHECK(splash.explosiveOrHitDamage == Approx(42).epsilon(.15));
  CHECK(own.explosiveOrHitDamage == Approx(.4 * 35).epsilon(.2));
}

TEST_CASE("the ground shelters nobody from what explodes on it") {
  using enum WeaponType;
  Range range;
  Player& shooter = PlaceOwnRobot();
  PlaceRobot(Robots::Assault, {Forward * 30});
  range.Run(.5f);
  // Comes down 4 beside the robot and bursts on the floor, which must not count as cover between
  // the two.
  FireAlong(shooter, GrenadeLauncher, {4, 5, 30}, -Up);
  range.Run(.3f);
  CHECK(range.reports.size() == 1);
}

TEST_CASE("a fuse goes off at its distance from an enemy, and not beside a friend") {
  using enum WeaponType;
  for (const float rate : {30, 120}) {
    Range range(rate);
    Player& shooter = PlaceOwnRobot();
    PlaceRobot(Robots::Assault, {Forward * 20}, HumanTeam);
    Player& enemy = PlaceRobot(Robots::Assault, {Forward * 40});
    range.Run(.5f);
    // Passes the teammate 2 to the side, closer than the 3 at which the fuse goes off for the
    // enemy.
    FireAlong(shooter, Doom, {2, 2, 0}, Forward);
    REQUIRE(range.RunUntil([&] { return !range.ends.empty(); }, 1));
    // Approx allows only .04 here, less than a shot moves in a frame, so the moment must be found
    // within the step.
    CHECK(Distance(range.ends[0], enemy.centerPosition) == Approx(3).epsilon(.01));
    REQUIRE(range.reports.size() == 1);
    // The garage shows the strength of a direct hit, which the fuse never lets happen.
    CHECK(range.reports[0].explosiveOrHitDamage > .7f * PlayerCustomizables::Get(Doom).directHitDamage);
  }
}

TEST_CASE("a shot of a robot that has left, or of numbers that are none, just ends") {
  using enum WeaponType;
  Range range;
  Player& shooter = PlaceRobot();
  Player& target = PlaceOwnRobot(Robots::Assault, {Forward * 30});
  range.Run(.5f);
  // Refused at once: the bullet is already not live when FireAlong returns, before any frame has
  // run.
  CHECK(!FireAlong(shooter, MachineGun, {NAN, 0, 0}, Forward).live);
  Bullet& rocket = FireAt(shooter, RPG, target);
  shooter.Object().Destroy();
  // Long enough to have hit: gaining 90 m/s a second, the rocket would cover 45 even from rest,
  // and the target is 30 away.
  range.Run(1);
  CHECK(!rocket.live);
  CHECK(range.reports.empty());
}

TEST_CASE("another's shot whizzes once as it passes close by, and so do two that fly side by side") {
  using enum WeaponType;
  struct Row {
    WeaponType type;
    bool isOwn;
    float aside;
    std::string sound;
  };
  for (const Row& row : {Row{MachineGun, false, 12, "flyby_bullet"},
                         {MachineGun, false, 14, ""},
                         {MachineGun, true, 2, ""},
                         {PlasmaRifle, false, 2, "flyby_laser"},
                         {RPG, false, 14, "flyby_rocket"}}) {
    CAPTURE(row.sound);
    Range range(120);
    Recorder recorder(range);
    Player& shooter = row.isOwn ? PlaceOwnRobot() : PlaceRobot();
    Scenes::Active().Add("ears").Add<Listener>().Object().MoveTo({{0, 20, 30}});
    FireAlong(shooter, row.type, {row.aside, 20.1f, 0}, Forward);
    const Bullet& bullet = FireAlong(shooter, row.type, {row.aside, 20, 0}, Forward);
    // Runs until the shot is 15 past the listener, which sits at z = 30, so the whole passage has
    // been heard.
    range.RunUntil([&] { return bullet.flight.position.z > 45; }, 1);
    std::string heard;
    for (const Playback& playback : Playback::All())
      if (playback.sound->name.starts_with("flyby")) heard += playback.sound->name;
    CHECK(heard == row.sound);
  }
}
