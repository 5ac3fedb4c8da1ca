// Every movement part on the proving ground, at slow, usual and fast frame rates.
#include <doctest/doctest.h>

#include "assembly/player_customization.h"
#include "catalogue/body.h"
#include "catalogue/customization.h"
#include "catalogue/movement.h"
#include "catalogue/player_customizables.h"
#include "catalogue/saved_loadout.h"
#include "input/pilot.h"
#include "robot/simple_car_controller.h"
#include "support/test_drive.h"

// Allows 15 per cent either way, relative to the usual figure: with a usual 20, anything from 17
// to 23 passes.
static bool IsAlike(float value, float usual) {
  return std::fabs(value - usual) <= 0.15f * std::fabs(usual);
}

TEST_CASE(
    "each movement part reaches its speed, stops, turns, jumps, climbs and minds walls at any frame rate") {
  for (const MovementType type : Enumerators<MovementType>()) {
    RoadFigures usual{};
    float usualRampSpeed = 0;
    // 60 has to come first, because that pass fills the usual figures which the passes at 30 and
    // 120 are compared with.
    for (const float framesPerSecond : {60, 30, 120}) {
      INFO(std::string(NameOf(type)), " at ", framesPerSecond);
      TestDrive drive(framesPerSecond);
      drive.StartOnFloor(RobotOn(type));
      const Player& robot = *drive.robot;
      const PlayerCustomization& parts = *robot.playerCustomization;
      const bool flies = robot.IsAircraft();
      // On this course an aircraft is held to its level speed, other robots to their top speed.
      // The flight test below measures aircraft against TopSpeed instead.
      const float promised = flies ? parts.LevelSpeed(false) : parts.TopSpeed(false);
      const RoadFigures level = MeasureOnGround(drive);
      CHECK(level.topSpeed == doctest::Approx(promised).epsilon(0.05));
      CHECK(level.secondsToTop < 3.5f);
      CHECK(level.secondsToStop < (robot.IsHovering() ? 5 : 3));
      CHECK(level.secondsForCircle < 4.5f);
      CHECK(level.turboSpeed > 1.2f * level.topSpeed);
      // For aircraft a jump is the take-off, so its height says nothing about jumping.
      if (!flies) CHECK(level.jumpHeight > 2.5f);
      if (!robot.HasLegs()) CHECK(level.tiltInCircle < 12);  // legs hold the body upright whatever they do
      if (!robot.HasLegs() && !flies) CHECK(level.tiltAfterJump < 5);

      const ObstacleFigures rough = MeasureAtObstacles(drive);
      // Both limits follow the speed just measured on the flat: a robot that does 20 there must
      // keep more than 10 on the ramp and 16 over the steps.
      CHECK(rough.rampSpeed > 0.5f * level.topSpeed);
      CHECK(rough.stepSpeed > 0.8f * level.topSpeed);
      CHECK(rough.stopsAtWall);
      CHECK(rough.leavesWall);

      if (framesPerSecond == 60) {
        usual = level;
        usualRampSpeed = rough.rampSpeed;
        continue;
      }
      // Pointers to members let one check serve several figures. Top speed is left out, as it was
      // already held to the promised value at each rate.
      for (const auto figure :
           {&RoadFigures::secondsToTop, &RoadFigures::secondsToStop, &RoadFigures::secondsForCircle})
        CHECK(IsAlike(level.*figure, usual.*figure));
      if (!flies) CHECK(IsAlike(level.jumpHeight, usual.jumpHeight));
      CHECK(IsAlike(rough.rampSpeed, usualRampSpeed));
    }
  }
}

TEST_CASE("wings and rotors take off, follow the camera, keep their height and land at any frame rate") {
  using enum MovementType;
  for (const MovementType type : {Helicopter, HelicopterHuman, Wings, WingsAlien}) {
    FlightFigures usual{};
    // Again 60 leads as the reference. Flight is also tried at 15 frames per second, slower than
    // anything in the ground test.
    for (const float framesPerSecond : {60, 15, 30, 120}) {
      INFO(std::string(NameOf(type)), " at ", framesPerSecond);
      TestDrive drive(framesPerSecond);
      drive.StartOnFloor(RobotOn(type));
      const bool hasWings = drive.robot->HasWings();
      const FlightFigures flight = MeasureInFlight(drive);
      CHECK(flight.topSpeed ==
            doctest::Approx(drive.robot->playerCustomization->TopSpeed(false)).epsilon(0.05));
      CHECK(flight.climbSpeed > 5);
      CHECK(flight.secondsForQuarterTurn < (hasWings ? 2.5f : 0.7f));
      // The absolute value counts, so a robot that rises by itself with the hands off fails as
      // well as one that sinks.
      CHECK(std::fabs(flight.heightLostHandsOff) < 1.5f);
      CHECK(flight.lands);

      if (framesPerSecond == 60) {
        usual = flight;
        continue;
      }
      for (const auto figure :
           {&FlightFigures::topSpeed, &FlightFigures::climbSpeed, &FlightFigures::secondsForQuarterTurn})
        CHECK(IsAlike(flight.*figure, usual.*figure));
    }
  }
}

TEST_CASE("with a turbo, wings and rotors reach in level flight what the garage promises") {
  for (const RobotParts& parts : {Robots::Helicopter, Robots::Wings}) {
    TestDrive drive;
    drive.StartOnFloor(parts);
    // Run-up, take-off, a climb with the view 20 degrees up, then four seconds level: the climb
    // must not colour the speed that the turbo starts from.
    drive.Hold({0, 1}, 2);
    Pilot::Current().Jump();
    drive.Look(-20, 0);
    drive.Hold({0, 1}, 4);
    drive.Look(0, 0);
    drive.Hold({0, 1}, 4);
    Pilot::Current().UseTurbo();
    // The speed is read right after this hold, while the turbo is still expected to push; a longer
    // hold could measure the slowing down instead.
    drive.Hold({0, 1}, 1.7f);
    CHECK(drive.Speed() == doctest::Approx(drive.robot->playerCustomization->TopSpeed(true)).epsilon(0.05));
  }
}

// One that helps the engine must not make it faster by that.
TEST_CASE("a perk changes how fast a helicopter flies by just what it does to the top speed") {
  const auto flySpeed = [](Perk1Type type) {
    TestDrive drive;
    // The perk is saved for the Buggy body and before the robot is built, so the drive below has
    // to use that same body or the perk would not apply.
    const auto& perk =
        *PlayerCustomizables::GetCustomization(BodyClassCustomizationType::Perk1, static_cast<int>(type));
    SavedLoadout::SaveAsSelected(perk, PlayerCustomizables::Get(BodyType::Buggy));
    drive.StartOnFloor({.bodyType = BodyType::Buggy, .movementType = MovementType::HelicopterHuman});
    // Without this check a perk that was never fitted would merely look like one with the wrong
    // effect.
    CHECK(drive.robot->BodyClassCustomizationEquipped(type));
    return MeasureInFlight(drive).topSpeed;
  };
  const float usual = flySpeed(Perk1Type::None);
  // With a usual speed of 30, LubedAxles must give about 28.8 and Zipper about 32.1. One per cent
  // of tolerance is narrow enough to tell both from no effect.
  CHECK(flySpeed(Perk1Type::LubedAxles) == doctest::Approx(0.96f * usual).epsilon(0.01));
  CHECK(flySpeed(Perk1Type::Zipper) == doctest::Approx(1.07f * usual).epsilon(0.01));
}

TEST_CASE("a burst takes a helicopter beyond its top speed, and a propeller lifts it while it hovers") {
  constexpr Vector2 Ahead{0, 1};
  TestDrive drive;
  drive.StartOnFloor({.movementType = MovementType::HelicopterHuman,
                      .addons = {AddonType::LightSpeed, AddonType::Propeller}});
  drive.Hold(Ahead, 2);
  Pilot::Current().Jump();
  drive.Hold(Ahead, 5);
  // Taken after five seconds of steady flight, so the gain measured next belongs to the burst and
  // not to ordinary acceleration.
  const float speed = drive.Speed();
  Pilot::Current().UseAddon(0);
  drive.Hold(Ahead, .5f);
  CHECK(drive.Speed() > speed + 5);
  drive.Hold(Ahead, 1.5f);
  // Two seconds after its use the burst must have worn off, to within 2 of the speed before it.
  CHECK(drive.Speed() < speed + 2);

  // Three seconds without input let the helicopter settle into a hover, so the height gained
  // afterwards is the propeller's work.
  drive.Hold({}, 3);
  const float height = drive.Place().y;
  Pilot::Current().UseAddon(1);
  drive.Hold({}, 4);
  CHECK(drive.Place().y > height + 5);
}
