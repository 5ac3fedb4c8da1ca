// What stands and lies on the ground round the eye.
#include <doctest/doctest.h>

#include "objects/scene.h"
#include "picture/camera.h"
#include "picture/ground.h"
#include "picture/quality.h"
#include "picture/render/orders.h"
#include "support/pictures.h"
#include "support/test_game.h"

namespace {
// Loads a map with an eye in it and reads the placements that a frame orders for drawing. A test
// calls Visit once for a map, then SeenFrom as often as it likes, also after a change of quality.
struct Growth : TestGame {
  const TestDisplay display{32, 18};

  void Visit(const std::string& map, QualityLevel level) {
    Load(map);
    Quality::current = Quality::Of(level);
    // Has to follow Load, since the eye belongs into the new scene. SeenFrom moves whichever
    // camera is Main, so this one's depth is set high.
    Scenes::Active().Add("Eye").Add<Camera>([](Camera& camera) { camera.depth = 1000; });
  }

  // What a frame draws in numbers, from a place of the map.
  std::vector<Vector3> SeenFrom(Vector3 place, int frames = 2) {
    // Drops the height of the given place and puts the eye 2 above the ground there.
    Camera::Main()->Object().MoveTo(Up * (Ground::At(place)->height + 2) + OnPlane(place, Up));
    // The orders read below belong to the last of these frames, so the eye must have moved before
    // them.
    for (int frame = 0; frame < frames; frame++) Run(frameTime);
    std::vector<Vector3> places;
    for (const Placement& one : Orders::OfThisFrame().places) places.push_back(one.pose.position);
    std::erase(places, Vector3{});  // where all of a chunk is one shape
    return places;
  }
};
constexpr Vector3 Meadow{120, 0, 20};  // with nothing but grass ahead
}  // namespace

TEST_CASE_FIXTURE(Growth, "Grass stands on its kind of ground, ahead and within reach, and none at Low") {
  Visit("Needles", QualityLevel::High);
  const Landscape& map = *Ground::Current()->map;
  for (const QualityLevel level : {QualityLevel::High, QualityLevel::Medium}) {
    Quality::current = Quality::Of(level);
    const std::vector<Vector3> tufts = SeenFrom(Meadow);
    CHECK(tufts.size() > 10);
    CHECK(tufts.size() < 1021);
    for (const Vector3 tuft : tufts) {
      CHECK(map.extraData.GetSplatMixAtPos(tuft, GroundCover::Open) >= .5f);
      CHECK(tuft.y == doctest::Approx(map.HeightAt(tuft)));
      // The eye is never turned and looks along +z, so a tuft ahead has the larger z.
      CHECK(tuft.z > Meadow.z);
      CHECK(Distance(OnPlane(tuft, Up), Meadow) < Quality::current.detailDistance);
    }
  }
  Quality::current = Quality::Of(QualityLevel::Low);
  CHECK(SeenFrom(Meadow).empty());
}

TEST_CASE_FIXTURE(Growth,
                  "Pebbles come round the eye, go behind it, and lie as they did when one comes back") {
  constexpr int Filling = 110;
  Visit("NEWMARS", QualityLevel::Low);
  const Vector3 place{-60, 0, -150};
  // The two places are some 323 apart, so with a reach of 80 no pebble can belong to both.
  const std::vector<Vector3> pebbles = SeenFrom(place, Filling), elsewhere = SeenFrom(-place, Filling);
  CHECK(pebbles.size() > 20);
  for (const Vector3 pebble : pebbles) CHECK(Distance(OnPlane(pebble, Up), place) < 80);
  for (const Vector3 pebble : elsewhere) CHECK(Distance(OnPlane(pebble, Up), -place) < 80);
  // Places and their order must be equal to the last bit, so the scattering may depend on the spot
  // but not on chance or on the way there.
  CHECK(SeenFrom(place, Filling) == pebbles);
}
