/*
 * Lets twenty robots circle and times a frame with their RunningGear components enabled and
 * disabled. It does so first without a camera and then with one that looks down on them all, so
 * the gap between the two figures shows what the gear costs in each case.
 */
#include "running_gear/running_gear.h"

#include <cstdio>

#include "benchmarks/benchmark.h"
#include "objects/scene.h"
#include "picture/camera.h"
#include "robot/simple_car_controller.h"
#include "support/physics_yard.h"
#include "support/test_game.h"
#include "support/test_robots.h"

// What looks and sounds add to a frame of twenty robots that drive in circles.
BENCHMARK(running_gear) {
  constexpr int Count = 20, Frames = 200;
  const RobotParts kinds[]{Robots::Scout, Robots::Tank, Robots::Tracks, Robots::Legs, Robots::Hover};
  TestGame game;
  PlaceBlock({Up * -5, {}}, {1000, 10, 1000});
  // Five kinds side by side in four rows, 12 apart: robot 7 is of kind 2 and stands at x = 0, z =
  // -12.
  for (int i = 0; i < Count; i++)
    PlaceRobot(kinds[i % 5], {{12.f * (i % 5 - 2), 0, 12.f * (i / 5 - 2)}, {}}).carController->forcedInput = {
        1, 0.4f};
  game.Run(1);
  const auto report = [&](const char* situation) {
    const auto frames = [&](bool withGear) {
      for (RunningGear* gear : Scenes::AllOf<RunningGear>()) gear->SetEnabled(withGear);
      // The quickest of seven runs, divided by its 200 frames.
      return LeastMilliseconds(7, [&] { game.Run(Frames * game.frameTime); }) / Frames;
    };
    const double without = frames(false), with = frames(true);
    std::printf("  %s: %.3f ms a frame, %.3f without looks and sounds\n", situation, with, without);
  };
  report("no camera");
  SceneObject& camera = Scenes::Active().Add("Camera");
  camera.Add<Camera>();
  camera.local = {{0, 25, -35}, About(Right, 40)};
  report("all near and in view");
}
