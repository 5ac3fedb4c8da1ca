#include "physics/contact.h"

#include "near.h"
#include "objects/component_entry.h"
#include "physics/world.h"
#include "support/physics_yard.h"
#include "support/test_game.h"

class Feeler : public Component, public ContactListener {
  MEMBERS(Feeler);
  std::string felt;
  std::function<void(const Contact&)> whenBegun;

 private:
  void Note(char what) {
    if (!felt.ends_with(what) || what != '=') felt += what;
  }
  void TouchBegan(const Contact& contact) override {
    Note('<');
    if (whenBegun) whenBegun(contact);
  }
  void TouchStayed(const Contact&) override { Note('='); }
  void TouchEnded(const Contact&) override { Note('>'); }
  void TriggerEntered(Collider&, Collider&) override { Note('('); }
  void TriggerLeft(Collider&, Collider&) override { Note(')'); }
};
COMPONENT(Feeler);

TEST_CASE("both sides hear of a touch, each from its own side") {
  for (const bool isHeightField : {false, true}) {
    EmptyGame game;
    Collider& floor = isHeightField
                          ? static_cast<Collider&>(PlaceHeights(9, [](float, float) { return 0.f; }))
                          : PlaceFloor();
    RigidBody& body = PlaceCrate(Up * 2.2f);
    body.mass = 10;
    body.hasGravity = false;
    body.freezesRotation = true;
    SceneObject& foot = body.Object().AddChild("foot");
    foot.local.position = -Up;
    Collider& sole = foot.Add<SphereCollider>();
    Feeler &atBody = body.Object().Add<Feeler>(), &atFloor = floor.Object().Add<Feeler>();
    atBody.whenBegun = [&](const Contact& contact) {
      CHECK((&contact.own == &sole && &contact.other == &floor));
      CHECK(Near(contact.normal, Up));
      CHECK(Near(contact.point, {}, 0.1f));
      CHECK(Near(contact.relativeVelocity, Up * 4));
      CHECK(contact.impulse == doctest::Approx(40).epsilon(0.15));
      body.hasGravity = true;
    };
    atFloor.whenBegun = [&](const Contact& contact) {
      CHECK(Near(contact.normal, -Up));
      CHECK(Near(contact.relativeVelocity, Up * -4));
    };
    body.SetVelocity(Up * -4);
    game.Run(1);
    body.SetVelocity(Up * 8);
    game.Run(0.3f);
    CHECK(atBody.felt == "<=>");
    CHECK(atFloor.felt == "<=>");
  }
}

TEST_CASE("friction and bounce mix as the colliders ask") {
  struct Row {
    SurfaceMix mix;
    float mixed;  // of 0.2 and 0.8
  };
  for (const Row row : {Row{SurfaceMix::Average, 0.5f},
                        {SurfaceMix::Minimum, 0.2f},
                        {SurfaceMix::Multiply, 0.16f},
                        {SurfaceMix::Maximum, 0.8f}}) {
    EmptyGame game;
    Collider& floor = PlaceHeights(60, [](float, float) { return 0.f; });
    floor.friction = floor.bounce = 0.8f;
    RigidBody &sledge = PlaceCrate({0, 0.2f, 0}, {2, 0.4f, 2}), &ball = PlaceCrate({9, 1, 0});
    for (RigidBody* body : {&sledge, &ball}) {
      Collider& collider = *body->Object().Find<Collider>();
      collider.friction = collider.bounce = 0.2f;
      collider.frictionMix = collider.bounceMix = row.mix;
    }
    ball.hasGravity = false;
    ball.freezesRotation = true;
    ball.SetVelocity(Up * -5);
    sledge.SetVelocity(Forward * 10);
    game.Run(1);
    CHECK(Near(sledge.Velocity(), Forward * (10 - 9.8f * row.mixed), 0.4f));
    CHECK(Near(ball.Velocity(), Up * (5 * row.mixed), 0.4f));
  }
}

TEST_CASE("a trigger tells who enters and leaves, and stops nobody") {
  EmptyGame game;
  World::gravity = {};
  Collider& zone = PlaceBlock({{}, About(Up, 45)}, {4, 4, 4});
  zone.isTrigger = true;
  PlaceBlock({}, {1, 1, 1}).Object().local.position.y = -2;  // scenery within it is no news
  RigidBody &through = PlaceCrate(Forward * -6), &beside = PlaceCrate({2.4f, 0, 2.4f});
  Feeler &atZone = zone.Object().Add<Feeler>(), &atThrough = through.Object().Add<Feeler>(),
         &atBeside = beside.Object().Add<Feeler>();
  through.SetVelocity(Forward * 12);
  game.Run(1);
  CHECK(atZone.felt == "()");
  CHECK(atThrough.felt == "()");
  CHECK(atBeside.felt == "");
  CHECK(Near(through.Velocity(), Forward * 12));
}

TEST_CASE("a listener may switch off and destroy what touches") {
  EmptyGame game;
  PlaceFloor();
  RigidBody &mine = PlaceCrate(Up * 0.5f), &other = PlaceCrate(Up * 2);
  mine.Object().Add<Feeler>().whenBegun = [](const Contact& contact) {
    if (contact.other.Body()) contact.own.Object().Discard();
  };
  game.Run(2);
  CHECK(Near(other.Exact().position, Up * 0.5f, 0.05f));
}
