#include <cstdio>

#include "base/random.h"
#include "base/text.h"
#include "benchmarks/benchmark.h"
#include "catalogue/movement.h"
#include "catalogue/player_customizables.h"
#include "locomotion/simple_car_controller.h"
#include "support/test_drive.h"

static void PrintOnGround(MovementType type, int framesPerSecond) {
  TestDrive drive(framesPerSecond);
  drive.StartOnFloor(RobotOn(type));
  const GroundFigures level = MeasureOnGround(drive);
  const ObstacleFigures rough = MeasureAtObstacles(drive);
  std::printf("  %-18s %3d %5.1f %5.2f %5.2f %6.2f %5.1f %5.1f %5.1f %5.1f %5.1f %5.1f  %s\n",
              Text(NameOf(type)).c_str(), framesPerSecond, level.topSpeed, level.secondsToTop,
              level.secondsToStop, level.secondsForCircle, level.slideInCircle, level.tiltInCircle,
              level.turboSpeed, level.jumpHeight, rough.rampSpeed, rough.stepSpeed,
              rough.stopsAtWall && rough.leavesWall ? "stops" : "FAILS");
}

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
  std::printf(
      "  metres, seconds    fps   top  90 %%  stop circle slide  lean turbo  jump   30°  step  wall\n");
  for (const MovementType type : types)
    for (const int framesPerSecond : {30, 60, 120}) PrintOnGround(type, framesPerSecond);
  std::printf("  in flight          fps   top climb    90°  sinks\n");
  for (const MovementType type : types)
    for (const int framesPerSecond : {30, 60, 120}) PrintInFlight(type, framesPerSecond);
}
