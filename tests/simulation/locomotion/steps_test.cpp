// What a wheel rolls over, and what it doesn't take for ground.
#include <doctest/doctest.h>

#include "input/pilot.h"
#include "picture/ground.h"
#include "support/physics_yard.h"
#include "support/test_drive.h"

// Step i has its front at footZ + tread * i and its top at height * (i + 1). The blocks are 20 m
// long, so each reaches far under the next and the stairs have no gaps to fall into.
static void PlaceStairs(float footZ, int steps, float height, float tread) {
  for (int i = 0; i < steps; i++)
    PlaceBlock({{0, height * (i + .5f), footZ + tread * i + 10}}, {12, height, 20});
}

TEST_CASE("stairs and kerbs are rolled over, from a run and from a standstill") {
  constexpr float Foot = 25, Height = .25f;
  constexpr int Steps = 8;
  for (const MovementType type :
       {MovementType::StandardWheels, MovementType::HugeWheels, MovementType::TripleWheel}) {
    for (const float run : {0.f, 22.f}) {
      INFO(std::string(NameOf(type)), " from ", run, " m");
      TestDrive drive;
      drive.StartOnFloor(RobotOn(type));
      PlaceStairs(Foot, Steps, Height, .6f);
      // A run of 0 still leaves 3 m between the robot's middle and the first step, so its wheels
      // don't start inside the stairs.
      drive.Reset({{0, 0, Foot - run - 3}});
      // The goal lies at z = 33, past the last riser at 25 + 7 * 0.6 = 29.2. A robot that gets
      // stuck uses up the ten seconds and fails the check on the time.
      const float seconds = drive.HoldUntil(
          {0, 1}, [&] { return drive.Place().z > Foot + 8; }, 10);
      CHECK(seconds < 6);
      // The top is 8 * 0.25 = 2 m high; half a metre is allowed for how the body sits.
      CHECK(drive.Place().y > Steps * Height - .5f);
    }
  }
}

// The test track's own obstacles.
struct TrackDrive : TestDrive {
  // The scene has to be put in place before it is loaded, and the robot started after that. It
  // holds nothing but the ground and its collider, so whatever stops the robot belongs to the
  // track itself.
  TrackDrive(BodyType body, MovementType movement, const Pose& pose) {
    Put("scenes/Track", R"({"objects": [{"name": "Ground", "components": [
      {"Ground": {"map": "TestTrack"}}, {"SolidLandscape": {}}]}]})");
    Load("Track");
    Start({.bodyType = body, .movementType = movement}, pose);
  }
};

TEST_CASE("no rib holds a robot that starts with its wheels against it") {
  TrackDrive drive(BodyType::Mammoth, MovementType::HugeWheels, {{36, .3f, 2}});
  // The starts lie half a metre apart over 2.5 m, in both directions, so that a wheel comes to
  // stand close against a rib in some of them.
  for (const float heading : {0, 180})
    for (float ahead = 0; ahead < 3; ahead += .5f) {
      CAPTURE(heading);
      CAPTURE(ahead);
      drive.Reset({{36, .3f, 2 + ahead}, About(Up, heading)});
      // Lets the robot settle first, so that sinking or rolling into place isn't counted as
      // driving away.
      drive.Run(1);
      const Vector3 start = drive.Place();
      drive.HoldUntil(
          {0, 1}, [&] { return Distance(drive.Place(), start) > 5; }, 6);
      CHECK(Distance(drive.Place(), start) > 5);
    }
}

TEST_CASE("a wall that a wheel leans on is no ground that it has sunk into") {
  TrackDrive drive(BodyType::MiniBot, MovementType::NoFrictionWheels, {{18, .3f, -20}});
  for (const float heading : {0, 3, -3, 6}) {
    CAPTURE(heading);
    drive.Reset({{18, .3f, -20}, About(Up, heading)});
    float height = drive.Place().y, leap = 0;
    drive.HoldUntil(
        {0, 1},
        [&] {
          // The rise since the last call, with height moved on at the same time. The condition
          // answers false each time, so the drive lasts its full 14 seconds and the greatest rise
          // is kept.
          leap = std::max(leap, drive.Place().y - std::exchange(height, drive.Place().y));
          return false;
        },
        14);
    // Shows that the robot got along the wall; one stuck at the start would have no leap either.
    CHECK(drive.Place().z > 100);
    CHECK(leap < 1);
  }
}

TEST_CASE("a robot that drives into a wall stays on its wheels") {
  for (const MovementType part :
       {MovementType::StandardWheels, MovementType::HugeWheels, MovementType::TripleWheel}) {
    CAPTURE(part);
    TrackDrive drive(BodyType::Buggy, part, {{0, .3f, 40}});
    drive.Hold({0, 1}, 6);
    // The robot must really have reached the wall, or its low speed and level stance would say
    // nothing.
    CHECK(drive.Place().z > 107);
    CHECK(drive.Place().z < 109.7f);  // with the front wheels before the wall, not in it
    CHECK(drive.Speed() < 1);
    CHECK(drive.Tilt() < 10);
  }
}

TEST_CASE("a hangar's door post doesn't get into a robot that runs onto it, and throw it up") {
  TestDrive drive;
  drive.Put("scenes/Mars", R"({"objects": [{"name": "Ground", "components": [
    {"Ground": {"map": "MarsBase"}}, {"SolidLandscape": {}}]}]})");
  drive.Load("Mars");
  const Pose start{{0, 0.3f, 112}, About(Up, 180)};
  drive.Start({.bodyType = BodyType::MiniBot, .movementType = MovementType::StandardWheels}, start);
  // Runs at the post at several offsets, 0.2 or 0.3 m apart, since a small shift decides which
  // part of the robot meets it.
  for (const float x : {28.7f, 28.9f, 29.2f, 29.4f, 29.6f}) {
    // The start faces backwards, so the offset of -x in its own frame moves it by +x in the world.
    drive.Reset(start * Pose{{-x, 0, 0}});
    drive.Hold({0, 1}, 6);
    CHECK(drive.greatestHeight < 1);
  }
}

TEST_CASE("a robot that has come to rest among the leaves of a large plant gets off it by driving") {
  TestDrive drive;
  drive.Load("Rift");
  const Pose perch{{51.237f, 5.784f, 10.625f}, {-.235f, -.4835f, .0582f, .8412f}};
  drive.Start(RobotOn(MovementType::AlienFactoryWheel), perch);
  drive.Reset(perch);  // by now the robot is guarded against posts
  // Rocks forward and back, as a player would to get free; which way leads off the plant is not
  // prescribed.
  for (const float throttle : {1, -1, 1, -1}) drive.Hold({0, throttle}, 2);
  CHECK(Distance(drive.Place(), perch.position) > 3);
}

TEST_CASE("whoever falls onto a large plant is not caught between its leaves") {
  TestDrive drive;
  drive.Load("Rift");
  const Vector3 plant{-8, 8, -76};
  drive.Start(Robots::Scout, {plant});
  for (const float heading : {0, 45, 90, 135})
    for (const float aside : {-1.f, 1.f}) {
      CAPTURE(heading);
      CAPTURE(aside);
      drive.Reset({plant + Right * aside, About(Up, heading)});
      // The height is left out, so sinking between the leaves doesn't pass for getting off.
      const auto isOff = [&] { return Length(OnPlane(drive.Place() - plant, Up)) > 4; };
      // Each push ends as soon as the robot is clear, so that the next one in the other direction
      // doesn't carry it back onto the plant.
      for (const float throttle : {1, -1, 1, -1}) drive.HoldUntil({0, throttle}, isOff, 2);
      CHECK(isOff());
    }
}

TEST_CASE("a tank that pushes at a container on a slope doesn't climb up on it") {
  TestDrive drive;
  drive.Load("Blackstair");
  // The height is read from the loaded ground, so the scene must be loaded first and there must be
  // ground at this spot.
  const Vector3 before{26.6f, Ground::At({26.6f, 0, 23.6f})->height, 23.6f};
  drive.Start(Robots::Tank, {before, About(Up, 290)});
  // Cleared after the start, so that just the pushing counts towards the tilt.
  drive.greatestTilt = 0;
  drive.Hold({0, 1}, 7);
  CHECK(Distance(drive.Place(), before) < 9);
  CHECK(drive.greatestTilt < 20);
}

TEST_CASE("a robot that has run up the foot of a cliff comes down again once the throttle is let go") {
  for (const RobotParts& parts : {Robots::Scout, Robots::Assault, Robots::Tank, Robots::Alien}) {
    CAPTURE(NameOf(parts.bodyType));
    TestDrive drive;
    drive.Load("MarsBase");
    const Vector3 start{-160, Ground::At({-160, 0, -60})->height, -60};
    drive.Start(parts, {start, {}});
    for (const float heading : {0, 60, 240, 300, 330}) {
      CAPTURE(heading);
      drive.Reset({start, About(Up, heading)});
      drive.Hold({0, 1}, 7);
      // Eight seconds without throttle to roll down; a robot still hanging on the cliff would show
      // in its tilt.
      drive.Hold({}, 8);
      CHECK(drive.Tilt() < 40);
    }
  }
}

TEST_CASE("a robot that lands from a high jump squats and drives on, without a bounce or a wheelie") {
  for (const MovementType part : {MovementType::StandardWheels, MovementType::TripleWheel}) {
    CAPTURE(part);
    TrackDrive drive(BodyType::Buggy, part, {{-18, .3f, -80}});
    // Past z = 20 and near the ground again, the robot has the jump behind it.
    drive.HoldUntil(
        {0, 1}, [&] { return drive.Place().z > 20 && drive.Place().y < .2f; }, 10);
    // The jump's own height and tilt are wiped out, so the checks see just the landing and what
    // follows.
    drive.greatestTilt = drive.greatestHeight = 0;
    drive.Hold({0, 1}, 2);
    CHECK(drive.greatestTilt < 15);
    CHECK(drive.greatestHeight < .4f);
  }
}

TEST_CASE("robots that can't get up a cliff don't hang at its foot while the throttle is held") {
  for (const RobotParts& parts : {Robots::Scout, Robots::Assault, Robots::Tank, Robots::Alien}) {
    CAPTURE(NameOf(parts.bodyType));
    TestDrive drive;
    drive.Load("Rift");
    const Vector3 start{0, Ground::At({})->height, 0};
    drive.Start(parts, {start, {}});
    for (const float heading : {0, 60, 180, 240}) {
      CAPTURE(heading);
      drive.Reset({start, About(Up, heading)});
      // Three seconds to get to the cliff before hanging is timed.
      drive.Hold({0, 1}, 3);
      float hangs = 0, longest = 0;
      for (int i = 0; i < 50; i++) {
        drive.Hold({0, 1}, 0.2f);
        // Adds up the time of steep samples in a row and starts again at zero with the first
        // flatter one. Four seconds are twenty such samples, so short tries at the cliff are
        // allowed.
        hangs = drive.Tilt() > 45 ? hangs + 0.2f : 0;
        longest = std::max(longest, hangs);
      }
      CHECK(longest < 4);
    }
  }
}

TEST_CASE("no walker is held where two floors meet") {
  constexpr float Size = 3.1f, Seconds = 5;
  for (const MovementType type : Walkers) {
    CAPTURE(NameOf(type));
    TestDrive drive;
    for (int i = 0; i < 40; i++) {
      SceneObject& floor = Scenes::Active().Add("Floor");
      // Floors of 3.1 m lie end to end with their tops at height 0, so the walker crosses a seam
      // every 3.1 m.
      floor.MoveTo({{0, -Size / 2, Size * i}, {}});
      floor.localScale = Vector3{1, 1, 1} * Size;
      floor.Add<ShapeCollider>().shape = CubeMesh();
    }
    // One metre to the side is still on the floor, which reaches 1.55 m from the middle.
    drive.Start(RobotOn(type), {Right});
    drive.Hold({0, 1}, 2);
    const float start = drive.Place().z;
    drive.Hold({0, 1}, Seconds);
    // Compares the way made with what the final speed would give without a stop: at 4 m/s for 5 s
    // it must be more than 19 m.
    CHECK(drive.Place().z - start > .95f * Seconds * drive.Speed());
  }
}

TEST_CASE("a walker sets off from wherever it stands") {
  constexpr float Size = 30;
  for (const MovementType type : {MovementType::Legs, MovementType::Walker})
    for (const float aside : {0.f, .01f, .02f})  // from the line where the floor's two triangles meet
      for (const float heading : {0.f, 30.f}) {
        CAPTURE(NameOf(type));
        CAPTURE(aside);
        CAPTURE(heading);
        TestDrive drive;
        SceneObject& floor = Scenes::Active().Add("Floor");
        floor.MoveTo({{0, -Size / 2, 0}, {}});
        floor.localScale = Vector3{1, 1, 1} * Size;
        floor.Add<ShapeCollider>().shape = CubeMesh();
        // Moves across the diagonal where x equals z: an aside of 0.02 puts the start 0.028 m from
        // the line, and 0 right on it.
        const Vector3 start{.37f + aside, 0, .37f - aside};
        drive.Start(RobotOn(type), {start, About(Up, heading)});
        drive.Hold({0, 1}, 1);
        CHECK(Distance(drive.Place(), start) > 3);
      }
}

TEST_CASE("a robot that jumps against a thin roof stays under it") {
  constexpr float Roof = 4, Thickness = .4f;
  for (const MovementType type :
       {MovementType::StandardWheels, MovementType::NoFrictionWheels, MovementType::HelicopterHuman}) {
    CAPTURE(NameOf(type));
    TestDrive drive;
    drive.StartOnFloor(RobotOn(type));
    // Centred half a thickness above Roof, so the underside is at exactly 4 m. It is placed after
    // the start, over a robot that already stands on the floor.
    PlaceBlock({Up * (Roof + Thickness / 2), {}}, {50, Thickness, 50});
    Pilot::Current().Jump();
    drive.Hold({}, 2);
    CHECK(drive.greatestHeight < Roof);
  }
}
