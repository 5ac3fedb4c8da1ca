/*
 * Checks the ground from its baked heights to the picture painted on it. Some tests ask a running
 * Ground or the map asset for numbers, others compare colours in the ground's picture or on a
 * small display, and several go through every map by name to hold its layout to common rules.
 * Assets can only be found and scenes loaded while a TestGame exists, so these tests create one
 * first.
 */
#include "picture/ground.h"
#include "base/digest.h"

#include <doctest/doctest.h>

#include "objects/scene.h"
#include "picture/display.h"
#include "picture/effect_facts.h"
#include "picture/recipes/exact.h"
#include "support/pictures.h"
#include "support/test_game.h"

TEST_CASE("Every machine bakes the same heights") {
  TestGame game;
  const std::span<const float> heights = Assets::Find<Landscape>("NEWMARS")->grid.heights;
  // Changes with the map's recipe or the landforms, and then players of both versions must not meet.
  CHECK(Sha256({reinterpret_cast<const char*>(heights.data()), heights.size_bytes()}).substr(0, 16) ==
        "86d03304e9ae1500");
}

TEST_CASE("The exact functions agree with the system's") {
  for (float x = -20; x < 20; x += .37f) {
    CHECK(ExactSine(x) == doctest::Approx(std::sin(x)).epsilon(1e-6));
    CHECK(ExactCosine(x) == doctest::Approx(std::cos(x)).epsilon(1e-6));
    // Compared as a ratio, because exp(-20) is about 2e-9. Approx adds 1 to the value before it
    // scales by epsilon, so a direct comparison would accept almost anything that small.
    CHECK(ExactExp(x) / std::exp(x) == doctest::Approx(1).epsilon(1e-6));
    // The square keeps the input at zero or above while it still reaches 400.
    CHECK(ExactCubeRoot(x * x) == doctest::Approx(std::cbrt(x * x)).epsilon(1e-6));
  }
}

TEST_CASE("The ground tells height, normal and kind while it runs, and within its edge") {
  TestGame game;
  CHECK_FALSE(Ground::At({}));
  Ground& ground = LayGround("NEWWINTER");
  // The height asked from, 99, doesn't matter: the ground is looked up by x and z alone.
  const std::optional<GroundPoint> lake = Ground::At({40, 99, -40});
  // REQUIRE ends the test here if there is no ground, before the optional is read.
  REQUIRE(lake);
  CHECK(lake->kind == "ice");
  CHECK(lake->height == doctest::Approx(-1.1));
  CHECK(Angle(lake->normal, Up) < .1f);
  CHECK(Ground::At(ground.map->places.spawns[0].place)->kind != "ice");

  const Vector3 mountain{300.5f, 0, 10.5f};
  const GroundPoint slope = *Ground::At(mountain);
  // The level part of a slope's normal points downhill, so a step of .3 that way must end lower.
  const Vector3 downhill = Unit(OnPlane(slope.normal, Up)) * .3f;
  CHECK(Ground::At(mountain + downhill)->height < slope.height);
  CHECK(Ground::At({320, 0, -320}));
  // The edge at 320 still belongs to the ground, and a tenth beyond it doesn't.
  CHECK_FALSE(Ground::At({320.1f, 0, 0}));
  // Comparisons of order with NaN are false, so a check that only asks whether a place is outside
  // would let this one through.
  CHECK_FALSE(Ground::At({NAN, 0, 0}));
  ground.SetEnabled(false);
  CHECK_FALSE(Ground::At({}));
}

TEST_CASE("Twins swap sides and letters") {
  TestGame game;
  const Asset<Landscape> map = Assets::Find<Landscape>("NEWMARS");
  const MapPlaces& places = map->places;
  // Ends the test if the size is wrong, so that the fixed indices below stay within the list.
  REQUIRE(places.points.size() == 5);
  CHECK(places.points[4].name == "E");
  CHECK(places.points[4].place == Vector3{165, map->HeightAt({165, 0, 62}), 62});
  CHECK(places.points[4].spawns[0].x == 178);
  REQUIRE(places.spawns.size() == 12);
  CHECK(places.spawns[6].team == 1);
  CHECK(places.spawns[6].place.x == 250);
  CHECK(places.spawns[6].yaw == 210);
}

TEST_CASE("A level shares the ground of its map, but has its own places and light") {
  TestGame game;
  const Asset<Landscape> map = Assets::Find<Landscape>("MarsBase"),
                         level = Assets::Find<Landscape>("NightShift");
  // Compares addresses, not values: the level must use the same heights in memory, not an equal
  // copy.
  CHECK(level->grid.heights.data() == map->grid.heights.data());
  CHECK(level->look.towardsSun != map->look.towardsSun);
  CHECK(level->places.points.empty());
  CHECK(level->places.bots.size() == 8);
  CHECK(level->places.closed[0].team == MapPlaces::Everybody);
}

TEST_CASE("Every map for matches has all that any mode needs") {
  TestGame game;
  for (const std::string& name : Landscape::Names()) {
    CAPTURE(name);
    const Asset<Landscape> map = Assets::Find<Landscape>(name);
    for (const std::string& kind : map->kinds) CHECK(GroundKind::Find(kind));
    // Maps with bots or without spawns aren't held to the rules for matches, but their ground
    // kinds have been checked by then.
    if (!map->places.bots.empty() || map->places.spawns.empty()) continue;
    std::string letters;
    for (const MapPlaces::Point& point : map->places.points) letters += point.name;
    // One comparison covers number, names and order of the points.
    CHECK(letters == "ABCDE");
    CHECK(map->places.freeSpawns.size() >= 20);
    CHECK(map->places.flags.size() >= 2);
    CHECK(map->places.border);
  }
}

TEST_CASE("Another basemap colours the ground, the right way round") {
  TestGame game;
  Texture quarters;
  quarters.width = quarters.height = 2;
  // Two rows of two pixels: red and green, then blue and grey. Swapping the axes would trade green
  // for blue, and a flip would move red, so three corners are enough to tell.
  quarters.pixels = {200, 0, 0, 255, 0, 200, 0, 255, 0, 0, 200, 255, 200, 200, 200, 255};
  game.Put("textures/quarters", quarters.Packed());
  game.Put("scenes/coloured", R"({"objects": [{"components": [
    {"Ground": {"map": "TestField"}}, {"FakeTerrainBasemap": {"basemap": "quarters"}}]}]})");
  game.Load("coloured");
  game.Run(game.frameTime);
  const Ground& ground = *Ground::Current();
  REQUIRE(ground.basemap);
  const GroundPicture picture = ground.map->Picture(ground.basemap.get());
  const auto strongest = [&](int x, int y) {
    // Only the first three bytes are searched. Alpha is 255 and would win each time.
    const std::uint8_t* color = &picture.color[size_t(y * picture.size + x) * 4];
    return std::max_element(color, color + 3) - color;
  };
  // An eighth from the edge lies well inside a quarter, away from the middle where the colours
  // meet.
  const int near = picture.size / 8, far = picture.size * 7 / 8;
  CHECK(strongest(near, near) == 0);
  CHECK(strongest(far, near) == 1);
  CHECK(strongest(near, far) == 2);
}

TEST_CASE("A scene paints its own marks onto the ground, whose meshes don't show") {
  // Starts a new game for each call, so no paint is left from the one before. The camera at 80
  // sees about 7 units to each side, which the mark of 60 by 60 fills. At height 90 the mesh is
  // above the camera, so any change in the middle pixel comes from the ground.
  const auto brightness = [](float height, const std::string& material) {
    TestGame game;
    const TestDisplay display(64, 64);
    game.Put("scenes/painted",
             Text(R"({"objects": [{"Ground": {"map": "TestField"}},
      {"position": [0, 80, 0], "rotation": [90, 0, 0], "Camera": {"fieldOfView": 10}},
      {"position": [0, )",
                  height,
                  R"(, 0], "rotation": [90, 0, 0], "scale": [60, 60, 1], "MeshVisual": {"mesh": "Quad"},
       "TerrainDecal": {"material": {"surface": "line", )",
                  material, "}}}]}"));
    game.Load("painted");
    game.Run(game.frameTime);
    // Made an int so that differences can go below zero.
    return int(Display::Read().At(32, 32).g);
  };
  const int bare = brightness(90, R"("amount": 0)");
  const std::string white = R"("amount": 1, "color": "#ffffff")";
  // The distance doesn't weaken the paint: from -499 it must brighten the ground as clearly as
  // from 90. The limit lies between there and -502, and above it is passed by 501.
  CHECK(brightness(90, white) > bare + 30);
  CHECK(brightness(-499, white) > bare + 30);
  CHECK(brightness(501, white) == bare);  // in store, far above or below
  CHECK(brightness(-502, white) == bare);
  // With tints the colour works on what is there instead of covering it: .5 leaves the ground
  // about as it was, and .2 darkens it.
  CHECK(std::abs(brightness(90, R"("amount": 1, "color": [0.5, 0.5, 0.5, 1], "tints": true)") - bare) < 8);
  CHECK(brightness(90, R"("amount": 1, "color": [0.2, 0.2, 0.2, 1], "tints": true)") < bare - 10);
}

TEST_CASE("A lamp paints a pool of light on the ground at night, and hardly any by day") {
  const TestGame game;
  // aside is given in the lamp's own space. The map must have a lamp, as the search result is used
  // directly.
  const auto gainBelowLamp = [](const std::string& name, Vector3 aside) {
    const Asset<Landscape> map = Assets::Find<Landscape>(name);
    const Vector3 place = std::ranges::find(map->things, "lamp", &MapThing::shape)->place * aside;
    const GroundPicture picture = map->Picture();
    // Turns a place into a pixel, with the map's middle in the middle of the picture: 0 becomes
    // half its size.
    const auto pixel = [&](float way) { return size_t((way / map->grid.size + .5f) * float(picture.size)); };
    const float root = picture.color[(pixel(place.z) * picture.size + pixel(place.x)) * 4] / 255.f;
    // The picture stores roughly the root of the light, so it is squared before the ground's plain
    // colour is taken away. What remains is the lamp's share.
    return root * root - map->ColorAt(place).r;
  };
  CHECK(gainBelowLamp("NightShift", {1.6f, 0, 0}) > 0.06f);
  CHECK(gainBelowLamp("NightShift", {28, 0, 0}) < 0.01f);
  CHECK(gainBelowLamp("NEWMARS", {1.6f, 0, 0}) < 0.03f);
}

TEST_CASE("No sky shows between a map and the land beyond it") {
  const TestGame game;
  const Asset<Landscape> map = Assets::Find<Landscape>("Needles");
  for (const bool fine : {false, true}) {
    const FarLand land = map->Surrounding(fine);
    float widestGap = -1;
    // The vertices must begin with the closed outline of the inner rim, as the walk ends only when
    // it comes back to the first place.
    for (size_t i = 0; i == 0 || Distance(land.vertices[i].place, land.vertices[0].place) > .1f; i++)
      for (float share = 0; share < 1; share += .1f) {
        const Vector3 from = land.vertices[i].place, rim = from + (land.vertices[i + 1].place - from) * share;
        // A gap below zero means that the far land starts under the map's ground. The highest
        // point of the rim decides, sampled in tenths between vertices.
        widestGap = std::max(widestGap, rim.y - map->HeightAt(rim));
      }
    CHECK(widestGap < 0);
  }
}

TEST_CASE("No container hangs over a slope") {
  const TestGame game;
  for (const std::string& name : Landscape::Names()) {
    const Asset<Landscape> map = Assets::Find<Landscape>(name);
    for (const MapThing& thing : map->things) {
      const auto above = [&](Vector3 point) {
        return (thing.place * point).y - map->HeightAt(thing.place * point);
      };
      // More than 2 above the ground means that it stands on something else, and then its corners
      // say nothing about the slope.
      const bool isStacked = above({}) > 2;
      if (!thing.shape.starts_with("container") || isStacked) continue;
      INFO(name, " at ", thing.place.pose.position.x, ",", thing.place.pose.position.z);
      // The four corners of a floor 2.4 by 6, turned with the container. None may be .6 or more
      // above the ground.
      CHECK(std::max({above({1.2f, 0, 3}), above({-1.2f, 0, 3}), above({1.2f, 0, -3}),
                      above({-1.2f, 0, -3})}) < .6f);
    }
  }
}

TEST_CASE("Hardly a narrow hole is left that would catch a robot") {
  constexpr float Deep = 1.5f;
  const TestGame game;
  for (const std::string& name : Landscape::Names()) {
    CAPTURE(name);
    const Asset<Landscape> map = Assets::Find<Landscape>(name);
    const int count = map->grid.count, middle = count / 2;
    // playable is measured from the middle outwards, and this turns it from units into grid cells.
    const Vector2 reach = map->places.playable * (float(count) / map->grid.size);
    const bool holdsRobot = map->grid.size > 1.5f * float(count);  // in one cell
    int holes = 0;
    for (int y = middle - int(reach.y); y < middle + int(reach.y); y++)
      for (int x = middle - int(reach.x); x < middle + int(reach.x); x++) {
        const float* here = &map->grid.heights[size_t(y) * count + x];
        float rim = INFINITY;
        // The neighbours are read by offset, so the playable area has to end at least one cell
        // inside the grid.
        for (const int way : {-count, -1, 1, count}) rim = std::min(rim, here[way]);
        // On a fine grid a low diagonal neighbour counts as a way out as well. On a coarse one
        // only the four sides do.
        if (!holdsRobot)
          for (const int way : {-count - 1, 1 - count, count - 1, count + 1}) rim = std::min(rim, here[way]);
        // A cell is a hole if even its lowest neighbour is more than 1.5 higher: at 0 with
        // neighbours at 2, 2, 3 and 1.4 it isn't one.
        holes += *here < rim - Deep;
      }
    CHECK(holes < 5);
  }
}
