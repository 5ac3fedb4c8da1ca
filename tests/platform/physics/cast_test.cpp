#include "physics/cast.h"

#include "base/random.h"
#include "near.h"
#include "physics/world.h"
#include "support/physics_yard.h"
#include "support/test_game.h"

TEST_CASE("every form is hit from outside, at its scale, and never from within") {
  const std::pair<std::string, std::function<Collider&(SceneObject&)>> forms[] = {
      {"box", [](SceneObject& at) -> Collider& { return at.Add<BoxCollider>(); }},
      {"sphere", [](SceneObject& at) -> Collider& { return at.Add<SphereCollider>(); }},
      {"capsule", [](SceneObject& at) -> Collider& { return at.Add<CapsuleCollider>(); }},
      {"hull",
       [](SceneObject& at) -> Collider& {
         return at.Add<ShapeCollider>([](auto& it) { it.shape = CubeHull(); });
       }},
      {"mesh",
       [](SceneObject& at) -> Collider& {
         return at.Add<ShapeCollider>([](auto& it) { it.shape = CubeMesh(); });
       }},
  };
  for (const auto& form : forms)
    for (const bool isFixed : {false, true}) {
      INFO(form.first, " fixed ", isFixed);
      EmptyGame game;
      SceneObject& object = Scenes::Active().Add("target");
      object.local = {{0, 3, 10}, About(Up, 90)};
      object.localScale = {isFixed ? -4.f : 4.f, 4, 4};  // mirrored once
      Collider& collider = form.second(object);
      collider.isFixed = isFixed;
      const Ray ray{{0, 3, 0}, Forward * 5};

      for (const float radius : {0.f, 0.5f}) {
        const auto hit = CastSphere(ray, radius, INFINITY);
        REQUIRE(hit);
        CHECK(hit->collider == &collider);
        CHECK(hit->distance == doctest::Approx(8 - radius).epsilon(1e-4));
        CHECK(Near(hit->point, {0, 3, 8}));
        CHECK(Near(hit->normal, -Forward));
        CHECK(!CastSphere(ray, radius, 7.9f - radius));
        CHECK(!CastSphere({{0, 3, 9}, Forward}, radius, 100));
      }
      CHECK(!CastRay({{2.3f, 3, 0}, Forward}, 100));
      CHECK(CastSphere({{2.3f, 3, 0}, Forward}, 0.5f, 100));
      CHECK(Overlap({0, 3, 7}, 1.1f) == std::vector{&collider});
      CHECK(Overlap({0, 3, 7}, 0.9f).empty());
      CHECK(Near(collider.Nearest({0, 3, -50}), {0, 3, 8}));
    }
}

TEST_CASE("rays against very large boxes are exact") {
  for (const float side : {200.f, 2000.f, 6000.f}) {
    EmptyGame game;
    PlaceBlock({{0, -1, 0}, {}}, {side, 2, side});
    Random random(1);
    float worst = 0;
    for (int i = 0; i < 300; i++) {
      const auto hit =
          CastRay({{random.Real(-0.49f, 0.49f) * side, 1.25f, random.Real(-0.49f, 0.49f) * side}, -Up}, 2);
      worst = std::max(worst, hit ? std::fabs(hit->distance - 1.25f) : INFINITY);
    }
    CHECK(worst < 1e-5f);
  }
}

TEST_CASE("a height field has no cracks and no underside") {
  EmptyGame game;
  const auto height = [](float x, float z) { return 3 * std::sin(x / 9) * std::cos(z / 7); };
  PlaceHeights(101, height);
  Random random(2);
  int missed = 0;
  for (int i = 0; i < 500; i++) {
    const float x = random.Whole(-50, 50) + 0.5f,
                z = random.Whole(-50, 50) + 0.5f;  // a corner of six triangles
    const Vector3 aim{x, height(x, z), z}, from = aim + (Up * 2 + random.InSphere() * (i % 2)) * 400;
    const auto hit = CastRay({from, aim - from}, INFINITY);
    missed += !hit || Distance(hit->point, aim) > 0.01f || hit->normal.y < 0.8f;
  }
  CHECK(missed == 0);
  CHECK(!CastRay({{0, -20, 0}, Up}, 100));
  CHECK(!CastRay({{60, 20, 0}, -Up}, 100));
}

TEST_CASE("casts see what changed in this frame") {
  TestGame game;
  RigidBody& robot = PlaceCrate({50, 0, 0});
  SceneObject& arm = robot.Object().AddChild("arm");
  arm.local.position = Right * 2;
  BoxCollider& hand = arm.Add<BoxCollider>();
  const auto distance = [](const CastFilter& filter = {}) {
    const auto hit = CastRay({{0, 0, -10}, Forward}, 100, filter);
    return hit ? hit->distance : -1;
  };
  CHECK(distance() == -1);
  robot.Object().local.position = Right * -3;
  arm.local.position = Right * 3;
  CHECK(distance() == 9.5f);
  hand.size.z = 3;
  CHECK(distance() == 8.5f);

  Collider* const skipped[] = {&hand};
  CHECK(distance({.skipped = skipped}) == -1);
  CHECK(distance({.skippedBody = &robot}) == -1);
  SUBCASE("layer") {
    arm.layer = Layers::Number("Ignore Raycast");
    CHECK(distance({AllLayers}) == 8.5f);
  }
  SUBCASE("trigger") {
    hand.isTrigger = true;
  }
  SUBCASE("switched off") {
    arm.SetActive(false);
  }
  SUBCASE("attached elsewhere") {
    arm.AttachTo(PlaceCrate({0, 40, 0}).Object(), false);
    CHECK(hand.Body() != &robot);
  }
  CHECK(distance() == -1);
}

TEST_CASE("a ray through many gives them in order, and one that leads nowhere gives nothing") {
  EmptyGame game;
  Collider &far = PlaceBlock({Forward * 9, {}}, {1, 1, 1}), &near = PlaceBlock({Forward * 3, {}}, {1, 1, 1});
  PlaceCrate(Forward * 6);
  const std::vector<Hit> hits = CastRayThrough({{}, Forward}, 20);
  REQUIRE(hits.size() == 3);
  CHECK((hits[0].collider == &near && hits[2].collider == &far));
  CHECK(CastRayAt(far, {{}, Forward}, 20)->distance == 8.5f);
  CHECK(!CastRay({{}, {}}, 20));
  CHECK(!CastRay({{NAN, 0, 0}, Forward}, 20));

  near.Object().local.position.z = 2;
  World::TakeUpChanges();
  CHECK(CastRay({{}, Forward}, 20)->distance == 1.5f);
}
