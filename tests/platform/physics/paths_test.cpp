#include "physics/paths.h"

#include "near.h"
#include "physics/cast.h"
#include "support/physics_yard.h"
#include "support/test_game.h"

static void PlaceField() {
  PlaceHeights(200, [](float x, float) { return std::max(x - 80, 0.f) * 2; });  // a cliff along one side
}

TEST_CASE("a path leads round a wall, and through what is no obstacle") {
  EmptyGame game;
  PlaceField();
  BoxCollider& wall = PlaceBlock({{-20, 2, 0}, {}}, {80, 4, 2});
  const Vector3 from{0, 0, -30}, to{0, 0, 30};
  Paths::Build(Scenes::Active());
  const Path path = Paths::Find(from, to);
  REQUIRE(path.arrives);
  CHECK(Near(path.corners.back(), to, 0.4f));
  float length = 0;
  for (size_t i = 1; i < path.corners.size(); i++) {
    const Vector3 leg = path.corners[i] - path.corners[i - 1];
    CHECK(!CastSphere({path.corners[i - 1] + Up * 2, leg}, 0.8f, Length(leg)));
    length += Length(leg);
  }
  CHECK(length < 80);
  CHECK(Near(*Paths::NearestEdge({0, 0, -8}), {0, 0, -3}, 1.2f));
  CHECK_FALSE(Paths::IsStraight(from, to));
  CHECK(Paths::IsStraight(from, {40, 9, -10}));

  wall.isTrigger = true;
  Paths::Build(Scenes::Active());
  CHECK(Paths::Find(from, to).corners.size() == 2);
}

TEST_CASE("baked paths lead as they did when they were laid") {
  EmptyGame game;
  PlaceField();
  PlaceBlock({{-20, 2, 0}, {}}, {80, 4, 2});
  const Vector3 from{0, 0, -30}, to{0, 0, 30};
  Paths::Build(Scenes::Active());
  const Path laid = Paths::Find(from, to);
  Pack pack;
  Paths::Keep(Scenes::Active().name, pack);
  const std::string entry(pack.NamesIn("paths").at(0)), bytes(*pack.Find(entry));

  CHECK_FALSE(Paths::TakeUp(Scenes::Active()));
  game.Put(entry, bytes);
  REQUIRE(Paths::TakeUp(Scenes::Active()));
  CHECK(Paths::Find(from, to).corners == laid.corners);
  game.Put(entry, bytes.substr(0, bytes.size() / 2));
  CHECK_FALSE(Paths::TakeUp(Scenes::Active()));
  CHECK(Paths::Find(from, to).corners.empty());
}

TEST_CASE("no path leads into a closed building, up a cliff, or where it is forbidden") {
  EmptyGame game;
  CHECK(Paths::Find({}, Forward).corners.empty());
  PlaceField();
  SceneObject& hall = Scenes::Active().Add("hall");
  hall.local.position = {0, 9, 40};
  hall.localScale = {30, 20, 30};
  hall.Add<ShapeCollider>().shape = CubeMesh();
  Paths::Build(Scenes::Active(), {.allows = [](Vector3 place) { return std::fabs(place.z + 50) > 5; }});

  CHECK(!Paths::Nearest({0, 0, 40}, 10));
  CHECK(Near(*Paths::Nearest({0, 0, 27}, 6), {0, 0, 23}, 1.2f));
  CHECK(!Paths::Nearest({92, 24, 0}, 6));
  const Path stopped = Paths::Find({}, {0, 0, -80});
  CHECK(!stopped.arrives);
  CHECK(stopped.corners.back().z == doctest::Approx(-43).epsilon(0.03));

  Scenes::Clear();
  CHECK(!Paths::Nearest({}, 10));
}
