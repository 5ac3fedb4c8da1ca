// The own robot on a proving ground, driven through the Pilot.
#pragma once
#include "support/test_game.h"
#include "support/test_robots.h"

class Random;

class TestDrive : public TestGame {
 public:
  explicit TestDrive(float framesPerSecond = 60);
  void Start(const RobotParts& parts, const Pose& pose = {});  // and lets it settle on what is there
  void StartOnFloor(const RobotParts& parts);
  // It stands at rest there, and all that was measured is forgotten.
  void Reset(const Pose& pose = {});

  void Hold(Vector2 stick, float seconds);
  // Seconds that it took, or all of mostSeconds.
  float HoldUntil(Vector2 stick, const std::function<bool()>& condition, float mostSeconds);
  void Look(float pitch, float yaw);
  void ActAtRandom(Random& random);  // for up to a second and a half

  Vector3 Place() const;
  Vector3 Velocity() const;
  float Speed() const;  // over the ground
  float Heading() const;
  float Tilt() const;

  Player* robot = nullptr;
  float greatestTilt = 0, greatestHeight = 0, turned = 0;
  float longestOverturned = 0;  // seconds at a stretch

 private:
  float lastHeading = 0, overturned = 0;
  void Measure();
};

// Its foot lies across the z axis; it rises along it.
void PlaceRamp(float footZ, float degrees, float length);
inline constexpr MovementType Walkers[]{MovementType::Legs, MovementType::Walker, MovementType::SpiderLegs};
// A body that the part is sold for: the quickest of them.
RobotParts RobotOn(MovementType movement);

// On the floor. Speeds are in metres a second.
struct RoadFigures {
  float topSpeed, secondsToTop, secondsToStop, secondsForCircle, slideInCircle, tiltInCircle;
  float turboSpeed, jumpHeight, tiltAfterJump;
};
RoadFigures MeasureOnGround(TestDrive& drive);

struct ObstacleFigures {
  float rampSpeed, stepSpeed;  // the least on 30 degrees, and just behind a step
  bool stopsAtWall, leavesWall;
};
ObstacleFigures MeasureAtObstacles(TestDrive& drive);

struct FlightFigures {
  float topSpeed, climbSpeed, secondsForQuarterTurn;
  float heightLostHandsOff;  // in three seconds
  bool lands;
};
FlightFigures MeasureInFlight(TestDrive& drive);
