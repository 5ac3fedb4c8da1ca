/*
 * Writes the wrecks in the world down as sorted lines of text and compares them, to show that a
 * wreck of used pieces equals the first of its kind. Before each wreck that is compared, the robot
 * is switched off and chance is seeded alike, so that leftovers of a former use are what can
 * differ. Other tests use up the pools on purpose: a hull is then taken from a robot that has one,
 * while a dropped gun goes without a piece.
 */
#include <doctest/doctest.h>

#include "base/json.h"
#include "base/random.h"
#include "base/text.h"
#include "catalogue/player_customizables.h"
#include "catalogue/pooled_object.h"
#include "catalogue/turret.h"
#include "catalogue/weapon.h"
#include "items/item_pickup.h"
#include "objects/scene.h"
#include "physics/collider.h"
#include "physics/joint.h"
#include "physics/rigid_body.h"
#include "picture/particles.h"
#include "picture/surroundings.h"
#include "picture/visual.h"
#include "sound/sound_source.h"
#include "support/physics_yard.h"
#include "support/pictures.h"
#include "support/test_fight.h"
#include "support/test_robots.h"
#include "wrecks/destroyed_part.h"
#include "wrecks/pool_manager.h"
#include "wrecks/ragdoll.h"
#include "wrecks/wreck.h"
#include "wrecks/wreck_piece.h"

namespace {
// Gives nothing for a component that is missing or switched off, so a leftover that is not running
// makes no difference between two wrecks.
template <class C>
std::string About(const SceneObject& object) {
  const C* component = object.Find<C>();
  if (!component || !component->IsRunning()) return "";
  return Text(" ", C::ClassName, " ", WriteJson(*component).Dump());
}

// Two decimals let tiny differences of floating point pass: 1.0012 and 1.0008 both read 1.00.
std::string Rounded(Vector3 value) {
  return Text(" ", Fixed(value.x, 2), " ", Fixed(value.y, 2), " ", Fixed(value.z, 2));
}

// All that can be seen, heard or touched of the wrecks in the world, a line for each object.
std::vector<std::string> StateOfWrecks() {
  std::vector<std::string> lines;
  for (const WreckPiece* piece : Scenes::AllOf<WreckPiece>())
    piece->Object().Walk(Which::Active, [&](const SceneObject& object) {
      const Visual* visual = object.Find<Visual>();
      const RigidBody* body = object.Find<RigidBody>();
      const Joint* joint = object.Find<Joint>();
      const Particles* particles = object.Find<Particles>();
      const SoundSource* source = object.Find<SoundSource>();
      if (source && !source->IsPlaying()) return false;  // an idle voice of an earlier clatter
      lines.push_back(Text(object.layer, " ", Rounded(object.Position()), Rounded(object.Ahead()),
                           Rounded(object.WorldScale()), About<BoxCollider>(object),
                           About<RigidBody>(object)));
      std::string& line = lines.back();
      // Unlike the collider and the body, a visual that is switched off is still written down, so
      // a piece left hidden by its last use shows up.
      if (visual)
        line += Text(visual->shape->name, visual->IsRunning(), WriteJson(visual->InFigure()->coat).Dump());
      if (body && body->IsRunning())
        line += Text(Rounded(body->Velocity()), Rounded(body->Spin()), body->IsAsleep());
      if (joint) line += Text("joint ", joint->IsRunning());
      if (particles) line += Text(particles->effect, particles->IsPlaying(), particles->scale);
      if (source) line += Text("plays at ", source->volume);
      if (const Lamp* lamp = object.Find<Lamp>()) line += Text("lights ", lamp->range);
      return false;
    });
  // Reused pieces may be found in another order than new ones; sorting keeps that from counting as
  // a difference.
  std::ranges::sort(lines);
  return lines;
}

// Gives an empty string for equal lists, otherwise the two sizes or the first pair of lines that
// differ. With equal sizes both iterators reach the end together, so the second may be read
// whenever the first may.
std::string Difference(const std::vector<std::string>& a, const std::vector<std::string>& b) {
  if (a.size() != b.size()) return Text(a.size(), " objects or ", b.size());
  const auto [one, other] = std::ranges::mismatch(a, b);
  return one == a.end() ? "" : Text(*one, " or ", *other);
}
}  // namespace

TEST_CASE("a wreck of pieces that were others' before is like the first of its kind") {
  TestGame game;
  const TestDisplay display(64, 36);
  PlaceFloor();
  for (const RobotParts& parts :
       {Robots::Tank, Robots::Alien, Robots::Legs, Robots::Helicopter, Robots::Wings}) {
    Player &robot = PlaceRobot(parts, {{0, 1, 30}}),
           &other = PlaceRobot(parts, {{40, 5, 0}, About(Up, 50)}, HumanTeam);
    // Colour and speed unlike the robot's, so that whatever a piece keeps from this one's wreck
    // shows in the comparison.
    other.paintOutsideRooms = {0.1f, 0.9f, 0.2f, 1};
    other.lastVelocity = {20, 3, 5};
    game.Run(0.2f);
    robot.Object().SetActive(false);  // so that it stays as it is to the last bit
    for (const WreckFate& fate :
         {WreckFate{.burns = true},
          {.explodes = true, .isViolent = true, .burns = true, .explodesAgainAfter = 4}}) {
      std::vector<std::string> first;
      // There are fewer pieces than wrecks, and some are taken from one that still burns.
      for (int wreck = 0; wreck < 3; wreck++) {
        // The same seed gives the same random draws each time, and the state is read before any
        // time has passed.
        Chance().Seed(7);
        BuildWreck(robot, fate);
        const std::vector<std::string> now = StateOfWrecks();
        if (wreck == 0) first = now;
        CAPTURE(wreck);
        CHECK(Difference(first, now) == "");
        game.Run(0.4f);
        for (int i = 0; i < 4; i++)
          BuildWreck(other, {.explodes = i % 2 == 0, .isViolent = true, .burns = true});
        // Rounds 0 and 2 stop after 1 s with pieces still about, round 1 goes on for 16 s until
        // none is left. So round 1 starts from pieces cut off midway, and round 2 from pieces
        // whose wrecks came to their own end.
        game.Run(wreck % 2 ? 16 : 1);
        CHECK(Scenes::AllOf<WreckPiece>().empty() == (wreck % 2 == 1));
        // Whatever is still there is switched off, or StateOfWrecks would count it with the next
        // wreck.
        for (PooledObject* piece : Scenes::AllOf<PooledObject>()) piece->Object().SetActive(false);
      }
    }
    robot.Object().Discard();
    other.Object().Discard();
    game.Run(16);
  }
}

TEST_CASE_FIXTURE(TestGame, "wrecks on the next map are like those on the one before") {
  // The box is 1 high with its middle at -0.5, which puts the ground at 0.
  Put("scenes/Yard",
      R"({"objects": [{"position": [0, -0.5, 0], "components": [{"BoxCollider": {"size": [200, 1, 200]}}]}]})");
  for (const RobotParts& parts : {Robots::Tank, Robots::Legs}) {
    std::vector<std::string> first;
    for (int match = 0; match < 2; match++) {
      Load("Yard");
      Player& robot = PlaceRobot(parts, {{0, 1, 30}});
      Run(0.2f);
      robot.Object().SetActive(false);
      robot.Object().MoveTo(Vector3{0, 1, 30});  // it has fallen a little more or less far
      Chance().Seed(7);
      REQUIRE(BuildWreck(robot, {.explodes = true, .burns = true}));
      if (match == 0) first = StateOfWrecks();
      // In the first match this compares the wreck with itself; the second match is the real test.
      CHECK(Difference(first, StateOfWrecks()) == "");
      Run(2);
    }
  }
}

TEST_CASE_FIXTURE(
    TestGame, "who dies while all pieces are in use gets somebody's, and that one has no wreck any more") {
  PlaceFloor();
  GameObjectPoolManager& pools = GameObjectPoolManager::Current();
  std::vector<Player*> robots;
  // One robot more than there are hulls: with 3 pieces it would be 4 robots, at 0, 12, 24 and 36.
  for (int i = 0; i <= pools.bodyPieces; i++)
    robots.push_back(&PlaceRobot(Robots::Legs, {Right * (12.f * i)}));
  Run(0.2f);
  for (Player* robot : robots) {
    robot->destroyedBody = BuildWreck(*robot, {.explodesAgainAfter = 0.5f});
    robot->destroyedBody->Find<DestroyedPart>()->robot = robot;
  }
  const SceneObject* last = robots.back()->destroyedBody;
  REQUIRE(last);
  // Just one robot refers to the last hull and just one to none: the robbed robot has lost its
  // link instead of sharing the newcomer's wreck.
  CHECK(std::ranges::count(robots, last, [](const Player* robot) { return robot->destroyedBody.Get(); }) ==
        1);
  CHECK(std::ranges::count(robots, nullptr, [](const Player* robot) { return robot->destroyedBody.Get(); }) ==
        1);
  Run(0.1f);
  // Legs that lost their hull must not be dragged after it.
  for (const Joint* joint : Scenes::AllOf<Joint>())
    if (joint->IsRunning())
      CHECK(Distance(joint->Object().Position(), joint->other->Object().Position()) < 3);
  // By now 1.1 s have passed, well over the 0.5 s to the second explosion, so the hull must be
  // gone and the link to it cleared.
  Run(1);
  CHECK(!last->IsActiveInScene());
  CHECK(!robots.back()->destroyedBody);
}

TEST_CASE("what a robot loses lies there for a while, and is there again for the next one") {
  OfflineMatch match({.bots = 2});
  const TestDisplay display(64, 36);
  Player& me = SpawnForFight(match);
  const Weapon& gun = PlayerCustomizables::Get(WeaponType::MachineGun);
  GameObjectPoolManager::TakePiece(gun, {});  // has them made
  const auto drop = [&](std::string id) -> SceneObject& {
    return ItemPickup::Instance
        ->Drop({.part = gun,
                .position = me.Object().Position() + Up * 2,
                .uniqueID = std::move(id),
                .localOnly = true})
        .Object();
  };
  // As many drops as there are pieces, all lying there at once, so the one after them finds none
  // free.
  for (int i = 0; i < GameObjectPoolManager::Current().weaponPieces; i++)
    CHECK(drop(Text(i)).FindBelow<PooledObject>());
  CHECK_MESSAGE(!drop("one more").FindBelow<PooledObject>(), "nobody's gun vanishes for another");
  match.Run(21);
  CHECK(ItemPickup::Instance->droppedItems.empty());
  SceneObject& again = drop("the next");
  CHECK(again.FindBelow<PooledObject>());
  CHECK(again.FindBelow<Visual>()->IsRunning());
}

TEST_CASE_FIXTURE(TestGame, "a part that looks different on some body leaves what it was there") {
  Turret& turret = PlayerCustomizables::Get(TurretType::Mini);
  turret.destroyedObjectPrefab.clear();
  turret.customObjectPrefabs = {{BodyType::Mammoth, "turret_heavy"}, {BodyType::BTR, ""}};
  const auto leaves = [&](BodyType body) {
    SceneObject* piece = GameObjectPoolManager::TakePiece(turret, body);
    return piece ? piece->Find<Visual>()->shape->name : "";
  };
  // Standard has no entry among the custom shapes and gets the turret's usual one.
  CHECK(leaves(BodyType::Standard) == "turret_mini");
  CHECK(leaves(BodyType::Mammoth) == "turret_heavy");
  CHECK(leaves(BodyType::BTR) == "");
}
