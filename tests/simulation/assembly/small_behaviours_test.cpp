#include "assembly/small_behaviours.h"

#include <doctest/doctest.h>

#include "assembly/follow_fake_child.h"
#include "objects/scene.h"
#include "support/test_game.h"
#include "support/test_robots.h"

TEST_CASE("a pooled effect follows, drifts, hides in time, and begins afresh when it is used again") {
  EmptyGame game;
  SceneObject &part = Scenes::Active().Add("Part"), &effect = Scenes::Active().Add("Effect");
  FollowFakeChild& follower = effect.Add<FollowFakeChild>();
  effect.Add<GameObjectDecay>([](GameObjectDecay& decay) { decay.decayTime = 2; });
  follower.Follow(part, Forward);
  part.local = {Right * 5, About(Up, 90)};
  game.Run(0.5f);
  CHECK(Distance(effect.Position(), Right * 6) < 0.01f);
  follower.Follow(Up * 2);
  game.Run(1);
  CHECK(effect.Position().y == doctest::Approx(2).epsilon(0.05));

  effect.SetActive(false);
  effect.SetActive(true);
  const Vector3 place = effect.Position();
  game.Run(1.5f);
  CHECK(effect.IsActive());
  CHECK(effect.Position() == place);
  game.Run(0.6f);
  CHECK(!effect.IsActive());
}

TEST_CASE("a robot that has left the world is brought back") {
  TestGame game;
  Player& robot = PlaceRobot(Robots::Assault, {Up * -20000, {}});
  game.Run(0.1f);
  CHECK(Length(robot.Object().Position()) < 1);
}
