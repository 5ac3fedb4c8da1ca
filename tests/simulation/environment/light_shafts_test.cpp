#include "environment/light_shafts.h"

#include <doctest/doctest.h>

#include "base/value.h"
#include "core/screen_state.h"
#include "core/ui_settings.h"
#include "environment/map_grading.h"
#include "picture/camera.h"
#include "sound/listener.h"
#include "support/test_game.h"
#include "support/test_robots.h"
#include "tuning/game_settings.h"
#include "tuning/map_settings.h"

namespace {
// A camera in a scene that is named like a map, without the cost of the map.
struct GradedView : TestGame {
  explicit GradedView(const std::string& scene) {
    Put("scenes/" + scene, R"({"objects": [{"Camera": {}, "Listener": {}, "LightShafts": {}}]})");
    Load(scene);
    Run(frameTime);
  }
  const Grading& Now() {
    Run(frameTime);
    return Camera::Main()->grading;
  }
};
}  // namespace

TEST_CASE("Death and the garage take the place of the map's look, and only the garage that of its echo") {
  GradedView view("Rift");
  Player& robot = PlaceOwnRobot();
  CHECK(view.Now().cube == CubeNamed("cube_night"));
  const float exposureAtNight = view.Now().exposure;
  const float echo = GameSettings::Maps().MapInfoBySceneName("Rift").audioEchoWetMix;
  robot.health = 0;
  CHECK(view.Now().cube == CubeNamed("cube_death"));
  CHECK(view.Now().exposure > exposureAtNight);  // or nobody would see their own wreck
  CHECK(Listener::Current()->echo.wetMix == echo);

  ScreenState::Current().garageVisible = true;
  CHECK(view.Now().cube == CubeNamed("cube_hall_human"));
  CHECK(view.Now().saturation >= 1);
  CHECK(Listener::Current()->echo.wetMix == 0);
  ScreenState::Current().garageTeam = 1;
  CHECK(view.Now().cube == CubeNamed("cube_hall_alien"));
}

TEST_CASE("A robot that waits for its first life leaves the map its colours") {
  GradedView view("Rift");
  const Grading empty = view.Now();
  Player& robot = PlaceOwnRobot();
  robot.SetEnabled(false);
  robot.health = 0;
  CHECK(view.Now().cube == empty.cube);
  CHECK(view.Now().saturation == empty.saturation);
}

TEST_CASE("Colour drains from the picture below three tenths of the health") {
  GradedView view("Deserted");
  Player& robot = PlaceOwnRobot();
  const float full = view.Now().saturation;
  for (const auto [health, color] : {Vector2{.31f, 1}, {.29f, .967f}, {.1f, .333f}, {-1, 0}, {1, 1}}) {
    robot.health = health * robot.maxHealthCached;
    CHECK(view.Now().saturation == doctest::Approx(color * full).epsilon(.005));
  }
}

TEST_CASE("Bloom and motion blur follow the settings, and the exposure settles at once only after a cut") {
  GradedView view("Rift");
  UISettings::Set("BLOOM", false);
  UISettings::Set("MOTION_BLUR", .25f);
  CHECK((view.Now().bloom == 0 && view.Now().motionBlur == .25f));
  view.Run(1.1f);
  const float calm = view.Now().adaptation.speeds.x;
  ScreenState::Current().garageVisible = true;
  CHECK(view.Now().adaptation.speeds.x > 100 * calm);
}

TEST_CASE("A cube tints shadows and lights apart, and one without a recipe changes nothing") {
  TestGame game;
  const auto graded = [](const char* cube, float grey) {
    return CubeNamed(cube)->Graded({grey, grey, grey});
  };
  CHECK(graded("cube_warm", .2f).z > graded("cube_warm", .2f).x + .01f);
  CHECK(graded("cube_warm", .8f).x > graded("cube_warm", .8f).z + .01f);
  CHECK(Length(graded("cube_warm", 0)) < .001f);
  CHECK(Distance(CubeNamed("missing")->Graded({.9f, .4f, .1f}), {.9f, .4f, .1f}) < .001f);
}
