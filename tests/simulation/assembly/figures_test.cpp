/*
 * Checks the figures that a robot gets when it is assembled: weight, health, shield and top speed.
 * The cases change shared catalogue entries, settings or the session in place, then place a robot
 * and compare its figures with another robot's, so a change has to come before the placement that
 * it is meant for.
 */
#include <doctest/doctest.h>

#include "catalogue/addon.h"
#include "catalogue/body.h"
#include "catalogue/movement.h"
#include "catalogue/player_customizables.h"
#include "core/session.h"
#include "robot/simple_car_controller.h"
#include "support/test_game.h"
#include "support/test_robots.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"

using doctest::Approx;

TEST_CASE("parts add to weight, health and shield, and what is beyond a body's best weight slows it") {
  TestGame game;
  const RobotParts parts{.bodyType = BodyType::Standard,
                         .movementType = MovementType::StandardWheels,
                         .addons = {AddonType::Radar}};
  Body& body = PlayerCustomizables::Get(BodyType::Standard);
  Movement& wheels = PlayerCustomizables::Get(MovementType::StandardWheels);
  Addon& radar = PlayerCustomizables::Get(AddonType::Radar);
  radar.weight = 0;
  radar.statsChange = {};
  Player& plain = PlaceRobot(parts);
  // The best weight lies 50 above the plain robot's, so a radar of 50 later brings the robot
  // exactly to it and may not cost speed yet.
  body.optimalWeight = plain.totalWeight + 50;
  const float speed = PlaceRobot(parts).carController->maxSpeed;

  radar.weight = 50;
  radar.statsChange.maxHealthAdd = 30;
  radar.statsChange.shieldAdd = 20;
  // Tells the order of the sum: the addon's 30 comes on top of the halved health. Halving after
  // adding would give 15 less.
  wheels.maxHealthMultiplier /= 2;
  Player& equipped = PlaceRobot(parts);
  CHECK(equipped.totalWeight == Approx(plain.totalWeight + 50));
  CHECK(equipped.maxHealthCached == Approx(plain.maxHealthCached / 2 + 30));
  CHECK(equipped.maxShieldCached == Approx(plain.maxShieldCached + 20));
  CHECK(equipped.carController->maxSpeed == Approx(speed));

  // The robot now weighs twice the best weight, hence half the speed: with a plain weight of 950
  // the best is 1000, the radar 1050 and the total 2000.
  radar.weight += body.optimalWeight;
  CHECK(PlaceRobot(parts).carController->maxSpeed == Approx(speed / 2));
}

TEST_CASE("the tutorial weakens all robots but the player's") {
  TestGame game;
  Session::Current().inTutorial = true;
  CHECK(PlaceRobot().maxHealthCached ==
        Approx(PlaceOwnRobot().maxHealthCached * GameSettings::General().tutorialHPMult));
}

TEST_CASE("where health follows size, a larger hull has more and no part can take it all") {
  TestGame game;
  GameSettings::General().hpBasedOffSize = true;
  Body& body = PlayerCustomizables::Get(BodyType::Standard);
  body.healthPerSize = 100;
  const float before = PlaceRobot().maxHealthCached;
  // Two more units of size at 100 health each make the 200 below, before the general multiplier.
  body.sizeForScaleOne += 2;
  CHECK(PlaceRobot().maxHealthCached == Approx(before + 200 * GameSettings::General().allSizeHPMultiplier));
  // A factor of 0 would leave no health at all; 1 is the least that a robot keeps.
  PlayerCustomizables::Get(AddonType::Radar).finalHPShieldMult = 0;
  CHECK(PlaceRobot({.addons = {AddonType::Radar}}).maxHealthCached == 1);
}
