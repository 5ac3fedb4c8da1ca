/*
 * Tests the arithmetic of shots without a running game: the rounds that a Spray deals out from a
 * seed or over a grid, and the direction in which a mortar must fire. The mortar's answer is tried
 * out by flying the shell in small steps until it has come down to the height of its target.
 */
#include "weapons/guns/gun_shot.h"

#include <doctest/doctest.h>

#include <climits>

#include "catalogue/weapon.h"
#include "weapons/bullets/ballistics.h"

namespace {
std::vector<Spray::Round> RoundsOf(const Weapon& weapon, int seed, int bulletID = 50) {
  Spray spray(weapon, {.muzzleForward = Forward, .randomSeed = seed, .spread = 30, .bulletID = bulletID});
  std::vector<Spray::Round> rounds;
  while (const std::optional<Spray::Round> round = spray.Next()) rounds.push_back(*round);
  return rounds;
}
}  // namespace

TEST_CASE("a seed gives the directions that peers get from it") {
  Weapon weapon;
  weapon.projectilesPerShot = 8;
  const std::vector<Spray::Round> rounds = RoundsOf(weapon, 12345);
  REQUIRE(rounds.size() == 8);
  // The seed's second and third numbers are 1767 and 1380.
  CHECK(Distance(rounds[0].direction, {0.3835f, 0.19f, 1}) < 1e-5f);
  CHECK(rounds[7].bulletID == 57);
  CHECK(RoundsOf(weapon, 12345)[7].direction == rounds[7].direction);
  CHECK(RoundsOf(weapon, 12346)[7].direction != rounds[7].direction);
  // Ids count up from the shot's own, and the one after INT_MAX wraps round to INT_MIN.
  CHECK(RoundsOf(weapon, 1, INT_MAX)[1].bulletID == INT_MIN);
}

TEST_CASE("a grid lies evenly around the aim, and each column shares an id") {
  Weapon weapon;
  weapon.useGridSprayPattern = true;
  weapon.gridProjectilesPerSide = {3, 3};
  const std::vector<Spray::Round> rounds = RoundsOf(weapon, 1);
  REQUIRE(rounds.size() == 9);
  // The grid reaches .5 to either side, so the fifth of nine rounds flies straight ahead. Rounds 0
  // to 2 share id 50, and round 3 begins the next column with 51.
  CHECK(Distance(rounds[0].direction, {-.5f, -.5f, 1}) < 1e-5f);
  CHECK(Distance(rounds[4].direction, Forward) < 1e-5f);
  CHECK(rounds[2].bulletID == 50);
  CHECK(rounds[3].bulletID == 51);
}

TEST_CASE("a mortar's shell comes down on its target, above or below, as far as it reaches") {
  constexpr float Speed = 60;
  Weapon mortar;
  mortar.hitscanInstantRaycast = false;
  // The last target is straight above, with no horizontal distance at all to work with.
  for (const Vector3 target : {Vector3{0, 30, 200}, Vector3{-90, -30, 40}, Vector3{0, 10, 0}}) {
    const std::optional<Vector3> direction = MortarDirection({}, target, Speed, -BulletGravity.y);
    REQUIRE(direction);
    Ballistics shell = Ballistics::Launch({}, *direction * Speed, {});
    while (shell.velocity.y > 0 || shell.position.y > target.y) shell.Advance(mortar, .002f);
    CHECK(Distance(shell.position, target) < .3f);
  }
  // Too far for this speed, so there is no direction to give.
  CHECK_FALSE(MortarDirection({}, {0, 0, 400}, Speed, -BulletGravity.y));
}
