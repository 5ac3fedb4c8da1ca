/*
 * Runs the "proving-ground" scene twice: once with its twenty drivers left to themselves, watched
 * at length for cars that stand or sink, and once with fed keys that brake, speed up and turn one
 * car.
 */
#include <doctest/doctest.h>

#include "base/log.h"
#include "device/input.h"
#include "objects/scene.h"
#include "picture/ground.h"
#include "proving_ground/trial_driver.h"
#include "support/test_game.h"

TEST_CASE("twenty cars lap a real map for three minutes without a jam, and none gets under the ground") {
  TestGame game;
  const int errors = Log::errors;
  game.Load("proving-ground");
  game.Run(game.frameTime);
  const std::vector<TrialDriver*> drivers = Scenes::AllOf<TrialDriver>();
  REQUIRE(drivers.size() == 20);
  // Tests a point 0.9 up the car's own axis, so a car on its roof counts as well. The negated
  // comparison also catches a height that is not a number.
  const auto isLost = [](const TrialDriver* driver) {
    const Vector3 middle = driver->Object().ToWorld(Up * 0.9f);
    const std::optional<GroundPoint> ground = Ground::At(middle);
    return !ground || !(middle.y > ground->height);
  };
  const auto isStanding = [](const TrialDriver* driver) {
    return driver->Object().Find<TrialCar>()->Speed() < 3;
  };
  // Up to four slow cars at one moment are let pass; a fifth makes it a jam.
  const auto goesWrong = [&] {
    constexpr int Jam = 5;
    return std::ranges::any_of(drivers, isLost) || std::ranges::count_if(drivers, isStanding) >= Jam;
  };
  // Gives the cars time to leave their standing start, which would otherwise count as a jam.
  game.Run(3);
  CHECK(!game.RunUntil(goesWrong, 180));
  for (const TrialDriver* driver : drivers) CHECK(driver->StopsReached() >= 7 * std::ssize(driver->stops));
  CHECK(Log::errors == errors);
}

TEST_CASE("keys take over the last car") {
  TestGame game;
  game.Load("proving-ground");
  Input::Feed({{InputEvent::KeyDown, Key::Space}});
  game.Run(2);
  const TrialCar& car = *Scenes::AllOf<TrialCar>().back();
  CHECK(std::fabs(car.Speed()) < 0.1f);

  const Vector3 heading = car.Object().Ahead();
  Input::Feed(
      {{InputEvent::KeyUp, Key::Space}, {InputEvent::KeyDown, Key::W}, {InputEvent::KeyDown, Key::D}});
  game.Run(1);
  CHECK(car.Speed() > 6);
  CHECK(SignedAngle(heading, car.Object().Ahead(), Up) > 30);
}
