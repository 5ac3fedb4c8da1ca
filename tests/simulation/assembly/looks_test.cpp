/*
 * Checks what assembled robots look like and what they cost to draw: triangles against the budget
 * of each level of detail, the surfaces in use, how well parts can be told apart, and how parts
 * make room for one another. The cases on fit dress a robot, run at least one frame and then
 * measure nodes and bounds, often in the space of the turret or the robot, so that the results do
 * not hang on where it stands.
 */
#include <doctest/doctest.h>

#include <map>

#include "assembly/addon_on_vehicle.h"
#include "assembly/customizable_body.h"
#include "assembly/player_customization.h"
#include "catalogue/body.h"
#include "catalogue/player_customizables.h"
#include "catalogue/robot_accessory.h"
#include "objects/scene.h"
#include "picture/finishes.h"
#include "picture/model.h"
#include "picture/visual.h"
#include "robot/team_score.h"
#include "running_gear/movement_part.h"
#include "support/drawn_robots.h"
#include "support/part_looks.h"
#include "support/test_robots.h"

TEST_CASE(
    "the showroom's robots, every body with what it comes with, and what bots draw keep to the triangle "
    "budget") {
  TestGame game;
  game.Load("showroom");
  const auto bodies = PlayerCustomizables::All(CustomizationType::Body);
  for (const PlayerCustomizable* body : bodies) PlaceRobot({.bodyType = BodyType(body->customizationID)});
  for (const RobotParts& parts : RobotsOfBots(60)) PlaceRobot(parts);
  game.Run(game.frameTime);
  // Keeps the loop below from passing on too few robots: 20 come with the showroom, one is placed
  // for each body and 60 are as bots draw them.
  REQUIRE(Scenes::AllOf<Player>().size() == 20 + bodies.size() + 60);
  for (Player* robot : Scenes::AllOf<Player>())
    for (const Detail detail : {NearDetail, MiddleDetail, FarDetail}) {
      INFO(robot->body->objectPrefab, " at level ", detail);
      CHECK(TrianglesOf(*robot, detail) <= TriangleBudget[detail]);
    }
}

TEST_CASE("no robot that the garage allows is over the triangle budget") {
  TestGame game;
  for (const Detail detail : {NearDetail, MiddleDetail, FarDetail}) {
    // Holds the highest count of each body at this level. A body that is not in it yet starts at
    // 0, so a body that HeaviestRobots left out would fail the comparison further down.
    std::map<BodyType, size_t> mostOnBody;
    for (const HeaviestRobot& robot : HeaviestRobots(game, detail)) {
      INFO("level ", detail, ":", robot.parts);
      CHECK(robot.triangles <= TriangleBudget[detail]);
      mostOnBody[robot.body] = std::max(mostOnBody[robot.body], robot.triangles);
    }
    // A robot above its body's bound would show that slots no longer add up.
    for (int number = 0; const RobotParts& parts : RobotsOfBots(200)) {
      // Teams take turns: even numbers are human, odd ones alien, beginning with a human at 0.
      Player& robot = PlaceRobot(parts, {}, number++ % 2 ? AlienTeam : HumanTeam);
      game.Run(game.frameTime);
      CHECK(MostTrianglesOf(robot, detail) <= mostOnBody[parts.bodyType]);
      // Taken away at once, so that 200 robots do not pile up in the scene at each level.
      robot.Object().Discard();
    }
  }
}

TEST_CASE("parts and accessories are made of the surfaces that robots have whole pictures of") {
  const TestGame game;
  const Finishes& finishes = *Finishes::All();
  std::vector<std::string> shapes;
  for (const CustomizationType kind : Enumerators<CustomizationType>())
    for (const PlayerCustomizable* part : PlayerCustomizables::All(kind))
      shapes.push_back(part->objectPrefab);
  for (const RobotAccessory& accessory : RobotAccessory::All()) shapes.push_back(accessory.prefab);
  // The list grows while it is walked, as each model adds the models of its pieces. That is why
  // the loop goes by index and asks for the size each time; iterators would not survive push_back.
  // A model that had itself among its pieces would keep the loop from ending.
  for (size_t i = 0; i < shapes.size(); i++) {
    const Asset<Model> shape = Assets::Find<Model>(shapes[i]);
    // Not each name in the list leads to a model; those without one have no materials to look at.
    if (!shape) continue;
    for (const ModelPiece& piece : shape->pieces) shapes.push_back(piece.model);
    for (const std::string& name : shape->materials) {
      INFO(shape->name, " has ", name);
      // The surfaces with whole pictures come first, so a comparison of numbers is enough: if
      // there were 4 of them, surface 3 would pass and surface 4 fail.
      CHECK(finishes.materials.at(Finishes::IndexIn(finishes.materials, name)).surface <
            int(finishes.wornSurfaces));
    }
  }
}

TEST_CASE("no two parts of a kind look the same at 40 m") {
  struct Row {
    LookKind kind;
    int team;
    int fewestPixels;
  };
  // Each kind has its own bound for how many pixels the two nearest looks must differ in. Weapons
  // are compared within each team, never across teams.
  const Row rows[] = {{LookKind::Weapons, HumanTeam, 70},     {LookKind::Weapons, AlienTeam, 70},
                      {LookKind::Addons, HumanTeam, 60},      {LookKind::Bodies, HumanTeam, 300},
                      {LookKind::Movements, HumanTeam, 200},  {LookKind::Turrets, HumanTeam, 110},
                      {LookKind::Accessories, HumanTeam, 25}, {LookKind::Camos, HumanTeam, 180}};
  PartLooks studio;
  for (const Row& row : rows) {
    const std::vector<PartLook> looks = studio.Of(row.kind, row.team);
    // A pair takes two looks. With fewer there would be no front element to read below.
    REQUIRE(looks.size() > 1);
    // If the most alike pair differs enough, all others do too.
    const LookPair nearest = MostAlikeFirst(looks).front();
    INFO(nearest.one, " and ", nearest.other);
    CHECK(nearest.pixels >= row.fewestPixels);
  }
}

TEST_CASE("nothing of a body stands in the way of a turning barrel") {
  // The barrel sweeps a full circle round the turret's anchor, so Reach is a distance on the
  // ground plane in all directions, and BelowBarrel the height over the anchor that the hull must
  // stay under.
  constexpr float BelowBarrel = 0.17f, Reach = 2;
  TestGame game;
  for (const PlayerCustomizable* body : PlayerCustomizables::All(CustomizationType::Body)) {
    const Asset<Model> model = Assets::Find<Model>(body->objectPrefab);
    const Vector3 turret = model->Anchor("turret")->place.pose.position;
    // Beginning at 0 leaves out what lies below the anchor. With the anchor at 1.0, a corner at
    // 1.1 within reach counts as 0.1 and passes, one at 1.2 does not.
    float highest = 0;
    for (const Vector3 corner : model->Skin(NearDetail).corners)
      if (std::hypot(corner.x - turret.x, corner.z - turret.z) < Reach)
        highest = std::max(highest, corner.y - turret.y);
    INFO(body->objectPrefab);
    CHECK(highest < BelowBarrel);
  }
}

TEST_CASE("of two addons that go to the bow, one stands before the other") {
  TestGame game;
  Player& robot = PlaceRobot({.addons = {AddonType::Claw, AddonType::Shovel}});
  game.Run(game.frameTime);
  // Measured in the robot's own space, where z points forward, so a larger value is nearer to the
  // front.
  const auto ahead = [&](int slot) {
    return robot.Object().ToLocal(robot.GetAddonOnSlot(slot)->spawnedObject->Position()).z;
  };
  CHECK(ahead(1) > ahead(0) + 0.5f);
}

TEST_CASE("a tall addon leans below the guns while they point at it, and stands up again") {
  TestGame game;
  Player& robot = PlaceGarageRobot({.addons = {AddonType::LightSpeed, AddonType::None}});
  game.Run(game.frameTime);
  AddonOnVehicle& slot = *robot.GetAddonOnSlot(0);
  const auto topWithGunsAt = [&](float yaw) {
    // The yaw is set anew ahead of each frame, so that nothing the robot does by itself turns the
    // turret away in between. Each call puts in its own hook before it runs a frame.
    game.beforeFrame = [&] { robot.activeTurret->local.rotation = About(Up, yaw); };
    game.Run(game.frameTime);
    // The top of the addon goes from its own space to the world and from there into the turret's,
    // which gives its height as the guns see it, leaning included.
    const Vector3 tip = slot.spawnedObject->ToWorld(Up * slot.Shape()->Whole()->bounds.high.y);
    return robot.activeTurret->ToLocal(tip).y;
  };
  const float upright = topWithGunsAt(0);
  CHECK(upright > 1);
  // At 150 degrees the guns point at the addon and it has to duck; at -60 they are clear of it
  // again, and it must be back within one percent of its first height.
  CHECK(topWithGunsAt(150) < 0.3f);
  CHECK(topWithGunsAt(-60) == doctest::Approx(upright).epsilon(0.01));
}

TEST_CASE("flanks give way to tracks and legs and come back with wheels; armour hangs outside of tracks") {
  constexpr float OutsideOfTracks = 1.3f;
  TestGame game;
  Player& robot = PlaceGarageRobot();
  // The order matters: wheels come between tracks and legs, so the two flanks have to return after
  // they were hidden, and go once more.
  const std::pair<MovementType, int> flanksWith[] = {
      {MovementType::TripleWheel, 0}, {MovementType::StandardWheels, 2}, {MovementType::Walker, 0}};
  for (const auto& [movement, flanks] : flanksWith) {
    robot.playerCustomization->Fit({.movementType = movement, .addons = {AddonType::Armor01}});
    game.Run(2 * game.frameTime);
    CHECK(std::ranges::count_if(robot.customizableBody->Shape()->Unfold(), [](const Visual* piece) {
            return piece->Object().IsActive() && piece->Object().name.starts_with("body_flank");
          }) == flanks);
    // Armour is set further out by stretching it sideways, so its scale tells whether it hangs
    // outside; only the tracks call for that.
    const bool isOutside = robot.GetAddonOnSlot(0)->spawnedObject->localScale.x > OutsideOfTracks;
    CHECK(isOutside == (movement == MovementType::TripleWheel));
  }
}

TEST_CASE("a rotor's mast stands on the turret's axis, wherever a body has that") {
  TestGame game;
  for (const BodyType body : {BodyType::Standard, BodyType::StandardV2Big}) {
    Player& robot = PlaceGarageRobot({.bodyType = body, .movementType = MovementType::HelicopterHuman});
    game.Run(game.frameTime);
    const Vector3 foot = robot.activeTurret->ToLocal(robot.movementPart->Shape()->Node("mast")->Position());
    // In the turret's space the axis runs through the origin, so what is left of the foot once its
    // height is dropped is the distance from the axis.
    CHECK(Length(OnPlane(foot, Up)) < 0.05f);
    CHECK(foot.y > -0.05f);
  }
}

TEST_CASE("a rotor turns above a gun on the turret's roof, and comes down without it") {
  TestGame game;
  Player& robot = PlaceGarageRobot({.bodyType = BodyType::Mammoth,
                                    .movementType = MovementType::HelicopterHuman,
                                    .turretType = TurretType::Heavy});
  // Looks the node up at each call instead of keeping it, so that the second reading is of the
  // movement part that is there after Fit.
  const auto rotor = [&] { return robot.movementPart->Shape()->Node("rotor_0")->Position().y; };
  const CustomizedPart& gun = *robot.playerCustomization->Slot(CustomizationType::Weapon, 2);
  game.Run(game.frameTime);
  // Without a shape in slot 2 there would be no gun on the roof and nothing for the rotor to
  // clear.
  REQUIRE(gun.Shape());
  const float lifted = rotor();
  CHECK(gun.spawnedObject->ToWorld(gun.Shape()->Whole()->bounds.high).y < lifted);
  robot.playerCustomization->Fit({.bodyType = BodyType::Mammoth,
                                  .movementType = MovementType::HelicopterHuman,
                                  .turretType = TurretType::Square});
  game.Run(game.frameTime);
  CHECK(rotor() < lifted - 0.2f);
}

TEST_CASE("a rotor turns above the tallest addon on every hull") {
  constexpr float BladesBelowHub = 0.03f;
  TestGame game;
  // One robot is refitted for all pairs, so the rotor's height has to follow from hull to hull and
  // addon to addon, not just be right on a new robot.
  Player& robot = PlaceGarageRobot();
  for (const PlayerCustomizable* body : PlayerCustomizables::All(CustomizationType::Body))
    for (const PlayerCustomizable* addon : PlayerCustomizables::All(CustomizationType::Addon)) {
      CAPTURE(body->name);
      CAPTURE(addon->name);
      robot.playerCustomization->Fit({.bodyType = BodyType(body->customizationID),
                                      .movementType = MovementType::HelicopterHuman,
                                      .addons = {AddonType(), AddonType(addon->customizationID)}});
      game.Run(game.frameTime);
      const AddonOnVehicle& slot = *robot.GetAddonOnSlot(1);
      // Some addons show nothing and so have no top to compare.
      if (!slot.Shape() || !slot.Shape()->Whole()) continue;
      const float top = slot.Shape()->Object().ToWorld(slot.Shape()->Whole()->bounds.high).y;
      // The blades hang lower than the hub that is measured: with the hub at 2.5 an addon must end
      // below 2.47.
      CHECK(top < robot.movementPart->Shape()->Node("rotor_0")->Position().y - BladesBelowHub);
    }
}
