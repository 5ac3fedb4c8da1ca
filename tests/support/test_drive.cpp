/*
 * Drives a robot by stick and camera as a player would, and turns its motion into figures for
 * road, obstacles and flight. Measure runs before every frame and keeps the running maxima and the
 * total turn, which Reset starts anew once the robot has settled. The Measure functions for the
 * three grounds are fixed sequences: each step starts from the speed, place and view that the one
 * before left, so their order matters.
 */
#include "support/test_drive.h"

#include "base/clock.h"
#include "base/easing.h"
#include "base/random.h"
#include "camera/car_smooth_follow.h"
#include "catalogue/body.h"
#include "catalogue/movement.h"
#include "catalogue/player_customizables.h"
#include "input/pilot.h"
#include "locomotion/headings.h"
#include "robot/simple_car_controller.h"
#include "support/physics_yard.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"

constexpr Vector2 Ahead{0, 1}, Back{0, -1}, Released{};

TestDrive::TestDrive(float framesPerSecond) {
  frameTime = 1 / framesPerSecond;
  Clock::SetStepTime(GameSettings::General().fixedUpdateTime);
  beforeFrame = [this] { Measure(); };
}

void TestDrive::Start(const RobotParts& parts, const Pose& pose) {
  robot = &PlaceOwnRobot(parts, pose);
  Reset(pose);
}

void TestDrive::StartOnFloor(const RobotParts& parts) {
  PlaceBlock({Up * -5, {}}, {4000, 10, 4000});
  Start(parts);
}

void TestDrive::Reset(const Pose& pose) {
  // Legs go where the camera looks, so it has to face the new heading before the robot settles.
  Look(0, HeadingOf(pose.rotation));
  for (int attempt = 0; attempt < 2; attempt++) {  // legs walk on for a moment, wherever they are put
    robot->rigidbody->Place(pose);
    robot->rigidbody->SetVelocity({});
    robot->rigidbody->SetSpin({});
    Hold(Released, 0.7f);
  }
  // Cleared last, so that the shaking while it settles doesn't count.
  greatestTilt = greatestHeight = turned = 0;
}

void TestDrive::Hold(Vector2 stick, float seconds) {
  Pilot::Current().stick = stick;
  Run(seconds);
}

// Asks the condition once before each single frame. It gives 0 if the condition holds at the
// start, and about mostSeconds if it never does.
float TestDrive::HoldUntil(Vector2 stick, const std::function<bool()>& condition, float mostSeconds) {
  float seconds = 0;
  for (; seconds < mostSeconds && !condition(); seconds += frameTime) Hold(stick, frameTime);
  return seconds;
}

void TestDrive::Look(float pitch, float yaw) {
  CarSmoothFollow& camera = CarSmoothFollow::Provide();
  // Sets the smoothed angle too, so that the view turns at once and doesn't glide there. A
  // negative pitch looks up.
  camera.angleOffset = camera.lerpedAngleOffset = Euler({pitch, yaw, 0});
}

void TestDrive::ActAtRandom(Random& random) {
  // The same random numbers give the same drive only as long as these draws keep their order.
  Pilot& pilot = Pilot::Current();
  Look(random.Real(-15, 25), Heading() + random.Real(-90, 90));
  pilot.SetHandBrake(random.Real() < 0.1f);
  if (random.Real() < 0.15f) pilot.UseTurbo();
  if (random.Real() < 0.2f) pilot.Jump();
  const float steering = random.Whole(-1, 2), throttle = random.Real() < 0.7f ? 1 : random.Whole(-1, 1);
  Hold({steering, throttle}, random.Real(0.2f, 1.5f));
}

Vector3 TestDrive::Place() const {
  return robot->rigidbody->Exact().position;
}

Vector3 TestDrive::Velocity() const {
  return robot->rigidbody->Velocity();
}

float TestDrive::Speed() const {
  return Length(OnPlane(Velocity(), Up));
}

float TestDrive::Heading() const {
  return HeadingOf(robot->rigidbody->Exact().rotation);
}

float TestDrive::Tilt() const {
  return Angle(robot->rigidbody->Exact().rotation * Up, Up);
}

void TestDrive::Measure() {
  // Frames may run before Start has placed a robot.
  if (!robot) return;
  greatestTilt = std::max(greatestTilt, Tilt());
  greatestHeight = std::max(greatestHeight, Place().y);
  // Normalised, so that a step across the seam of the circle, such as from 359 to 1 degree, adds 2
  // and not -358.
  turned += NormalizeAngle(Heading() - std::exchange(lastHeading, Heading()));
  // Starts again from 0 as soon as the tilt is 75 degrees or less, so only an unbroken stretch
  // adds up.
  overturned = Tilt() > 75 ? overturned + frameTime : 0;
  longestOverturned = std::max(longestOverturned, overturned);
}

void PlaceRamp(float footZ, float degrees, float length) {
  const Pose foot{Forward * footZ, About(Right, -degrees)};
  // The block is 2 thick and its centre lies 1 below and half a length ahead, so the near edge of
  // its top is the foot, about which it turns. At 30 degrees a length of 60 rises 30 over about 52
  // of ground.
  PlaceBlock(foot * Pose{{0, -1, length / 2}, {}}, {20, 2, length});
}

RobotParts RobotOn(MovementType movement) {
  const std::vector<ClassType>& classes = PlayerCustomizables::Get(movement).supportedClasses;
  // The order is the preference: the first body whose class the part supports wins. Mammoth below
  // is the fallback, taken without a check.
  for (const BodyType body : {BodyType::Buggy, BodyType::Standard})
    if (std::ranges::count(classes, PlayerCustomizables::Get(body).classType))
      return {.bodyType = body, .movementType = movement};
  return {.bodyType = BodyType::Mammoth, .movementType = movement};
}

// Legs go where the camera looks, so their circle is the camera's.
static void MeasureCircle(TestDrive& drive, RoadFigures& figures) {
  // From here on the greatest tilt is that of the circle alone.
  drive.greatestTilt = 0;
  constexpr float CameraTurnRate = 140;
  float course = 0, turned = 0, look = 0;
  // Sums up the change in the direction of travel, not in the heading, so a robot that spins on
  // the spot isn't done. It also turns the camera for legs, and so must be asked exactly once a
  // frame, as HoldUntil does.
  const auto isRound = [&] {
    const float now = SignedAngle(Forward, OnPlane(drive.Velocity(), Up), Up);
    turned += NormalizeAngle(now - std::exchange(course, now));
    if (drive.robot->HasLegs())
      drive.Look(0, look += CameraTurnRate * drive.frameTime);
    else
      figures.slideInCircle = std::fabs(drive.robot->carController->localVelocity.x);
    return turned >= 360;
  };
  // A result of about 10 means that the circle was not completed.
  figures.secondsForCircle = drive.HoldUntil({drive.robot->HasLegs() ? 0.f : 1.f, 1}, isRound, 10);
  figures.tiltInCircle = drive.greatestTilt;
}

RoadFigures MeasureOnGround(TestDrive& drive) {
  RoadFigures figures{};
  // The top speed has to be known first, as the time to reach it is measured against 90 percent of
  // it. Stopping in between gives that run a standing start.
  drive.Hold(Ahead, 6);
  figures.topSpeed = drive.Speed();
  figures.secondsToStop = drive.HoldUntil(
      Released, [&] { return drive.Speed() < 0.3f; }, 10);
  figures.secondsToTop = drive.HoldUntil(
      Ahead, [&] { return drive.Speed() > 0.9f * figures.topSpeed; }, 10);
  drive.Hold(Ahead, 1);
  MeasureCircle(drive, figures);
  drive.Hold(Ahead, 2);
  Pilot::Current().UseTurbo();
  drive.Hold(Ahead, 1.5f);
  figures.turboSpeed = drive.Speed();
  // For these a jump is the start of a flight, so their jump figures stay 0.
  if (drive.robot->HasWings() || drive.robot->HasRotor()) return figures;
  drive.Hold(Ahead, 1);
  Pilot::Current().Jump();
  drive.Hold(Ahead, 3);
  figures.jumpHeight = drive.greatestHeight;
  figures.tiltAfterJump = drive.Tilt();
  return figures;
}

ObstacleFigures MeasureAtObstacles(TestDrive& drive) {
  // The step begins at z = 1030, the ramp at 1070, and the wall's near face is at -1040, on the
  // other side of the origin.
  constexpr float Start = 1000, Step = Start + 30, Ramp = Start + 70, Wall = -Start - 40;
  // Centred on the ground and 0.6 high, so 0.3 stands out as the step.
  PlaceBlock({{0, 0, Step + 5}, {}}, {20, 0.6f, 10});
  PlaceRamp(Ramp, 30, 60);
  PlaceBlock({{0, 5, Wall - 1}, {}}, {200, 10, 2});
  ObstacleFigures figures{};

  drive.Reset({Forward * Start, {}});
  drive.HoldUntil(
      Ahead, [&] { return drive.Place().z > Step + 4; }, 8);
  figures.stepSpeed = drive.Speed();
  drive.HoldUntil(
      Ahead, [&] { return drive.Place().z > Ramp + 30; }, 15);
  // At z = 1100 the ramp is about 17 high, so a height above 15 shows that the robot really
  // climbed it. One that got stuck or drove past it gets 0.
  figures.rampSpeed = drive.Place().y > 15 ? Length(drive.Velocity()) : 0;

  drive.Reset({Forward * -Start, About(Up, 180)});
  drive.HoldUntil(
      Ahead, [&] { return drive.Place().z < Wall + 5; }, 8);
  drive.Hold(Ahead, 1.5f);
  const Vector3 stopped = drive.Place();
  drive.Hold(Ahead, 0.5f);
  // It must not have gone through the wall, climbed it or tipped over, and must hardly move in
  // half a second of pushing on.
  figures.stopsAtWall =
      stopped.z > Wall && stopped.y < 1 && Distance(stopped, drive.Place()) < 0.3f && drive.Tilt() < 20;
  drive.Hold(Back, 2);
  // From the wall at -1040 it must back out beyond -1032 in two seconds.
  figures.leavesWall = drive.Place().z > Wall + 8;
  return figures;
}

FlightFigures MeasureInFlight(TestDrive& drive) {
  FlightFigures figures{};
  drive.Hold(Ahead, 2);
  // The jump takes it off the ground; the view 20 degrees up then makes it climb.
  Pilot::Current().Jump();
  drive.Look(-20, 0);
  drive.Hold(Ahead, 4);
  figures.climbSpeed = drive.Velocity().y;
  drive.Look(0, 0);
  drive.Hold(Ahead, 4);
  figures.topSpeed = drive.Speed();
  drive.Look(0, 90);
  figures.secondsForQuarterTurn = drive.HoldUntil(
      Ahead, [&] { return drive.Heading() > 85; }, 8);
  // A second for the turn to die away, so that only the loss in the three seconds after it is
  // measured.
  drive.Hold(Released, 1);
  const float height = drive.Place().y;
  drive.Hold(Released, 3);
  figures.heightLostHandsOff = height - drive.Place().y;
  drive.Look(15, 90);
  // With a rotor the stick is pulled back to come down; wings fly on ahead with the view lowered.
  drive.HoldUntil(
      drive.robot->HasRotor() ? Back : Ahead, [&] { return !drive.robot->flying; }, 30);
  drive.Hold(Released, 2);
  figures.lands = !drive.robot->flying && drive.Tilt() < 5;
  return figures;
}
