#include "assembly/small_behaviours.h"

#include <doctest/doctest.h>

#include "objects/scene.h"
#include "support/test_game.h"
#include "support/test_robots.h"

TEST_CASE("a pooled effect hides in time, and begins afresh when it is used again") {
  EmptyGame game;
  SceneObject& effect = Scenes::Active().Add("Effect");
  effect.Add<GameObjectDecay>([](GameObjectDecay& decay) { decay.decayTime = 2; });
  game.Run(1.5f);
  effect.SetActive(false);
  effect.SetActive(true);
  game.Run(1.5f);
  CHECK(effect.IsActive());
  game.Run(0.6f);
  CHECK(!effect.IsActive());
}

TEST_CASE("a robot that has left the world is brought back") {
  TestGame game;
  Player& robot = PlaceRobot(Robots::Assault, {Up * -20000, {}});
  game.Run(0.1f);
  CHECK(Length(robot.Object().Position()) < 1);
}
