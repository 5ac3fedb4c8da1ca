/*
 * Loads the showroom map and checks it in two ways: by the names of the shapes below each robot,
 * and by pictures of one view drawn at changing quality. The picture test runs a single frame and
 * then only draws, so what differs between two shots comes from the settings changed between them.
 */
#include <doctest/doctest.h>

#include "base/log.h"
#include "objects/scene.h"
#include "picture/camera.h"
#include "picture/display.h"
#include "picture/quality.h"
#include "support/pictures.h"
#include "support/test_game.h"
#include "tools/showroom/exhibit.h"

// Compares the green channel alone. The count of a also indexes b, so both pictures must have the
// same size and at least one pixel.
static float MeanDifference(const Snapshot& a, const Snapshot& b) {
  float sum = 0;
  for (size_t i = 0; i < a.pixels.size(); i++) sum += float(std::abs(a.pixels[i].g - b.pixels[i].g));
  return sum / float(a.pixels.size());
}

TEST_CASE("every robot of the showroom has all its parts") {
  TestGame game;
  game.Load("showroom");
  for (const Exhibit* robot : Scenes::AllOf<Exhibit>()) {
    INFO(robot->Object().name);
    std::set<std::string> shown;
    for (const Visual* visual : robot->Object().AllBelow<Visual>())
      if (visual->shape) shown.insert(visual->Object().name);
    for (const std::string& gun : robot->guns) CHECK(shown.contains("weapon_" + gun));
    for (const std::string& addon : robot->addons) CHECK(shown.contains("addon_" + addon));
  }
}

TEST_CASE("a map with robots shows the same view at each quality, switched while it runs") {
  TestGame game;
  game.Load("showroom");
  game.Run(game.frameTime);
  const TestDisplay display(256, 144);
  const Mortal listener;
  // While listener lives, a logged line of whatever level fails the test.
  Log::written.Tell(listener, [](LogLevel, const std::string& line) { FAIL_CHECK(line); });
  const auto shoot = [](const Quality& quality) {
    Quality::current = quality;
    Display::Draw();
    return Display::Read();
  };
  Quality low = Quality::Of(QualityLevel::Low);
  const Snapshot first = shoot(low);
  CHECK(MeanDifference(shoot(Quality::Of(QualityLevel::High)), first) < 15);
  // Going back to low must give the very same picture, so the visit to High leaves nothing behind.
  CHECK(MeanDifference(shoot(low), first) == 0);

  low.shadowDistance = 0;
  CHECK(ShareThatDiffers(shoot(low), first) > 0.02f);
  // Without this layer the view must change strongly, which shows that the likenesses above were
  // not those of an empty picture.
  Camera::Main()->hiddenLayers = {"Default"};
  CHECK(MeanDifference(shoot(low), first) > 25);
}
