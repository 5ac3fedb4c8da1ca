/*
 * Swaps bodies and movement parts on one garage robot and checks after each swap that its wheels,
 * legs and physics are those of the new part and of nothing before it. The robot is kept
 * throughout, so leftovers would pile up and be found.
 */
#include "running_gear/movement_part.h"

#include <doctest/doctest.h>

#include "assembly/player_customization.h"
#include "assembly/player_part_collider.h"
#include "catalogue/body.h"
#include "catalogue/movement.h"
#include "catalogue/player_customizables.h"
#include "physics/wheel.h"
#include "robot/simple_car_controller.h"
#include "support/logged_warnings.h"
#include "support/physics_yard.h"
#include "support/test_game.h"
#include "support/test_robots.h"

namespace {
void CheckNothingIsLeftOver(Player& robot) {
  const Movement& movement = *robot.movement;
  // Legs mean no wheels, whatever wheelCount says.
  const size_t wheels = movement.legs ? 0 : movement.wheelCount;
  INFO(movement.objectPrefab, " under ", robot.body->objectPrefab);
  // Wheels are counted both among the robot's objects and in the controller's list, since an old
  // one could linger in either.
  REQUIRE(robot.Object().AllBelow<SprungWheel>().size() == wheels);
  REQUIRE(robot.carController->wheels.size() == wheels);
  REQUIRE(robot.carController->WheelsExist() == !movement.legs);
  REQUIRE(bool(robot.carController->movementLegs) == movement.legs);
  REQUIRE(robot.rigidbody->freezesRotation == movement.legs);
  REQUIRE(robot.playerPartColliders.at(FirstWheelPart));
  if (movement.objectPrefab == "movement_standard_wheels") REQUIRE(robot.playerObjects->local == Origin);
}
}  // namespace

TEST_CASE("every movement part can follow every other, and every body can be put on it") {
  TestGame game;
  LoggedWarnings warnings;
  Player& robot = PlaceGarageRobot();
  const auto fit = [&](const PlayerCustomizable* part) {
    robot.playerCustomization->SetCustomization(*part, 0);
    // The swap is judged after a whole frame has run on it.
    game.Run(game.frameTime);
    CheckNothingIsLeftOver(robot);
  };
  for (const PlayerCustomizable* body : PlayerCustomizables::All(CustomizationType::Body)) {
    // One team that accepts the part for this body is enough.
    const auto fits = [&](const PlayerCustomizable* part) {
      const BodyType type = BodyType(body->customizationID);
      return part->Fits(type, HumanTeam) || part->Fits(type, AlienTeam);
    };
    // The new body goes onto the gear that the body before it ended with.
    fit(body);
    for (const PlayerCustomizable* first : PlayerCustomizables::All(CustomizationType::Movement))
      for (const PlayerCustomizable* second : PlayerCustomizables::All(CustomizationType::Movement)) {
        // Takes each pair once. With ids 1 and 2 the order 1, 2, 1 covers the change in both
        // directions.
        if (!fits(first) || !fits(second) || second->customizationID <= first->customizationID) continue;
        for (const PlayerCustomizable* part : {first, second, first}) fit(part);
      }
  }
  CHECK(!warnings.Name("there is no"));
  // Fitting the part that is already on reports that nothing changed.
  CHECK(!robot.movementPart->SetCustomization(*robot.movement));
}
