// The arithmetic of the stages, with the shipped tuning.
#include <doctest/doctest.h>

#include "base/easing.h"
#include "catalogue/movement.h"
#include "catalogue/player_customizables.h"
#include "locomotion/grip.h"
#include "locomotion/speed_model.h"
#include "locomotion/stick_steering.h"
#include "locomotion/target_attitude.h"
#include "locomotion/turn_rate.h"
#include "support/test_game.h"

// The tolerance is relative, but doctest adds 1 to the magnitude, so an expected zero still allows
// 0.01.
static doctest::Approx Nearly(float value) {
  return doctest::Approx(value).epsilon(0.01);
}

static const Movement& Wheels() {
  return PlayerCustomizables::Get(MovementType::StandardWheels);
}

TEST_CASE("the turn rate is speed over radius, and needs wheels on the ground") {
  const TestGame game;
  struct Row {
    float speed, steer, wheelBase, leastRadius, rate;
  };
  // The radius is the wheel base over the tangent of the steering angle: 2 / tan 45° = 2, and 10 /
  // 2 = 5 radians, or 286.5 degrees, a second. A least radius of 4 halves that. Reversing flips
  // the sign, and a wheel base of zero gives no turn.
  for (const Row row : {Row{10, 45, 2, 0, 286.5f}, Row{-10, 45, 2, 0, -286.5f}, Row{10, -45, 2, 4, -143.2f},
                        Row{10, 0, 2, 0, 0}, Row{10, 20, 0, 0, 0}})
    CHECK(YawRate(row.speed, row.steer, row.wheelBase, row.leastRadius) == Nearly(row.rate));
  CHECK(TurnShare(Wheels(), {4, true, 1}) == 1);
  CHECK(TurnShare(Wheels(), {0, false, 0}) == 0);
  CHECK(TurnShare(Wheels(), {2, false, 1}) <
        TurnShare(PlayerCustomizables::Get(MovementType::TracksAlien), {2, false, 1}) / 2);
}

TEST_CASE("the next speed") {
  const TestGame game;
  Movement part;
  // Round numbers, so that the rows can be worked out by hand: over the 0.1 s step, coasting takes
  // 1 off the speed, and an acceleration of 10 against the motion takes 10 * 2 * 0.1 = 2.
  part.slowDownToZeroSpeed = 10;
  part.switchDirectionSpeedMult = 2;
  part.slowDownToMaxSpeedMultiplier = 3;
  struct Row {
    std::string what;
    SpeedSituation situation;
    float next;
  };
  // Limits are met exactly: 19.5 + 1 ends at 20, and coasting from 0.2 ends at 0 instead of
  // swinging to the other side. Above the top speed the excess fades by 1 a step, or by 0.3 on
  // slow ground, and is not cut off at once.
  const Row rows[] = {
      {"gathers", {.speed = 5, .top = 20, .acceleration = 10}, 6},
      {"stops at the top", {.speed = 19.5f, .top = 20, .acceleration = 10}, 20},
      {"fades after a turbo", {.speed = 30, .top = 20, .acceleration = 10}, 29},
      {"fades slowly on slow ground", {.speed = 30, .top = 20, .isOnSlowGround = true}, 29.7f},
      {"reverses harder", {.speed = 5, .top = 20, .acceleration = -10}, 3},
      {"reverses from above the top without a jolt", {.speed = 30, .top = 20, .acceleration = -10}, 28},
      {"coasts", {.speed = -5, .top = 20, .isCoasting = true}, -4},
      {"coasts to rest and no further", {.speed = 0.2f, .top = 20, .isCoasting = true}, 0},
      {"brakes against the throttle", {.speed = 10, .top = 20, .acceleration = 10, .isBraking = true}, 7.9f},
      {"has no drive in the air", {.speed = 5, .top = 20, .acceleration = 10, .hasContact = false}, 5}};
  for (const Row& row : rows) {
    INFO(row.what);
    // The expected values are plain sums, so doctest's default tolerance, far tighter than Nearly,
    // is enough.
    CHECK(NextSpeed(row.situation, part, 0.1f) == doctest::Approx(row.next));
  }
  // The faster the tracks, the more a steer of 30 costs: 12 of 30, 7 of 20 and nothing of 10.
  CHECK(TopSpeedOnSteeredTracks(30, -30) == Nearly(18));
  CHECK(TopSpeedOnSteeredTracks(20, 30) == Nearly(13));
  CHECK(TopSpeedOnSteeredTracks(10, 30) == Nearly(10));
}

TEST_CASE("grip") {
  const TestGame game;
  struct Row {
    std::string what;
    GripSituation situation;
    float cancelled;
  };
  // The result is the part of the slide to take away, with the slide's own sign. In a step of 0.02
  // s the wheels manage 1.2 at most in the plain case; a fast slide halves that, braking doubles
  // it and a collision leaves a tenth.
  const Row rows[] = {{"takes a small slide whole", {.slide = -0.5f}, -0.5f},
                      {"is bounded", {.slide = 4}, 1.2f},
                      {"weakens in a fast slide", {.slide = 20}, 0.6f},
                      {"doubles for a braked crawl", {.slide = 4, .isBraking = true}, 2.4f},
                      {"is gone in a full drift", {.slide = 4, .drift = 1}, 0},
                      {"is mostly gone in half a drift", {.slide = 4, .drift = 0.5f}, 0.131f},
                      {"is gone on a cliff", {.slide = 4, .slopeDegrees = 75}, 0},
                      {"yields to a ram", {.slide = 4, .hasJustCollided = true}, 0.12f}};
  for (const Row& row : rows) {
    INFO(row.what);
    CHECK(CancelledSlide(row.situation, Wheels(), 0.02f) == Nearly(row.cancelled));
  }
}

TEST_CASE("target attitudes") {
  const TestGame game;
  // Compares whole rotations by the angle between them, since different Euler angles can describe
  // the same attitude.
  const auto isAt = [](Rotation rotation, Vector3 angles) { return Angle(rotation, Euler(angles)) < 0.5f; };
  const Rotation tumbling = Euler({20, 0, 40}), slope = Euler({-30, 0, 0});
  // With both last arguments at 0 the tumbling robot is turned to the slope; with both at 1 it
  // keeps its own pitch of 20 and loses just the roll.
  CHECK(isAt(FallingAttitude(tumbling, slope * Up, slope * Forward, 0, 0), {-30, 0, 0}));
  CHECK(isAt(FallingAttitude(tumbling, slope * Up, slope * Forward, 1, 1), {20, 0, 0}));
  // A turn of 50 banks by 15 degrees the other way. At that rate -500 would bank by 150, but the
  // bank ends at 30, and a pitch of 85 is cut to the 75 passed in.
  CHECK(isAt(WingAttitude({}, {}, 50, 75), {0, 0, -15}));
  CHECK(isAt(WingAttitude({}, {}, -500, 75), {0, 0, 30}));
  CHECK(isAt(WingAttitude({}, Euler({85, 0, 0}), 0, 75), {75, 0, 0}));
  CHECK(isAt(RotorAttitude(Euler({-20, 70, 0}), 100), {-9, 70, -10}));
  CHECK(isAt(RotorAttitude(Euler({80, 0, 0}), 0), {30, 0, 0}));
}

TEST_CASE("a touch stick as a car's pad") {
  // The results are compared exactly: a faint touch must give a true zero, and a push to the side
  // must also give full throttle.
  CHECK(LikeCarPad({0.1f, 0}) == Vector2{0, 0});
  CHECK(LikeCarPad({1, 0}) == Vector2{1, 1});
  CHECK(LikeCarPad({0, -1}) == Vector2{0, -1});
}

TEST_CASE("steering towards the stick") {
  using enum MovementSetting;
  const TestGame game;
  struct Row {
    std::string what;
    StickSituation situation;
    int steers, drives;  // signs
  };
  const Rotation toTheRight = Euler({0, 90, 0}), behind = Euler({0, 170, 0});
  // While rolling back the steering is mirrored, as the nose then swings the other way. A stick 30
  // degrees off straight back reverses, one 50 degrees off drives forward. For the wings, 170 + 45
  // degrees would be shorter to the left, yet they must turn right with the camera.
  const Row rows[] = {
      {"released", {.stick = {0.02f, 0}}, 0, 0},
      {"follows the camera", {.stick = {0, 1}, .camera = toTheRight}, 1, 1},
      {"mirrored while rolling back", {.stick = {0, 1}, .camera = toTheRight, .forwardSpeed = -5}, -1, 1},
      {"not on its roof", {.stick = {1, 1}, .robot = Euler({0, 0, 180})}, 0, 1},
      {"keys reverse at once", {.stick = {1, -0.2f}, .forwardSpeed = -5}, 1, -1},
      {"a thumb may stray", {.stick = {1, -0.2f}, .isTouch = true}, 1, 1},
      {"never reverses", {.stick = {-0.3f, -1}, .setting = MoveToJoystickNoReverse}, -1, 1},
      {"inside the reverse cone",
       {.stick = {0.5f, -0.87f}, .setting = RelativeToBot, .forwardSpeed = -5},
       1,
       -1},
      {"outside the reverse cone", {.stick = {0.77f, -0.64f}, .setting = RelativeToBot}, 1, 1},
      {"a rotor turns with the camera alone",
       {.stick = {-1, 0}, .travel = Travel::OnRotor, .camera = toTheRight},
       1,
       0},
      {"wings go round the camera's way",
       {.stick = {1, 1}, .travel = Travel::OnWings, .camera = behind, .headingFromCamera = -170},
       1,
       1}};
  // Just the direction counts, but an expected 0 requires an input of exactly zero.
  const auto sign = [](float value) { return (value > 0) - (value < 0); };
  for (const Row& row : rows) {
    INFO(row.what);
    const Vector2 input = SteerTowardsStick(row.situation).input;
    CHECK(sign(input.x) == row.steers);
    CHECK(sign(input.y) == row.drives);
  }
}
