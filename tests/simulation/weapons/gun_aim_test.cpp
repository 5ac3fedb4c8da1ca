/*
 * Turns turrets towards a gunTarget set by hand and compares their heading between single frames.
 * The first test reads the rotation relative to the turret's parent, the second the one in the
 * world, because there the hull turns as well.
 */
#include "base/easing.h"
#include "locomotion/headings.h"
#include "physics/rigid_body.h"
#include "support/test_game.h"
#include "support/test_robots.h"

static float YawOfTurret(const Player& robot) {
  return EulerOf(robot.activeTurret->local.rotation).y;
}

TEST_CASE("turrets far away turn in steps, except that of the nearest robot in view and of whoever fires") {
  TestGame game;
  Player& nearest = PlaceRobot(Robots::Assault, {{0, 0, 250}});
  Player& other = PlaceRobot(Robots::Assault, {{20, 0, 290}});
  game.Run(1);
  for (Player* robot : {&nearest, &other}) {
    robot->gunTarget = robot->Object().Position() + Right * 100.f;
    robot->distanceFromCamera = robot->Object().Position().z;
  }
  const auto stepsOf = [&](const Player& robot) {
    // The comparison is exact, so a turret that had already arrived would count as resting; the
    // target far to the side leaves it a way to go through both rounds.
    int steps = 0;
    for (int frame = 0; frame < 12; frame++) {
      const float before = YawOfTurret(robot);
      game.Run(game.frameTime);
      steps += YawOfTurret(robot) != before;
    }
    return steps;
  };
  CHECK(stepsOf(nearest) == 12);
  const int steps = stepsOf(other);
  CHECK(steps > 0);
  CHECK(steps < 4);
  other.shooting = true;
  CHECK(stepsOf(other) == 12);
}

TEST_CASE("a turret keeps its aim while the hull turns below it, as fast as walkers do") {
  constexpr float DegreesAFrame = 8;
  TestGame game;
  const Pose facingRight{{}, About(Up, 90)};
  Player& robot = PlaceRobot(Robots::Legs, facingRight);
  robot.gunTarget = Right * 100;
  const auto offTarget = [&] { return std::fabs(HeadingOf(robot.activeTurret->WorldRotation()) - 90); };
  game.Run(game.frameTime);
  CHECK(offTarget() < 2);  // as in the garage, whose robot would swing its gun about at first
  game.Run(2);
  for (int frame = 1; frame <= 15; frame++) {
    // The hull is put 8 degrees further each frame, from 90 to 210 in the end, while gunTarget
    // stays where it was.
    robot.rigidbody->Place({robot.Object().Position(), About(Up, 90 + frame * DegreesAFrame)});
    game.Run(game.frameTime);
    CHECK(offTarget() < 2);
  }
}
