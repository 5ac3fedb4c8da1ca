#include <doctest/doctest.h>

#include "assembly/player_customization.h"
#include "base/text.h"
#include "catalogue/addon.h"
#include "catalogue/body.h"
#include "catalogue/player_customizables.h"
#include "core/session.h"
#include "locomotion/simple_car_controller.h"
#include "support/test_game.h"
#include "support/test_robots.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"

template <class Id>
static std::vector<Id> Named(const std::string& names) {
  std::vector<Id> ids;
  for (const std::string& name : Split(names, " ")) ids.push_back(EnumeratorOf<Id>(name).value());
  return ids;
}

TEST_CASE("weight, size, health, shield and speed of twelve robots") {
  struct Row {
    std::string body, movement, turret, guns, addons;
    double weight, size, health, shield, speed;
  };
  // clang-format off
  const Row rows[] = {
      {"Standard", "StandardWheels", "Mini", "MachineGun P9 P9", "Armor01 SmokeGrenade", 145, 17.15, 138, 50, 23.02},
      {"Buggy", "LiftedWheels", "Mini", "MG44 Shotgun", "Radar None", 142, 16.71, 118, 48, 24.56},
      {"Buggy", "HugeWheels", "Standard", "Sniper RPG11", "Armor01 Shield", 186, 19.30, 132.7, 57, 18.75},
      {"Mammoth", "Legs", "Heavy", "HeavyMachineGun RPG11 MP14", "Shield Armor01", 256, 18.32, 159.8, 69, 15.90},
      {"BTR", "TripleWheel", "Square", "MinigunHuman RPG", "Flares None", 233, 17.15, 149.1, 54, 18.48},
      {"StandardV3", "HelicopterHuman", "Mini", "MarksmanM3 RPG11", "None None", 150, 16.88, 93.6, 50, 24.60},
      {"StandardV2Small", "Wings", "Standard", "MG44 P9", "Regen None", 140, 16.88, 90, 48, 24.84},
      {"Bot02", "AlienFactoryWheel", "Bulbous", "PlasmaRifle P17", "Jaw Forcefield", 158, 17.15, 122, 56, 23.02},
      {"ZovozeMini", "SpiderLegs", "ZovozeMini", "Doom Spre4d", "Shield None", 160, 16.88, 96, 77, 21.97},
      {"ZovozeHeavy", "TracksAlien", "ZovozeHeavy", "Minigun HG224 P17", "Absorption Armor01", 260, 18.59, 152.8, 78, 15.52},
      {"MiniBot", "NoFrictionWheels", "Skeleton", "PK14 None", "None None", 93, 16.71, 105.8, 52, 29.25},
      {"ProtoM2Mini", "Helicopter", "Mini", "J9Hero S43TriRocket", "None Shield", 142, 16.88, 83.46, 65, 24.10},
  };
  // clang-format on
  TestGame game;
  Player& robot = PlaceRobot();
  const auto about = [](double value) { return doctest::Approx(value).epsilon(0.002); };
  for (const Row& row : rows) {
    INFO(row.body, " on ", row.movement);
    robot.playerCustomization->Fit({Named<BodyType>(row.body)[0], Named<MovementType>(row.movement)[0],
                                    Named<TurretType>(row.turret)[0], Named<WeaponType>(row.guns),
                                    Named<AddonType>(row.addons)});
    CHECK(robot.totalWeight == about(row.weight));
    CHECK(robot.totalSize == about(row.size));
    CHECK(robot.maxHealthCached == about(row.health));
    CHECK(robot.maxShieldCached == about(row.shield));
    CHECK(robot.carController->maxSpeed == about(row.speed));
  }
}

TEST_CASE("the tutorial weakens all robots but the player's") {
  TestGame game;
  Session::Current().inTutorial = true;
  CHECK(PlaceRobot().maxHealthCached ==
        doctest::Approx(PlaceOwnRobot().maxHealthCached * GameSettings::General().tutorialHPMult));
}

TEST_CASE("where health follows size, a larger hull has more and no part can take it all") {
  TestGame game;
  GameSettings::General().hpBasedOffSize = true;
  Body& body = PlayerCustomizables::Get(BodyType::Standard);
  body.healthPerSize = 100;
  const float before = PlaceRobot().maxHealthCached;
  body.sizeForScaleOne += 2;
  CHECK(PlaceRobot().maxHealthCached ==
        doctest::Approx(before + 200 * GameSettings::General().allSizeHPMultiplier));
  PlayerCustomizables::Get(AddonType::Radar).finalHPShieldMult = 0;
  CHECK(PlaceRobot({.addons = {AddonType::Radar}}).maxHealthCached == 1);
}
