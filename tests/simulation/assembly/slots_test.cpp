#include <doctest/doctest.h>

#include "assembly/player_customization.h"
#include "catalogue/body.h"
#include "catalogue/player_customizables.h"
#include "support/logged_warnings.h"
#include "support/test_game.h"
#include "support/test_robots.h"
#include "weapons/car_gun.h"

TEST_CASE("a robot outside any room is whole and alive after one frame") {
  TestGame game;
  Player& robot = PlaceOwnRobot(Robots::Tank, {{5, 0, 0}, {}});
  game.Run(0.05f);
  CHECK(Player::LocalPlayer == &robot);
  CHECK(robot.body->TypeOfBody == BodyType::Mammoth);
  CHECK(robot.health == robot.maxHealthCached);
  CHECK(robot.renderersShown);
  CHECK(robot.centerPosition.x == doctest::Approx(5).epsilon(0.01));
  CHECK(robot.ActiveCarGun()->MuzzlePosition().y > robot.centerPosition.y);
}

TEST_CASE("every part of the catalogue can be fitted, and all that it names is there") {
  TestGame game;
  LoggedWarnings warnings;
  Player& robot = PlaceGarageRobot();
  for (int kind = 0; kind < CustomizationTypeCount; kind++)
    for (const PlayerCustomizable* part : PlayerCustomizables::All(CustomizationType(kind))) {
      robot.playerCustomization->SetCustomization(*part, 0);
      game.Run(game.frameTime);
      CHECK(robot.playerCustomization->Slot(part->customizationType)->playerCustomizable == part);
    }
  CHECK(!warnings.Name("there is no"));
}
