/*
 * Draws the same patch of ground under changing settings, camera paths and casters, and compares
 * the pictures pixel by pixel. The fixture makes a light in which a pixel is either lit or in
 * shadow, so that the share of dark pixels measures the shadow. Quality::current is shared by the
 * whole program and the tests change it; the fixture's constructor sets it afresh for each of
 * them.
 */
#include <doctest/doctest.h>

#include "objects/scene.h"
#include "picture/camera.h"
#include "picture/display.h"
#include "picture/quality.h"
#include "picture/visual.h"
#include "support/pictures.h"
#include "support/test_game.h"

namespace {
// Looks down on the edge of the shadow of NEWMARS' ship, in a light that leaves only white and black.
struct UnderTheShip : TestGame {
  // The members declared at the end are ready before this body runs, so the display and the camera
  // exist by now.
  UnderTheShip() {
    Quality::current = Quality::Of(QualityLevel::Low);
    Quality::current.renderScale = 1;
    LayGround("NEWMARS");
    // The camera gets lighting of its own, starting from the light it has, so the changes below
    // stay with this camera.
    Lighting& light = camera.lighting.emplace(camera.Light());
    // With no light from the sky a shadow is fully black, while the strong sun drives everything
    // else to white. Haze, bloom and dark corners would bring greys back.
    light.lightFromAbove = light.lightFromBelow = light.horizon = {0, 0, 0};
    light.sunLight = {5000, 5000, 5000};
    light.haze = 0;
    camera.grading.bloom = camera.grading.darkCorners = 0;
  }

  Snapshot SeenFrom(Vector3 eye) {
    camera.Object().MoveTo({eye, About(Right, 70)});
    Run(frameTime);
    return Display::Read();
  }

  static float DarkShare(const Snapshot& seen) {
    // The red channel is enough, as the picture holds only white and black.
    return float(std::ranges::count_if(seen.pixels, [](Snapshot::Pixel pixel) { return pixel.r < 128; })) /
           float(seen.pixels.size());
  }

  const Vector3 aboveEdge{-24, 7, 23};
  TestDisplay display{160, 120};
  Camera& camera = Scenes::Active().Add("Camera").Add<Camera>();
};
}  // namespace

TEST_CASE_FIXTURE(UnderTheShip, "Standing shadows are sharp near the camera, and lie where the far ones do") {
  const Snapshot played = SeenFrom(aboveEdge);
  // Both bounds make sure that the edge of the shadow runs through the picture; an all white or
  // all black view would pass the comparisons below without proving anything.
  REQUIRE(DarkShare(played) > .2f);
  REQUIRE(DarkShare(played) < .8f);
  Quality::current.shadowPixels = 4096;
  const Snapshot finest = SeenFrom(aboveEdge);
  // The coarse picture keeps the 4096 pixels of the finest, so the two differ only in the shadow
  // distance.
  Quality::current.shadowDistance = 0;
  const Snapshot coarse = SeenFrom(aboveEdge);
  CHECK(ShareThatDiffers(played, finest) < ShareThatDiffers(coarse, finest) / 3);
  CHECK(ShareThatDiffers(coarse, finest) < .1f);
}

TEST_CASE_FIXTURE(UnderTheShip, "Shadows are the same wherever the camera comes from") {
  const Snapshot first = SeenFrom(aboveEdge);
  for (const Vector3 way : {Vector3{3, 0, 0},
                            {0, 0, -9},
                            {-14, 0, 0},
                            {0, 0, 40},
                            {200, 0, 0},
                            camera.lighting->towardsSun * 30,
                            camera.lighting->towardsSun * 300}) {
    INFO(way.x, " ", way.z);
    // Going far away first makes each round begin from the same place, and the second look then
    // sets the side from which the camera returns.
    SeenFrom(aboveEdge - Forward * 200);
    SeenFrom(aboveEdge + way);
    CHECK(ShareThatDiffers(SeenFrom(aboveEdge), first) < .001f);
  }
}

TEST_CASE_FIXTURE(UnderTheShip, "A shadow leaves with what cast it, and all of them follow the sun") {
  const Snapshot empty = SeenFrom(aboveEdge);
  SceneObject& crate = Visual::Place("container", Scenes::Active().Add("Crate")).Object();
  // Moved from a spot in view straight towards the sun, the crate throws its shadow back onto that
  // spot while hanging 20 metres away.
  crate.MoveTo(Vector3{-24, 0, 24} + camera.lighting->towardsSun * 20);
  CHECK(DarkShare(SeenFrom(aboveEdge)) > DarkShare(empty) + .05f);
  crate.SetActive(false);
  // Not one pixel may keep a trace of the crate, so the standing shadows must have been drawn anew
  // without it.
  CHECK(SeenFrom(aboveEdge).pixels == empty.pixels);

  // With the sun overhead the ship's shadow leaves the view, first with the near shadows and then,
  // at distance 0, with the far ones alone.
  camera.lighting->towardsSun = Up;
  CHECK(DarkShare(SeenFrom(aboveEdge)) < .05f);
  Quality::current.shadowDistance = 0;
  CHECK(DarkShare(SeenFrom(aboveEdge)) < .05f);
}

TEST_CASE_FIXTURE(UnderTheShip, "On Low a spot stands in for the shadow of a robot, also of one in the air") {
  const Snapshot empty = SeenFrom(aboveEdge);
  SceneObject& robot = Scenes::Active().Add("Robot");
  robot.Add<Figure>();
  const Vector3 sunlit{-24, 0, 27};
  robot.MoveTo(sunlit + camera.lighting->towardsSun * 12);
  CHECK(ShareThatDiffers(SeenFrom(aboveEdge), empty) > .02f);
  // With real moving shadows switched on, nothing of the spot may remain.
  Quality::current.DynamicShadows = true;
  CHECK(SeenFrom(aboveEdge).pixels == empty.pixels);
}
