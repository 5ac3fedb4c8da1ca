#include "base/clock.h"
#include "base/random.h"
#include "near.h"
#include "objects/layers.h"
#include "physics/joint.h"
#include "physics/world.h"
#include "support/physics_yard.h"
#include "support/test_game.h"

TEST_CASE("pushes wait for the next step, each by its kind") {
  struct Row {
    PushKind kind;
    float speed, spin;
  };
  for (const Row row : {Row{PushKind::Force, 0.03f, 0.024f},
                        {PushKind::Impulse, 1.5f, 1.2f},
                        {PushKind::Acceleration, 0.06f, 0.12f},
                        {PushKind::VelocityChange, 3, 6}}) {
    EmptyGame game;
    World::gravity = {};
    RigidBody& body = PlaceCrate({5, 0, 0});
    body.mass = 2;
    body.angularDrag = 0;
    body.SetInertia(Vector3{5, 5, 5});
    body.PushAt(Forward * 3, {3, 0, 0}, row.kind);
    CHECK(body.Velocity() == Vector3{});
    World::Step(0.02f);
    World::Step(0.02f);
    CHECK(Near(body.Velocity(), Forward * row.speed, 1e-4f));
    CHECK(Near(body.Spin(), Up * row.spin, 1e-4f));
  }
}

TEST_CASE("drag, the limit of spin, frozen rotation, blasts and values that are no numbers") {
  EmptyGame game;
  World::gravity = {};
  RigidBody& body = PlaceCrate({});
  SUBCASE("drag and limit") {
    body.drag = 5;
    body.SetVelocity(Right * 10);
    body.Twist(Up * 1600, PushKind::VelocityChange);
    World::Step(0.02f);
    CHECK(Near(body.Velocity(), Right * 9));
    CHECK(Near(body.Spin(), Up * 7));
  }
  SUBCASE("a blast fades with the distance to the skin") {
    body.freezesRotation = true;
    body.Blast(8, {-3, 0, 0}, 10, 0, PushKind::Impulse);
    body.Blast(8, {0, 20, 0}, 10, 0, PushKind::Impulse);
    body.Twist(Up, PushKind::Impulse);
    World::Step(0.02f);
    CHECK(Near(body.Velocity(), Right * 6));
    CHECK(body.Spin() == Vector3{});
  }
  SUBCASE("no number") {
    body.SetVelocity({NAN, 0, 0});
    body.Push({0, INFINITY, 0});
    body.Object().local.position.z = NAN;
    World::Step(0.02f);
    CHECK(Near(body.Object().Position(), {}));
  }
}

TEST_CASE("a rotation move waits and keeps the origin; a moved object takes its body along at once") {
  EmptyGame game;
  World::gravity = {};
  RigidBody& body = PlaceCrate({1, 2, 3});
  body.SetCentreOfMass(Forward * 2);
  body.TurnTo(About(Up, 90));
  CHECK(body.Exact().rotation == Rotation{});
  CHECK(Near(body.NextRotation() * Forward, Right));
  World::Step(0.02f);
  CHECK(Near(body.Object().Position(), {1, 2, 3}));
  CHECK(Near(body.WorldCentreOfMass(), {3, 2, 3}));

  body.Object().MoveTo(Up * 50);
  CHECK(body.Exact().position == Up * 50);
  World::Step(0.02f);
  CHECK(Near(body.Object().Position(), Up * 50));
}

TEST_CASE("an interpolated body is shown evenly, and a body below it goes its own way") {
  EmptyGame game;
  game.frameTime = 1 / 120.f;
  World::gravity = {};
  RigidBody &inner = PlaceCrate(Up * 5), &outer = PlaceCrate({});
  inner.Object().AttachTo(outer.Object());
  outer.isInterpolated = true;
  outer.SetVelocity(Right * 12);
  game.Run(0.1f);
  for (int frame = 0; frame < 20; frame++) {
    const Vector3 before = outer.Object().Position();
    game.Run(game.frameTime);
    CHECK(Near(outer.Object().Position() - before, Right * 0.1f));
    CHECK(outer.Exact().position.x >= outer.Object().Position().x);
  }
  CHECK(Near(inner.Object().Position(), Up * 5));
}

TEST_CASE("nothing tunnels, however fast") {
  for (const std::string ground : {"heights", "mesh", "thin box"})
    for (const float speed : {20.f, 60.f, 250.f}) {
      INFO(ground, " at ", speed);
      EmptyGame game;
      if (ground == "heights")
        PlaceHeights(200, [](float x, float z) { return 0.3f * std::sin(x) * std::sin(z); });
      if (ground == "thin box") PlaceBlock({}, {200, 0.05f, 200});
      if (ground == "mesh") {
        SceneObject& slab = Scenes::Active().Add("slab");
        slab.localScale = {200, 0.05f, 200};
        slab.Add<ShapeCollider>().shape = CubeMesh();
      }
      Random random(3);
      std::vector<RigidBody*> bodies;
      for (int i = 0; i < 16; i++) {
        const Vector3 size = i % 2 ? Vector3{1.8f, 0.8f, 3.6f} : Vector3{0.2f, 0.2f, 0.2f};
        bodies.push_back(&PlaceCrate({i * 6.f - 48, random.Real(4, 9), 0}, size));
        bodies.back()->Object().TurnTo(Euler(random.InSphere() * 180));
        bodies.back()->SetVelocity(Up * -speed);
      }
      game.Run(0.8f);
      CHECK(std::ranges::count_if(bodies, [](RigidBody* body) { return body->Exact().position.y < -0.3f; }) ==
            0);
    }
}

TEST_CASE("a body falls asleep on its support and falls when that goes") {
  TestGame game;
  BoxCollider& floor = PlaceFloor();
  RigidBody& body = PlaceCrate(Up);
  game.Run(4);
  CHECK(body.IsAsleep());
  CHECK(Near(body.Exact().position, Up * 0.5f, 0.02f));
  Collider& own = *body.Object().Find<Collider>();
  SUBCASE("switched off") {
    floor.SetEnabled(false);
  }
  SUBCASE("destroyed") {
    floor.Object().Destroy();
  }
  SUBCASE("ignored") {
    floor.Ignore(own);
  }
  SUBCASE("another layer") {
    body.Object().layer = Layers::Number("Water");
  }
  SUBCASE("a mere hit box") {
    own.isHitBox = true;
  }
  SUBCASE("no detection") {
    body.detectsCollisions = false;
  }
  game.Run(1);
  CHECK(body.Exact().position.y < -3);
}

TEST_CASE("heavy boxes that tumble over rough ground come to rest") {
  EmptyGame game;
  PlaceHeights(200, [](float x, float z) {
    return std::sin(1.3f * x) * std::cos(0.9f * z) + std::sin(0.37f * x + 0.61f * z);
  });
  std::vector<RigidBody*> boxes;
  Random random(7);
  for (float x = -70; x <= 70; x += 20)
    for (float z = -70; z <= 70; z += 20) {
      boxes.push_back(&PlaceCrate({x, 10, z}, {2.2f, 1.3f, 3.4f}));
      boxes.back()->SetSpin(random.InSphere() * 4);
      boxes.back()->SetVelocity({random.Real(-8, 8), 0, random.Real(-8, 8)});
    }
  game.Run(12);
  CHECK(std::ranges::count_if(boxes, [](const RigidBody* box) { return !box->IsAsleep(); }) <= 5);
}

TEST_CASE("a body stands on whichever of its colliders meets the ground, as they move and change") {
  TestGame game;
  PlaceHeights(20, [](float, float) { return 0.f; });
  RigidBody& body = PlaceCrate(Up * 3);
  body.freezesRotation = true;
  SceneObject& foot = body.Object().AddChild("foot");
  foot.local.position = -Up;
  foot.Add<ShapeCollider>().shape = CubeHull();
  const auto restsAt = [&](float height) {
    game.Run(1.5f);
    return Near(body.Exact().position, Up * height, 0.06f);
  };
  CHECK(restsAt(1.5f));
  foot.local.position = Up * -0.6f;
  CHECK(restsAt(1.1f));
  foot.localScale = {1, 0.4f, 1};
  CHECK(restsAt(0.8f));
  foot.layer = Layers::Number("OnlyBotCollision");
  CHECK(restsAt(0.5f));
}

TEST_CASE("a kinematic body moves in the next step and carries its load") {
  EmptyGame game;
  RigidBody &lift = PlaceCrate({}, {6, 1, 6}), &load = PlaceCrate(Up);
  lift.isKinematic = true;
  game.Run(3);
  for (int step = 1; step <= 100; step++) {
    lift.MoveTo(Vector3{1, 1, 0} * (0.02f * step));
    World::Step(0.02f);
  }
  CHECK(Near(lift.Object().Position(), {2, 2, 0}));
  CHECK(Near(load.Object().Position(), {1.95f, 3, 0}, 0.1f));
}

TEST_CASE("a joint holds its anchor and its limits, and lets go with the other body") {
  EmptyGame game;
  RigidBody &post = PlaceCrate({}), &arm = PlaceCrate(Forward * 2);
  post.isKinematic = true;
  Joint& joint = arm.Object().Add<Joint>();
  joint.other = post;
  joint.anchor = Forward * -2;
  joint.lowest = -10;
  joint.highest = 30;
  game.Run(2);
  CHECK(Near(arm.Exact().position, About(Right, 30) * Forward * 2, 0.05f));
  post.Object().Destroy();
  game.Run(1);
  CHECK(arm.Exact().position.y < -4);
}

TEST_CASE("a small fast body strikes one that flees, and one that merely follows is not held back") {
  EmptyGame game;
  World::gravity = {};
  RigidBody& leader = PlaceCrate(Forward * 10, {2, 2, 0.6f});
  RigidBody& chaser = PlaceCrate(Forward * 9.4f, {0.2f, 0.2f, 0.2f});
  leader.mass = 1000;
  leader.SetVelocity(Forward * 40);
  chaser.SetVelocity(Forward * 40);
  const auto gapAfterAWhile = [&] {
    game.Run(0.5f);
    return leader.Exact().position.z - chaser.Exact().position.z;
  };
  CHECK(gapAfterAWhile() == doctest::Approx(0.6).epsilon(0.001));
  chaser.SetVelocity(Forward * 200);
  CHECK(gapAfterAWhile() > 0.3f);
  CHECK(chaser.Velocity().z < 45);
}

TEST_CASE("a wedge rests on its slanted face, in which the middle of its bounds lies") {
  EmptyGame game;
  PlaceFloor();
  const Vector3 corners[] = {{0, 0, -1}, {2, 0, -1}, {0, 2, -1}, {0, 0, 1}, {2, 0, 1}, {0, 2, 1}};
  SceneObject& wedge = Scenes::Active().Add("wedge");
  wedge.local = {Up * 3, About(Forward, -135)};
  wedge.Add<ShapeCollider>().shape = CollisionShape::HullOf(corners);
  RigidBody& body = wedge.Add<RigidBody>();
  game.Run(4);
  CHECK(body.IsAsleep());
  CHECK(std::fabs(wedge.Position().y - std::sqrt(2.f)) < 0.03f);
}

TEST_CASE("a scene may have its world stepped by hand, and what is left of a frame counts in the next one") {
  EmptyGame game;
  game.Put("scenes/ByHand", R"({"objects": [{"name": "Steps", "components": [{"PhysicsManager": {}}]}]})");
  game.Load("ByHand");
  Clock::SetStepTime(0.02f);
  World::gravity = Right * 10;
  const RigidBody& body = PlaceCrate({});
  game.frameTime = 0.05f;
  game.Run(0.05f);
  CHECK(body.Velocity().x == doctest::Approx(0.4f));
  game.Run(0.05f);
  CHECK(body.Velocity().x == doctest::Approx(1));
  game.Put("scenes/Usual", "{}");
  game.Load("Usual");
  CHECK(World::stepsByItself);
}
