/*
 * Sets distance and visibility of three robots by hand and asks who has the focus. Robot 0 is
 * nearest but dead, so robot 1 wins at distance 11, and robot 2 once 1 is out of view.
 */
#include "room/players.h"
#include "support/test_game.h"
#include "support/test_robots.h"

TEST_CASE("the focus is the nearest living robot in view, and stays when there is none") {
  TestGame game;
  Player* robots[3];
  for (int i = 0; i < 3; i++) robots[i] = &PlaceRobot(Robots::Scout, {{10.f * i, 0, 0}});
  game.Run(game.frameTime);
  const auto focusWith = [&](std::array<bool, 3> isInView) {
    for (int i = 0; i < 3; i++) {
      robots[i]->distanceFromCamera = 10.f + i;
      robots[i]->inCameraFOVView = isInView[i];
    }
    robots[0]->health = 0;
    game.Run(game.frameTime);
    return Players::ClosestOrFocusPlayer();
  };
  CHECK(focusWith({true, true, true}) == robots[1]);
  CHECK(focusWith({true, false, true}) == robots[2]);
  // Nobody is in view, so the answer of the check before is kept; the order of these checks
  // matters.
  CHECK(focusWith({false, false, false}) == robots[2]);
}
