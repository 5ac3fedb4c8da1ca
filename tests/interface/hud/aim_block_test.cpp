/*
 * Checks the mark for a blocked aim against what the gun really hits. Each test puts a wall
 * between a robot and its target, asks FindAimBlock, then fires and compares the answer with the
 * hits reported.
 */
#include "hud/aim/aim_block.h"

#include <doctest/doctest.h>

#include "camera/car_smooth_follow.h"
#include "support/gun_range.h"

TEST_CASE("the aim is shown as blocked where the shots hit a wall, and only there") {
  for (const float away : {0, 10, 25}) {
    CAPTURE(away);
    GunRange range(WeaponType::MarksmanM3);
    const Vector3 muzzle = range.Gun().MuzzlePosition();  // stuck in the nearest wall
    const Player& target = PlaceRobot(Robots::Assault, {{0, 0, 100}});
    // The wall's left edge is at muzzle.x / 2 + 0.1, between the middle, where the target stands,
    // and the muzzle. So the target stays in view while the gun is behind the wall.
    PlaceBlock({{muzzle.x / 2 + 10.1f, 0, std::max(away, muzzle.z)}}, {20, 20, .5f});
    range.SettleOn(target.Object().Position() + Up * 1.5f);
    REQUIRE(range.Follow().playerAimingOn == &target);
    const bool isBlocked = FindAimBlock(*range.robot, range.Eye().position).has_value();
    range.HoldTrigger(range.frameTime);
    CHECK(isBlocked == range.reports.empty());
    CHECK(isBlocked == (away < 20));
  }
}

TEST_CASE("who aims a mortar over a wall sees no mark, and hits") {
  GunRange range(WeaponType::AirMortar);
  const Player& target = PlaceRobot(Robots::Assault, {{0, 0, 60}});
  // The wall ends half a unit above the muzzle, in the way of a straight shot but not of a shell's
  // arc.
  const float top = range.Gun().MuzzlePosition().y + .5f;
  PlaceBlock({{0, top / 2, 6}}, {10, top, .5f});
  range.SettleOn(target.Object().Position() + Up * 1.5f);
  REQUIRE(range.Follow().playerAimingOn == &target);
  CHECK_FALSE(FindAimBlock(*range.robot, range.Eye().position));
  range.HoldTrigger(range.frameTime);
  CHECK(range.RunUntil([&] { return !range.reports.empty(); }, 3));
}
