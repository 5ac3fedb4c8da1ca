/*
 * Checks how a view turns pixels into places and back, which camera the screen shows, and whose
 * light a camera sees by. The first test needs no game, as it works on a Viewpoint and a Frustum
 * alone. The others build scenes and change one thing at a time, so that the answer moves from one
 * candidate to the next.
 */
#include "picture/camera.h"

#include <doctest/doctest.h>

#include "objects/scene.h"
#include "picture/ground.h"
#include "support/test_game.h"

TEST_CASE("a ray through a pixel comes back to that pixel, and is seen exactly within the picture") {
  for (const float flatSize : {0.f, 30.f}) {
    const Viewpoint view{{{5, 2, -3}, Euler({20, 130, 10})}, {800, 400}, 50, flatSize, 1, 100};
    const Frustum frustum(view);
    // Pixels 2 inside an edge are seen and those 3 outside aren't; the last three rows lie before
    // the near limit of 1, past the far limit of 100 and behind the camera.
    const struct {
      Vector2 pixel;
      float distance;
      bool isSeen;
    } rows[] = {{{400, 200}, 20, true},  {{2, 398}, 20, true},      {{798, 2}, 20, true},
                {{-3, 200}, 20, false},  {{803, 200}, 20, false},   {{400, 403}, 20, false},
                {{400, -3}, 20, false},  {{400, 200}, 0.9f, false}, {{400, 200}, 101, false},
                {{300, 100}, -20, false}};
    for (const auto& [pixel, distance, isSeen] : rows) {
      INFO(flatSize, ": ", pixel.x, " ", pixel.y, " at ", distance);
      const Vector3 place = view.Through(pixel).At(distance), back = view.ToScreen(place);
      CHECK(Length(Vector2{back.x, back.y} - pixel) < 0.05f);
      // A place behind the camera falls on the same pixel, so only the sign of z tells it apart.
      CHECK((back.z > 0) == (distance > 0));
      CHECK(frustum.Meets(place, 0.01f) == isSeen);
      CHECK(frustum.Meets(Box::Around(place, {0.01f, 0.01f, 0.01f})) == isSeen);
    }
    CHECK(frustum.Meets(Box::Around(view.pose.position, {900, 900, 900})));  // no corner of it is in view
    CHECK_FALSE(frustum.Meets(Box()));
  }
  const Viewpoint wide{Origin, {800, 400}, 90};
  // 90 degrees over 400 pixels make 200 pixels for a slope of 1: x = 400 + 200 * 5 / 10 and y =
  // 200 + 200 * 10 / 10.
  CHECK(Distance(wide.ToScreen({5, 10, 10}), {500, 400, 10}) < 0.01f);
  CHECK(IsFinite(wide.ToScreen({1, 1, 0})));
}

TEST_CASE("the screen shows the highest running camera that has no target of its own") {
  EmptyGame game;
  const auto add = [](int depth) -> Camera& {
    return Scenes::Active().Add("Camera").Add<Camera>([&](Camera& camera) { camera.depth = depth; });
  };
  CHECK_FALSE(Camera::Main());
  Camera &garage = add(1), &match = add(0);
  // The highest depth of all, but it draws to a texture and must be passed over.
  add(5).target = Texture::Blank(8, 8);
  CHECK(Camera::Main() == &garage);
  garage.Object().SetActive(false);
  CHECK(Camera::Main() == &match);
}

TEST_CASE("a camera sees by its own light, else by its scene's, else by that of the map that it shows") {
  TestGame game;
  game.Put("scenes/Map",
           R"({"objects": [{"name": "Ground", "components": [{"Ground": {"map": "NightShift"}}]}]})");
  game.Put(
      "scenes/Hall",
      R"({"objects": [{"name": "Eye", "components": [{"Camera": {}}, {"Surroundings": {"stars": 7}}]}]})");
  game.Load("Map");
  Camera& outside = Scenes::Active().Add("Camera").Add<Camera>();
  Scenes::Load("Hall", Beside);
  game.Run(game.frameTime);
  Camera& inside = *Scenes::Named("Hall")->Roots()[0]->Find<Camera>();

  // With no stars on the map, the last check below would prove nothing.
  REQUIRE(Ground::Current()->map->look.stars > 0);
  CHECK(outside.Light().stars == Ground::Current()->map->look.stars);
  CHECK(inside.Light().stars == 7);
  inside.lighting = Lighting{.stars = 9};
  CHECK(inside.Light().stars == 9);
  outside.hiddenLayers = {"Default"};
  CHECK(outside.Light().stars == 0);
}
