/*
 * Checks which colour cube, exposure, haze, blur and echo the main camera and the listener end up
 * with. The scenes are nearly empty and only named like a map, since the name picks the row of map
 * settings. Tests change a robot's health, the screen state, a setting or a table row, run a frame
 * and read the camera's grading. Some compare the cube itself; where cubes are mixed or bent, they
 * send a colour through it and compare the result.
 */
#include "environment/light_shafts.h"

#include <doctest/doctest.h>

#include "base/value.h"
#include "core/screen_state.h"
#include "core/ui_settings.h"
#include "environment/map_grading.h"
#include "environment/scene_lut.h"
#include "picture/camera.h"
#include "picture/color_cube_converter.h"
#include "room/room_state.h"
#include "sound/listener.h"
#include "support/test_match.h"
#include "support/test_robots.h"
#include "tuning/game_settings.h"
#include "tuning/map_settings.h"

namespace {
// A camera in a scene that is named like a map, without the cost of the map.
struct GradedView : TestGame {
  explicit GradedView(const std::string& scene) {
    // The scene must be put before Load can find it, and the frame after that fills the grading
    // for the first time.
    Put("scenes/" + scene, R"({"objects": [{"Camera": {}, "Listener": {}, "LightShafts": {}},
                                       {"SceneLUT": {"grayscaleLUT": "Wounded"}}]})");
    Load(scene);
    Run(frameTime);
  }
  // Runs a frame first, so a change made just before the call shows in the result. The reference
  // is to the camera's live grading: a value needed after the next call has to be copied.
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
  constexpr Vector3 Grey{.5f, .5f, .5f};
  // Compares what the cube does to a middle grey, since the camera need not hold the very cube
  // named here.
  CHECK(Distance(view.Now().cube->Graded(Grey), CubeNamed("cube_death")->Graded(Grey)) < .01f);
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
  // A copy, because the grading that Now refers to changes with later frames.
  const Grading empty = view.Now();
  Player& robot = PlaceOwnRobot();
  // No health alone would count as death, as in the case above; being disabled as well marks the
  // robot as not yet in play.
  robot.SetEnabled(false);
  robot.health = 0;
  CHECK(view.Now().cube == empty.cube);
  CHECK(view.Now().saturation == empty.saturation);
}

TEST_CASE("The next map has its own colours while one chooses where to come in") {
  OfflineMatch match({.map = "Rift"});
  SpawnIn(match);
  RoomState::Set(&RoomState::Map, "Needles");
  NetworkManager::Instance->LoadNextMap("Needles");
  match.Run(3);
  // With a living robot the check below would say nothing about the time of choosing.
  REQUIRE(!Player::LocalPlayer->IsAlive());
  const std::string& look = GameSettings::Maps().MapInfoBySceneName("Needles").lutName;
  CHECK(Camera::Main()->grading.cube == CubeNamed(look));
}

TEST_CASE("Colour drains from the picture below three tenths of the health") {
  GradedView view("Deserted");
  Player& robot = PlaceOwnRobot();
  const auto color = [&] {
    // A reddish colour. The gap between its red and green shrinks as the picture turns grey, so it
    // measures how much colour is left.
    const Vector3 seen = view.Now().cube->Graded({.8f, .4f, .4f});
    return seen.x - seen.y;
  };
  const float full = color();
  // The share is health / .3, at most 1: .15 gives .5 and .05 gives .167. Full health comes last
  // to show that the colour returns.
  for (const auto [health, share] : {Vector2{.31f, 1}, {.15f, .5f}, {.05f, .167f}, {1, 1}}) {
    robot.health = health * robot.maxHealthCached;
    CHECK(color() == doctest::Approx(share * full).epsilon(.1));
  }
}

TEST_CASE("A scene bends the colours of its map, and a painted strip can be its cube") {
  GradedView view("Deserted");
  // Rewrites a row of the settings in place, so the following frames read the new values without
  // another load.
  MapInfo& row = GameSettings::Maps().allMapInfo.mapInfo.front();
  row.lutName = "neutral";
  row.sceneName = "Deserted";
  const Vector3 seen{.9f, .4f, .1f};
  CHECK(Distance(view.Now().cube->Graded(seen), seen) < .01f);
  row.useNormalGreenValue = true;
  // Green is turned over, from .4 to 1 - .4 = .6, while red and blue stay as they were.
  CHECK(Distance(view.Now().cube->Graded(seen), {.9f, .6f, .1f}) < .01f);
  row.useNormalGreenValue = false;
  // The falling curve takes red from .9 to .1.
  SceneLUT::Instance->red = Curve({{0, 1}, {1, 0}});
  SceneLUT::Instance->defaultColors = false;
  CHECK(Distance(view.Now().cube->Graded(seen), {.1f, .4f, .1f}) < .01f);
}

TEST_CASE("A camera can see the maps in a way of its own") {
  TestGame game;
  game.Put("tuning/looks/Sepia", R"({"allMapInfo": {"mapInfo": [
      {"lutName": "cube_warm", "saturation": -0.9, "fogFakeColorDistance": 50}]}, "mapInfoDC": [{"skyTexture": "veils"}]})");
  game.Put("scenes/Rift", R"({"objects": [{"Camera": {}, "LightShafts": {"mapSettings": "Sepia"}}]})");
  game.Load("Rift");
  game.Run(2 * game.frameTime);
  CHECK(Camera::Main()->grading.cube == CubeNamed("cube_warm"));
  // The table's saturation is added to 1, so -0.9 leaves .1. In the same way the fog distance of
  // 50 becomes a haze of 1 / 50.
  CHECK(Camera::Main()->grading.saturation == doctest::Approx(.1f));
  CHECK(Camera::Main()->Light().haze == doctest::Approx(1 / 50.f));
  CHECK(Camera::Main()->Light().cloudSurface == "veils");
}

TEST_CASE("A scene can have a sky of its own, in a place that the game's table doesn't know") {
  TestGame game;
  game.Load("test-track");
  game.Run(2 * game.frameTime);
  CHECK(Camera::Main()->Light().cloudSurface == "billows");
}

TEST_CASE("Strips of 16 and of 32 become cubes of 16, and others none") {
  const auto strip = [](int height, int width) {
    Snapshot made{width, height, {}};
    // Writes the row with the most green first. Red grows within a tile, blue from tile to tile,
    // and all are doubled so that halves stay whole numbers.
    for (int y = height - 1; y >= 0; y--)
      for (int x = 0; x < width; x++)
        made.pixels.push_back(
            {std::uint8_t(x % height * 2), std::uint8_t(y * 2), std::uint8_t(x / height * 2), 255});
    return ColorCubeConverter::ConvertFromTexture2D(made);
  };
  const auto whole = strip(16, 256), halved = strip(32, 1024);
  REQUIRE((whole->edge == 16 && halved->edge == 16));
  const size_t place = (3 * 16 + 5) * 16 + 7;  // blue, green, red
  // Entry 7, 5, 3 of red, green and blue, each doubled.
  CHECK(Distance(whole->table[place] * 255, {14, 10, 6}) < .01f);
  // Red is the mean of 14 and 15, doubled to 29, and green that of 10 and 11, doubled to 21. Blue
  // is not averaged: tile 6 alone gives 12.
  CHECK(Distance(halved->table[place] * 255, {29, 21, 12}) < .01f);
  // A strip 16 high must be 16 * 16 = 256 wide, so 128 yields no cube.
  CHECK(!strip(16, 128));
}

TEST_CASE("Bloom and blur follow settings and menus, and the exposure settles at once only after a cut") {
  GradedView view("Rift");
  UISettings::Set("BLOOM", false);
  UISettings::Set("MOTION_BLUR", .25f);
  CHECK((view.Now().bloom == 0 && view.Now().motionBlur == .25f));
  CHECK(view.Now().blur == 0);
  ScreenState::Current().menuPageVisible = true;
  view.Run(1.1f);
  CHECK(view.Now().blur > 0);

  Player& robot = PlaceOwnRobot();  // brings a camera of its own
  view.Run(1.1f);
  const float calm = view.Now().adaptation.speeds.x;
  Player::respawned.Raise(robot);
  // The first frame after the respawn starts anew and the next one must not, so these two checks
  // cannot change places.
  CHECK(view.Now().adaptation.startsAnew);
  CHECK_FALSE(view.Now().adaptation.startsAnew);
  CHECK(view.Now().adaptation.speeds.x == calm);
  ScreenState::Current().garageVisible = true;
  CHECK(view.Now().adaptation.speeds.x > 100 * calm);
}

TEST_CASE("A cube tints shadows and lights apart, and one without a recipe changes nothing") {
  TestGame game;
  const auto graded = [](const char* cube, float grey) {
    return CubeNamed(cube)->Graded({grey, grey, grey});
  };
  // The same cube turns dark grey bluish and light grey reddish, and leaves black as it is.
  CHECK(graded("cube_warm", .2f).z > graded("cube_warm", .2f).x + .01f);
  CHECK(graded("cube_warm", .8f).x > graded("cube_warm", .8f).z + .01f);
  CHECK(Length(graded("cube_warm", 0)) < .001f);
  CHECK(Distance(CubeNamed("missing")->Graded({.9f, .4f, .1f}), {.9f, .4f, .1f}) < .001f);
}
