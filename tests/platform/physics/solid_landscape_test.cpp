/*
 * Lays a real map as solid ground and compares what rays hit with what the map itself tells. One
 * helper sets up the ground for both tests. The first test checks heights at random spots; the
 * second checks that rocks and containers are solid where the map lists them.
 */
#include "physics/solid_landscape.h"

#include <doctest/doctest.h>

#include "base/random.h"
#include "objects/scene.h"
#include "physics/cast.h"
#include "physics/collider.h"
#include "picture/ground.h"
#include "picture/model.h"
#include "support/test_game.h"

static const Landscape& LaySolidGround(const char* map) {
  SceneObject& object = Scenes::Active().Add("ground");
  const Ground& ground = object.Add<Ground>([&](Ground& fresh) { fresh.map = Assets::Find<Landscape>(map); });
  object.Add<SolidLandscape>();
  return *ground.map;
}

TEST_CASE("Rays meet the ground at the height that it tells") {
  for (const char* name : {"NEWMARS", "Needles"}) {
    TestGame game;
    const Landscape& map = LaySolidGround(name);
    Random random(1);
    for (int i = 0; i < 200; i++) {
      // Fractions of the map's size keep each ray over the map; from 400 up it reaches down to
      // -600.
      const Vector3 above{random.Real(-.5f, .5f) * map.grid.size, 400,
                          random.Real(-.5f, .5f) * map.grid.size};
      const std::optional<Hit> hit = CastRay(
          {above, -Up}, 1000, {.accepts = [](const Collider& one) { return one.Object().name == "Ground"; }});
      REQUIRE(hit);
      CHECK(std::fabs(hit->point.y - Ground::At(above)->height) < .005f);
    }
  }
}

TEST_CASE("Things are solid from outside, at their place and size, unless they are soft") {
  TestGame game;
  const Landscape& map = LaySolidGround("NEWMARS");
  int met = 0;
  float tops = 0;  // above the middle, in half heights; single stones may be cut off there
  for (const MapThing& thing : map.things) {
    if (!thing.shape.starts_with("rock_") && thing.shape != "container") continue;
    const Box box = Assets::Find<Model>(thing.shape)->bounds;
    const Vector3 middle = thing.place * box.Middle();
    const auto isIt = [&](const Collider& one) {
      return Distance(one.Object().Position(), thing.place.pose.position) < .001f;
    };
    // The ray ends exactly at the middle, so a hit proves a surface in the upper half, and a soft
    // thing must give none.
    const std::optional<Hit> hit = CastRay({middle + Up * 50, -Up}, 50, {.accepts = isIt});
    REQUIRE(hit.has_value() == thing.solid);
    if (!hit) continue;
    met++;
    CHECK(hit->normal.y > 0);
    // A box 4 tall that is hit after 48 of the 50 adds 2 / 2 = 1.
    tops += (50 - hit->distance) / (thing.place.scale.y * box.Size().y / 2);
  }
  REQUIRE(met > 50);
  CHECK((tops / met > .8f && tops / met < 1.05f));
}
