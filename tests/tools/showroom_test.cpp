/*
 * Checks the robots of the "showroom" scene in three ways: how they stand once settled, how one
 * answers to keys, and how the view changes with the quality. The picture tests read the display
 * back into snapshots and compare them pixel by pixel.
 */
#include <doctest/doctest.h>

#include "assembly/player_customization.h"
#include "base/log.h"
#include "catalogue/body.h"
#include "catalogue/movement.h"
#include "device/input.h"
#include "objects/scene.h"
#include "picture/camera.h"
#include "picture/display.h"
#include "picture/ground.h"
#include "picture/quality.h"
#include "picture/visual.h"
#include "robot/player.h"
#include "support/pictures.h"
#include "support/test_game.h"

// Averages the gap in green alone: if half the pixels differ by 10, the result is 5. Both pictures
// need the same size, since b is read by the indices of a, and a must hold pixels.
static float MeanDifference(const Snapshot& a, const Snapshot& b) {
  float sum = 0;
  for (size_t i = 0; i < a.pixels.size(); i++) sum += float(std::abs(a.pixels[i].g - b.pixels[i].g));
  return sum / float(a.pixels.size());
}

TEST_CASE("every robot of the showroom stands, with all its parts") {
  TestGame game;
  game.Load("showroom");
  game.Run(3);
  for (Player* robot : Scenes::AllOf<Player>()) {
    INFO(robot->body->name, " on ", robot->movement->name);
    CHECK(Angle(robot->Object().Above(), Up) < 12);
    CHECK(Length(robot->Velocity()) < 0.3f);
    // The lowest point of the figure is held against the ground, and the absolute value catches
    // floating as well as sinking.
    CHECK(std::abs(robot->figure->Bounds().low.y - Ground::At(robot->Object().Position())->height) < 0.6f);
    for (const CustomizedPart* slot : robot->playerCustomization->Slots())
      if (slot->enabledForUse && slot->Shape()) CHECK(slot->Shape()->IsRunning());
  }
}

TEST_CASE("keys rebuild the robot in view, and push it so that it sways and settles") {
  TestGame game;
  game.Load("showroom");
  game.Run(2);
  Player& robot = *Scenes::AllOf<Player>()[0];
  // The robot's own rest is the measure, since a standing robot may lean a little from the
  // vertical.
  const Vector3 upright = robot.Object().Above();
  // Feeds both events at once, so no key stays held for the later steps.
  const auto press = [](Key key) { Input::Feed({{InputEvent::KeyDown, key}, {InputEvent::KeyUp, key}}); };
  press(Key::Space);
  CHECK(game.RunUntil([&] { return Angle(robot.Object().Above(), upright) > 1.5f; }, 1));
  game.Run(2);
  CHECK(Angle(robot.Object().Above(), upright) < 1);
  press(Key::Alpha1);
  game.Run(game.frameTime);
  CHECK(robot.body->TypeOfBody == BodyType::Angled);
}

TEST_CASE("a map with robots shows the same view at each quality, switched while it runs") {
  TestGame game;
  game.Load("showroom");
  game.Run(game.frameTime);
  const TestDisplay display(256, 144);
  const Trackable listener;
  Log::written.Subscribe(listener, [](LogLevel level, const std::string& line) {
    if (level != LogLevel::Info) FAIL_CHECK(line);
  });
  // Draws without running the game, so nothing moves between two pictures and a difference comes
  // from the settings alone. That is why the return to low can be held to exactly 0.
  const auto shoot = [](const Quality& quality) {
    Quality::current = quality;
    Display::Draw();
    return Display::Read();
  };
  Quality low = Quality::Of(QualityLevel::Low);
  const Snapshot first = shoot(low);
  CHECK(MeanDifference(shoot(Quality::Of(QualityLevel::High)), first) < 15);
  CHECK(MeanDifference(shoot(low), first) == 0);

  low.DynamicShadows = true;
  CHECK(ShareThatDiffers(shoot(low), first) > 0.02f);
  // Shows that the measure can tell a changed view: without this layer the mean passes 25, well
  // above the 15 allowed between qualities.
  Camera::Main()->hiddenLayers = {"Default"};
  CHECK(MeanDifference(shoot(low), first) > 25);
}
