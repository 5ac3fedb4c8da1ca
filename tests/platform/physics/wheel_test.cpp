/*
 * Drives a sprung cart on round numbers, so that load, spin and braking can be worked out by hand.
 * Track builds the cart and collects its wheels; a test lays its own ground, sets brakes or
 * steering, lets time run and then measures. The runs before a measurement let the springs settle.
 */
#include "physics/wheel.h"

#include "near.h"
#include "objects/layers.h"
#include "physics/world.h"
#include "support/physics_yard.h"
#include "support/test_game.h"

namespace {

// The springs carry it at half of their travel; the dampers
// add a little, since they feel each step's gravity.
constexpr float RideHeight = 4500 * (20 * 0.018f) / 37500;

struct Track : TestGame {
  RigidBody& cart = PlaceCart({Up * 0.3f, {}});
  std::vector<SprungWheel*> wheels = cart.Object().AllBelow<SprungWheel>();

  Track() { World::gravity = Up * -20; }
  void Brake(float torque) {
    for (SprungWheel* wheel : wheels) wheel->brakeTorque = torque;
  }
  Vector3 Place() const { return cart.Exact().position; }
};

}  // namespace

TEST_CASE_FIXTURE(Track, "a cart settles at half of its travel, rolls freely and brakes by its torque") {
  PlaceFloor();
  Run(2);
  CHECK(Near(Place(), Up * RideHeight, 0.005f));
  REQUIRE(wheels[0]->Touched());
  CHECK(wheels[0]->Touched()->load == doctest::Approx(1500 * 20 / 4).epsilon(0.01));
  CHECK(Near(wheels[0]->Hub().position, {-0.95f, 0.45f, 1.35f}, 0.01f));

  cart.SetVelocity(Forward * 20);
  Run(2);
  CHECK(Near(cart.Velocity(), Forward * 20, 0.02f));
  // 20 / 0.45 of radius is 44.4 radians a second, and times 60 / (2 * pi) that is 424.4.
  CHECK(wheels[0]->Rpm() == doctest::Approx(424.4).epsilon(0.01));
  Brake(900);
  Run(1);
  // Four wheels pull with 900 / 0.45 = 2000 each; 8000 on a mass of 1500 takes 5.33 off the speed
  // in one second, leaving 14.67.
  CHECK(cart.Velocity().z == doctest::Approx(20 - 4 * 900 / 0.45 / 1500).epsilon(0.02));
  Brake(9000);
  Run(0.5f);
  CHECK(wheels[0]->Rpm() == 0);
  CHECK(wheels[0]->Touched()->forwardSlip == -1);
  Run(2);
  CHECK(Near(cart.Velocity(), {}, 0.01f));
}

TEST_CASE_FIXTURE(Track, "a braked cart stays on a slope, whichever way it stands") {
  const Rotation slope = About(Right, -30);
  // The block is 2 thick and its middle lies 1 below the origin along the slope's normal, so its
  // top passes through the origin, where the cart is put.
  PlaceBlock({slope * -Up, slope}, {100, 2, 100});
  Brake(300);
  for (const float heading : {0.f, 90.f, 215.f}) {
    cart.Place({{}, slope * About(Up, heading)});
    Run(2);
    const Vector3 parked = Place();
    Run(4);
    CHECK(Near(Place(), parked, 0.02f));
  }
}

TEST_CASE_FIXTURE(Track, "a cart takes a step at full speed and lands a long fall on its wheels") {
  PlaceHeights(200, [](float, float) { return 0.f; });
  SUBCASE("step") {
    // The top lies at 0.4 and the front edge at z = 20; at 28 the cart is near z = 56 after two
    // seconds, still on the block.
    PlaceBlock({{0, 0, 60}, {}}, {20, 0.8f, 80});
    cart.SetVelocity(Forward * 28);
    Run(2);
    CHECK(cart.Velocity().z > 27);
    CHECK(std::fabs(Place().y - RideHeight - 0.4f) < 0.02f);
  }
  SUBCASE("fall") {
    cart.Place({Up * 120, {}});
    Run(7);
    CHECK(std::fabs(Place().y - RideHeight) < 0.005f);
  }
  CHECK(cart.Object().Above().y > 0.99f);
}

TEST_CASE_FIXTURE(Track, "wheels that are off, on a layer that meets nothing, or in the air carry nothing") {
  PlaceFloor();
  SUBCASE("off") {
    for (SprungWheel* wheel : wheels) wheel->SetEnabled(false);
  }
  SUBCASE("layer") {
    for (SprungWheel* wheel : wheels) wheel->Object().layer = Layers::Number("Water");
  }
  SUBCASE("on its roof") {
    cart.Place({Up * 1.5f, About(Forward, 180)});
  }
  Run(2);
  CHECK(!wheels[0]->Touched());
  // One number fits upright and upside down: the cart's origin ends at -0.5 or at 1.3, and the
  // point 0.9 above it at 0.4 both times.
  CHECK(cart.Object().ToWorld(Up * 0.9f).y == doctest::Approx(0.4).epsilon(0.03));
}

TEST_CASE("a steered drive over hills ends at the same place at 30 and 120 frames") {
  std::vector<Vector3> ends;
  for (const float frames : {30.f, 120.f}) {
    Track track;
    track.frameTime = 1 / frames;
    PlaceHeights(200, [](float x, float z) { return std::sin(x / 8) * std::sin(z / 8); });
    track.cart.isInterpolated = true;
    track.cart.SetVelocity(Forward * 12);
    track.wheels[0]->steerAngle = track.wheels[2]->steerAngle = 8;
    track.Run(4);
    ends.push_back(track.Place());
  }
  // Shows that the steering took hold; two straight drives would agree too easily.
  CHECK(ends[0].x > 10);
  CHECK(Near(ends[0], ends[1], 0.01f));
}
