/*
 * Measures how robots handle and what they cost. The first benchmark takes every movement type
 * through the same courses at 30, 60 and 120 frames a second, first on the ground and then in
 * flight, so neighbouring rows show what the frame rate changes. The second lets twenty robots of
 * one kind loose on rolling ground and times the game's frame apart from the physics step. For
 * that it switches off the world's own stepping, a setting that is not tied to one drive.
 */
#include <cstdio>

#include "base/text.h"
#include "benchmarks/benchmark.h"
#include "physics/world.h"
#include "robot/simple_car_controller.h"
#include "support/physics_yard.h"
#include "support/test_drive.h"

// Both measurements use the same drive, so the obstacles begin with the robot as the level course
// left it. The wall counts as passed only if the robot is stopped by it and also gets away again.
static void PrintOnGround(MovementType type, int framesPerSecond) {
  TestDrive drive(framesPerSecond);
  drive.StartOnFloor(RobotOn(type));
  const RoadFigures level = MeasureOnGround(drive);
  const ObstacleFigures rough = MeasureAtObstacles(drive);
  std::printf("  %-18s %3d %5.1f %5.2f %5.2f %6.2f %5.1f %5.1f %5.1f %5.1f %5.1f %5.1f  %s\n",
              Text(NameOf(type)).c_str(), framesPerSecond, level.topSpeed, level.secondsToTop,
              level.secondsToStop, level.secondsForCircle, level.slideInCircle, level.tiltInCircle,
              level.turboSpeed, level.jumpHeight, rough.rampSpeed, rough.stepSpeed,
              rough.stopsAtWall && rough.leavesWall ? "stops" : "FAILS");
}

// The built robot itself is asked whether it can fly, so it has to be placed first. A type with
// neither wings nor rotor prints no row.
static void PrintInFlight(MovementType type, int framesPerSecond) {
  TestDrive drive(framesPerSecond);
  drive.StartOnFloor(RobotOn(type));
  if (!drive.robot->HasWings() && !drive.robot->HasRotor()) return;
  const FlightFigures flight = MeasureInFlight(drive);
  std::printf("  %-18s %3d %5.1f %5.1f %6.2f %6.1f  %s\n", Text(NameOf(type)).c_str(), framesPerSecond,
              flight.topSpeed, flight.climbSpeed, flight.secondsForQuarterTurn, flight.heightLostHandsOff,
              flight.lands ? "lands" : "FAILS");
}

BENCHMARK(driving_figures) {
  const std::vector<MovementType> types = Enumerators<MovementType>();
  // The headings are spaced by hand to fit the field widths in PrintOnGround, as those further
  // down are for PrintInFlight. They have to change together.
  std::printf(
      "  metres, seconds    fps   top  90 %%  stop circle slide  lean turbo  jump   30°  step  wall\n");
  for (const MovementType type : types)
    for (const int framesPerSecond : {30, 60, 120}) PrintOnGround(type, framesPerSecond);
  std::printf("  in flight          fps   top climb    90°  sinks\n");
  for (const MovementType type : types)
    for (const int framesPerSecond : {30, 60, 120}) PrintInFlight(type, framesPerSecond);
}

static void PrintCost(const RobotParts& parts) {
  constexpr int Bots = 20, Frames = 500, Runs = 4;
  TestDrive drive(50);
  // The product of the sines lies between -1 and 1, so the ground lies between -3 and 0 m. No
  // robot placed at height 0 starts inside it.
  PlaceHeights(600, [](float x, float z) { return 1.5f * std::sin(x / 9) * std::sin(z / 11) - 1.5f; });
  std::vector<Player*> bots;
  for (int i = 0; i < Bots; i++) {
    // A grid of five by four, 60 m apart. The division is in whole numbers: robot 7 stands at x 0
    // and z -30.
    bots.push_back(&PlaceRobot(parts, {{i % 5 * 60.f - 120, 0, i / 5 * 60.f - 90}, {}}));
    bots.back()->carController->forcedInput = {0.6f, 1};
  }
  // Run then leaves the physics alone, and World::Step below can be timed by itself. Otherwise the
  // world would step twice in each frame.
  World::stepsByItself = false;
  double leastFrames = 1e9, leastPhysics = 1e9;
  for (int run = 0; run < Runs; run++) {
    double frames = 0, physics = 0;
    for (int frame = 0; frame < Frames; frame++) {
      // True at frames 50 and 300, one and six seconds into a run. The call to Jump itself is not
      // timed.
      if (frame % 250 == 50)
        for (Player* bot : bots) bot->Jump();
      frames += LeastMilliseconds(1, [&] { drive.Run(drive.frameTime); });
      physics += LeastMilliseconds(1, [&] { World::Step(drive.frameTime); });
    }
    // The least of each is kept separately, so the two may come from different runs. A run of 100
    // ms prints as 100 / 500 / 20 = 0.01 ms a robot and frame.
    leastFrames = std::min(leastFrames, frames);
    leastPhysics = std::min(leastPhysics, physics);
  }
  std::printf("  %-18s %.4f ms a robot and frame, and %.4f of physics\n",
              Text(NameOf(*parts.movementType)).c_str(), leastFrames / Frames / Bots,
              leastPhysics / Frames / Bots);
}

// Twenty bots race, jump and fly over rolling ground. All that a robot does in a frame counts.
BENCHMARK(driving) {
  for (const RobotParts& parts :
       {Robots::Scout, Robots::Tank, Robots::Legs, Robots::Helicopter, Robots::Wings})
    PrintCost(parts);
}
