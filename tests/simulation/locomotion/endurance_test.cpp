/*
 * Drives robots with random input for simulated minutes and checks that they stay above the ground
 * and keep moving. One test fits each movement part in turn to the same robot on a real map; the
 * other sends a refitted robot over steep ridges. Fixed seeds repeat the same choices, and a robot
 * that strays too far is put back.
 */
#include <doctest/doctest.h>

#include "assembly/player_customization.h"
#include "base/clock.h"
#include "base/random.h"
#include "physics/cast.h"
#include "physics/rigid_body.h"
#include "picture/ground.h"
#include "support/physics_yard.h"
#include "support/test_drive.h"

TEST_CASE("a minute of random input for each part on NEWMARS loses no robot and leaves none on its back") {
  TestDrive drive;
  drive.Put("scenes/Mars", R"({"objects": [{"name": "Ground", "components": [
    {"Ground": {"map": "NEWMARS"}}, {"SolidLandscape": {}}]}]})");
  drive.Load("Mars");
  const Landscape& map = *Ground::Current()->map;
  Random random(11);
  const auto somewhere = [&] {
    const std::vector<Vector3>& places = map.places.freeSpawns;
    return Pose{places[random.Whole(0, std::ssize(places))] + Up, About(Up, random.Real(0, 360))};
  };
  drive.Start(Robots::Scout, somewhere());

  for (const MovementType type : Enumerators<MovementType>()) {
    INFO(std::string(NameOf(type)));
    // The shift spreads the parts over 30, 60 and 120 frames per second: type 4 gives 4 % 3 = 1,
    // hence 30 << 1 = 60.
    drive.frameTime = 1.f / (30 << static_cast<int>(type) % 3);
    drive.robot->playerCustomization->Fit(RobotOn(type));
    drive.Reset(somewhere());
    float way = 0;
    for (const float end = Clock::Now() + 60; Clock::Now() < end;) {
      const Vector3 before = drive.Place();
      drive.ActAtRandom(random);
      const Vector3 place = drive.Place();
      REQUIRE((IsFinite(place) && IsFinite(drive.Velocity()) && IsFinite(drive.robot->rigidbody->Spin())));
      REQUIRE(drive.robot->centerPosition.y > map.HeightAt(drive.robot->centerPosition) - 0.5f);
      // Added before a reset, and the next pass reads its start afresh, so being put back never
      // counts as way.
      way += Distance(before, place);
      if (std::fabs(place.x) > map.places.playable.x - 40 || std::fabs(place.z) > map.places.playable.y - 40)
        drive.Reset(somewhere());
    }
    CHECK(way > 100);
    // Reads and clears in one step, because the drive is shared and each part must answer for its
    // own time overturned.
    CHECK(std::exchange(drive.longestOverturned, 0) < 8);
  }
}

TEST_CASE("no ridge gets into a hull, also after a life on legs") {
  TestDrive drive;
  ShapeCollider& ground = PlaceHeights(
      300, [](float x, float z) { return std::max(0.f, 3 * std::sin(x / 3) * std::sin(z / 4) - .5f); });
  drive.Start(Robots::Legs, {Up * 3});
  drive.robot->playerCustomization->Fit(RobotOn(MovementType::TripleWheel));
  drive.Reset({Up * 3});
  int framesInGround = 0;
  // The ray starts 10 above the robot's centre and ends at it. A hit therefore means ground above
  // the centre, that is, a ridge inside the hull.
  drive.beforeFrame = [&] {
    constexpr float Above = 10;
    framesInGround += CastRayAt(ground, {drive.robot->centerPosition + Up * Above, -Up}, Above).has_value();
  };
  Random random(1);
  for (const float end = Clock::Now() + 60; Clock::Now() < end;) {
    drive.ActAtRandom(random);
    if (Length(drive.Place()) > 130) drive.Reset({Up * 3});
  }
  CHECK(framesInGround == 0);
}
