/*
 * Puts single components on bare scene objects, lets the game run for moments of known length and
 * compares what has come of the object with what can be worked out by hand. The empty game is
 * enough for components that need no robot, while the tests with a robot use the fuller one. What
 * is set up before the game runs is the input, and the checks between the runs rest on the time
 * that has added up so far.
 */
#include "assembly/small_behaviours.h"

#include <doctest/doctest.h>

#include "assembly/part_object.h"
#include "objects/scene.h"
#include "picture/visual.h"
#include "support/test_game.h"
#include "support/test_robots.h"

TEST_CASE("a pooled effect hides in time, and begins afresh when it is used again") {
  EmptyGame game;
  SceneObject& effect = Scenes::Active().Add("Effect");
  effect.Add<GameObjectDecay>([](GameObjectDecay& decay) { decay.decayTime = 2; });
  game.Run(1.5f);
  // Switching off and on stands for the second use. Had the count gone on, 3 s would have passed
  // at the next check, past the 2 allowed; counted afresh it is 1.5, and the last run makes it
  // 2.1.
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

TEST_CASE("followers keep their place on what moves, drift on their own, and stay upright") {
  EmptyGame game;
  SceneObject &robot = Scenes::Active().Add("Robot"), &wreck = Scenes::Active().Add("Wreck");
  SceneObject& dent = Scenes::Active().Add("Dent");
  FollowFakeChild& follower = dent.Add<FollowFakeChild>();
  follower.Follow(robot, Forward);
  SceneObject& orb = robot.AddChild("Orb");
  orb.Add<DontRotate>([](DontRotate& upright) { upright.world = true; });
  SceneObject& camera = Scenes::Active().Add("Camera");
  camera.Add<FollowObject>([&](FollowObject& one) {
    one.ObjectToFollow = robot;
    one.LocalOffset = Up;
  });

  // The quarter turn makes the robot's ahead point along x, so an offset of Forward puts the dent
  // at 10 + 1 = 11. The orb still faces the world's Forward, though its parent has turned.
  robot.MoveTo({{10, 0, 0}, About(Up, 90)});
  game.Run(0.1f);
  CHECK(Distance(dent.Position(), {11, 0, 0}) < 0.01f);
  CHECK(Distance(camera.Position(), {10, 1, 0}) < 0.01f);
  CHECK(Distance(orb.Ahead(), Forward) < 0.01f);

  wreck.MoveTo(Up * 5);
  // The offset of one ahead is kept and now counts from the wreck, which hasn't turned: 5 up and 1
  // forward.
  follower.FollowKeepPrevious(wreck);
  game.Run(0.1f);
  CHECK(Distance(dent.Position(), {0, 5, 1}) < 0.01f);
  // Given a vector alone, the follower drifts by it each second: from 5 up to 7 after one second.
  follower.Follow(Up * 2);
  game.Run(1);
  CHECK(dent.Position().y == doctest::Approx(7).epsilon(0.02));
}

TEST_CASE("an object that is shown can call others, and hide again") {
  EmptyGame game;
  SceneObject& object = Scenes::Active().Add("Puff");
  object.SetActive(false);
  object.Add<GameobjectAnimatorAdditionals>();
  object.Add<EventOnEnable>([](EventOnEnable& event) {
    event.onEnableEvent = {.text = "GameobjectAnimatorAdditionals.DeactivateGO()",
                           .component = "GameobjectAnimatorAdditionals",
                           .operation = "DeactivateGO"};
  });
  // No frame runs between this and the check, so the event has to hide the object within this very
  // call.
  object.SetActive(true);
  CHECK(!object.IsActive());
}

TEST_CASE_FIXTURE(TestGame,
                  "the castle in a fish tank stands only on the own robot, wherever the tank goes") {
  Player &own = PlaceOwnRobot(), &other = PlaceRobot();
  SceneObject& tank = MakePartObject("accessory_fish_tank", own.Object());
  // The own robot comes twice, so that the shape must also change back on the same tank.
  for (const auto& [robot, shape] : {std::pair{&own, "accessory_fish_tank"},
                                     {&other, "accessory_plain_fish_tank"},
                                     {&own, "accessory_fish_tank"}}) {
    tank.AttachTo(robot->Object());
    CHECK(tank.Find<Visual>()->shape == Assets::Find<Model>(shape));
  }
}
