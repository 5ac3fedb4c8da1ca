/*
 * Checks how parts get into a robot's slots and out again, and what hangs on them: guns,
 * ornaments, effects, colliders and whether the robot is drawn. SetCustomization changes one slot
 * and Fit a whole set; the cases then look at the objects that result. Catalogue entries are
 * shared, so a case that edits one does it before the part is fitted. Some results must hold as
 * soon as the call returns, others only after a frame, and a game.Run between the two marks which
 * is meant.
 */
#include <doctest/doctest.h>

#include "assembly/accessory_on_bot.h"
#include "assembly/addon_on_vehicle.h"
#include "assembly/customizable_body.h"
#include "assembly/customizable_camo.h"
#include "assembly/instantiation_pool.h"
#include "assembly/player_customization.h"
#include "assembly/player_part_collider.h"
#include "assembly/vehicle_body_references.h"
#include "base/text.h"
#include "catalogue/addon.h"
#include "catalogue/body.h"
#include "catalogue/player_customizables.h"
#include "catalogue/turret.h"
#include "catalogue/weapon.h"
#include "objects/scene.h"
#include "physics/cast.h"
#include "physics/collider.h"
#include "picture/camera.h"
#include "picture/particles.h"
#include "picture/ribbons.h"
#include "picture/visual.h"
#include "running_gear/movement_part.h"
#include "support/logged_warnings.h"
#include "support/test_game.h"
#include "support/test_robots.h"
#include "weapons/guns/car_gun.h"

TEST_CASE("a robot outside any room is whole and alive after one frame") {
  TestGame game;
  Player& robot = PlaceOwnRobot(Robots::Tank, {{5, 0, 0}, {}});
  game.Run(0.05f);
  CHECK(Player::LocalPlayer == &robot);
  CHECK(robot.body->TypeOfBody == BodyType::Mammoth);
  CHECK(robot.health == robot.maxHealthCached);
  CHECK(robot.renderersShown);
  CHECK(robot.centerPosition.x == doctest::Approx(5).epsilon(0.01));
  // A muzzle above the centre shows that body, turret and gun were stacked up and not left at one
  // point.
  CHECK(robot.ActiveCarGun()->MuzzlePosition().y > robot.centerPosition.y);
}

TEST_CASE("every part of the catalogue can be fitted, and all that it names is there") {
  TestGame game;
  // Set up before the robot, so that warnings about its first parts count as well.
  LoggedWarnings warnings;
  Player& robot = PlaceGarageRobot();
  for (int kind = 0; kind < CustomizationTypeCount; kind++)
    for (const PlayerCustomizable* part : PlayerCustomizables::All(CustomizationType(kind))) {
      robot.playerCustomization->SetCustomization(*part, 0);
      game.Run(game.frameTime);
      // Compares addresses: the slot must point at the catalogue's own entry, not at a part that
      // merely resembles it.
      CHECK(robot.playerCustomization->Slot(part->customizationType)->playerCustomizable == part);
    }
  CHECK(!warnings.Name("there is no"));
}

TEST_CASE(
    "a stand lifts turret and rotor for as long as it is worn, and a spare mount draws the camera to it") {
  TestGame game;
  Player& robot = PlaceGarageRobot(Robots::Helicopter);
  game.Run(game.frameTime);
  // Taken as a copy, since the member itself changes with the stand.
  const Vector3 usual = robot.activeTurretDefaultPosition;
  // The node may be kept through the addon changes below, as the movement part that it belongs to
  // stays on. Its last use comes before the body is changed.
  const SceneObject& mast = *robot.movementPart->Shape()->Node("mast");
  const float usualMast = mast.Position().y;
  robot.playerCustomization->SetCustomization(PlayerCustomizables::Get(AddonType::SuperZoom), 0);
  // No frame has run since the stand was fitted, so turret and mast have to move within the call.
  CHECK(Distance(robot.activeTurretDefaultPosition, usual + Up * .25f) < .01f);
  CHECK(mast.Position().y > usualMast + .1f);
  robot.playerCustomization->SetCustomization(PlayerCustomizables::Get(AddonType::None), 0);
  CHECK(mast.Position().y == doctest::Approx(usualMast));
  // Compared exactly: taking the stand off must bring back the old position itself, without a rest
  // from adding and subtracting.
  CHECK(robot.activeTurretDefaultPosition == usual);
  // With a single mount the average is the turret's own position. The body fitted next has a spare
  // mount further ahead, which pulls the average forward by more than half a unit.
  CHECK(robot.AverageTurretPosition() == robot.activeTurret->Position());
  robot.playerCustomization->SetCustomization(PlayerCustomizables::Get(BodyType::StandardV3), 0);
  CHECK(robot.AverageTurretPosition().z > robot.activeTurret->Position().z + .5f);
}

static size_t CountObjects(SceneObject& root) {
  size_t count = 0;
  // The visitor answers false each time, as the count is at least 1 after the increment, and so
  // the walk goes on to the last object.
  root.Walk(Which::InactiveToo, [&](SceneObject&) { return ++count == 0; });
  return count;
}

TEST_CASE("every movement part fitted after every other leaves nothing behind") {
  TestGame game;
  Player& robot = PlaceGarageRobot();
  const auto fit = [&](const PlayerCustomizable* part) {
    robot.playerCustomization->SetCustomization(*part, 0);
    // Completes the change of parts by a call, so that not each pair needs a frame of its own.
    robot.FinishAssembly();
  };
  const auto movements = PlayerCustomizables::All(CustomizationType::Movement);
  for (const PlayerCustomizable* part : movements) fit(part);  // the hull is split into its pieces only once
  for (const PlayerCustomizable* second : movements) {
    // The first pair that ends in this part sets the number of objects, and all others that end in
    // it must match. With 3 parts that makes 9 pairs against 3 numbers. An object left over from
    // the part before would raise the count.
    std::optional<size_t> objects;
    for (const PlayerCustomizable* first : movements) {
      INFO(first->name, " then ", second->name);
      fit(first);
      fit(second);
      if (!objects) objects = CountObjects(robot.Object());
      CHECK(CountObjects(robot.Object()) == *objects);
      // Legs do without the hull's world collider. It has to be switched back on when something
      // else follows them, hence the check after each pair.
      CHECK(robot.vehicleBodyReferences->worldCollider->IsEnabled() == !robot.HasLegs());
    }
    game.Run(game.frameTime);
  }
}

TEST_CASE("a part that looks different on some body changes with the body") {
  TestGame game;
  Player& robot = PlaceGarageRobot();
  PlayerCustomizable& gun = PlayerCustomizables::Get(WeaponType::MachineGun);
  // Set before the gun is fitted. The entry lists only the bodies with a look of their own; on
  // others the usual prefab applies.
  gun.customObjectPrefabs = {{BodyType::Mammoth, "weapon_minigun"}, {BodyType::BTR, ""}};
  robot.playerCustomization->SetCustomization(gun, 0);
  // A usual look follows each special one, so the test also sees that the special one is given up
  // again.
  for (const auto& [body, shape] : {std::pair{BodyType::Mammoth, "weapon_minigun"},
                                    {BodyType::Standard, "weapon_machine_gun"},
                                    {BodyType::BTR, ""},
                                    {BodyType::StandardV2, "weapon_machine_gun"}}) {
    // Only the body is changed. The gun is not fitted again and has to notice by itself.
    robot.playerCustomization->SetCustomization(PlayerCustomizables::Get(body), 0);
    game.Run(game.frameTime);
    // A gun may have no shape on a body, so this can be null and is tested before the name is
    // read.
    const Visual* seen = robot.carGuns[0]->Shape();
    CHECK((seen ? seen->Whole()->name : "") == shape);
  }
}

TEST_CASE("a part stands on a body as its row for that says, and as usual on the next") {
  TestGame game;
  Player& robot = PlaceGarageRobot();
  PlayerCustomizable& radar = PlayerCustomizables::Get(AddonType::Radar);
  // One row for one body: twice the size and 0.2 higher on the Mammoth. The next body has no row,
  // so scale 1 and height 0 must come back.
  radar.customPlacements = {{.bodyType = BodyType::Mammoth, .offset = Up * 0.2f, .scale = 2}};
  robot.playerCustomization->SetCustomization(radar, 0);
  for (const auto& [body, scale, height] :
       {std::tuple{BodyType::Mammoth, 2.f, 0.2f}, {BodyType::Standard, 1.f, 0.f}}) {
    robot.playerCustomization->SetCustomization(PlayerCustomizables::Get(body), 0);
    // Fetched again after each change of body, for the addon's object may be another one by then.
    const SceneObject& object = *robot.GetAddonOnSlot(0)->spawnedObject;
    CHECK(object.localScale.x == doctest::Approx(scale));
    CHECK(object.local.position.y == doctest::Approx(height));
  }
}

TEST_CASE("guns and accessories follow the turret through changes of turret and body") {
  TestGame game;
  // Placed away from the origin and turned by 70 degrees, so that mixing up local and world space
  // would show in the distances and angles below.
  Player& robot = PlaceRobot({.bodyType = BodyType::Mammoth, .turretType = TurretType::Heavy},
                             {{300, 20, -80}, About(Up, 70)});
  PlayerCustomization& parts = *robot.playerCustomization;
  // Two ornaments, number 0 on the turret and number 1 on the gun, to be followed separately.
  parts.accessoryInfos = {
      {{1, Up, {}, 1, CustomizationType::Turret}, {1, Up, {}, 1, CustomizationType::Weapon}}};
  parts.RefreshAccessories(true);
  // Kept to show later that the gun is moved over to the new turret and not made again.
  const SceneObject* gun = robot.carGuns[0]->spawnedObject;
  CHECK(robot.carGuns[2]->enabledForUse);
  // Fitting what is already worn reports that nothing was changed.
  CHECK(!parts.Slot(CustomizationType::Turret)->SetCustomization(*robot.turret));

  parts.SetCustomization(PlayerCustomizables::Get(TurretType::Mini), 0);
  parts.SetCustomization(PlayerCustomizables::Get(BodyType::Buggy), 0);
  robot.activeTurret->local.rotation = About(Up, 90);
  game.Run(game.frameTime);
  CHECK(robot.carGuns[0]->spawnedObject == gun);
  CHECK(Distance(gun->Position(),
                 parts.Slot(CustomizationType::Turret)->Shape()->Node("guns_0")->Position()) < 0.01f);
  // With the turret turned by 90 degrees, the gun's forward direction has to be the robot's
  // sideways one.
  CHECK(Angle(gun->Ahead(), robot.Object().Aside()) < 1);
  const CustomizedPart& turret = *parts.Slot(CustomizationType::Turret);
  // The ornament was stored 1 above the turret's origin, yet it must rest on top of the Mini's
  // shape, however high that is.
  CHECK(Distance(parts.spawnedAccessories[0]->Object().Position(),
                 turret.Object().ToWorld(Up * turret.Shape()->Whole()->bounds.high.y)) < 0.02f);
  // A target 10 to the side and 5 up asks for a tilt of about 27 degrees, so more than 20 proves
  // that the gun did rise, with a second to do it in.
  robot.gunTarget = gun->Position() + robot.Object().Aside() * 10 + Up * 5;
  game.Run(1);
  CHECK(Angle(gun->Above(), Up) > 20);
  // The second ornament has to tip with the gun and not just stay at its place.
  CHECK(Angle(gun->Above(), parts.spawnedAccessories[1]->Object().Above()) < 1);
  CHECK(!robot.carGuns[2]->enabledForUse);
  // The third gun's object is kept but switched off, as it may be needed again with another
  // turret.
  CHECK(!robot.carGuns[2]->spawnedObject->IsActive());

  // A turret that is too heavy for the body brings no third gun, whichever came first.
  parts.SetCustomization(PlayerCustomizables::Get(TurretType::Heavy), 0);
  CHECK(!robot.carGuns[2]->enabledForUse);
  // The turret was there first and is not fitted again; the change of body alone must bring the
  // third gun, and the next one take it away.
  parts.SetCustomization(PlayerCustomizables::Get(BodyType::Mammoth), 0);
  CHECK(robot.carGuns[2]->enabledForUse);
  parts.SetCustomization(PlayerCustomizables::Get(BodyType::Bot), 0);
  CHECK(!robot.carGuns[2]->enabledForUse);
}

TEST_CASE("an ornament goes with the part that it stands on, and comes back with it") {
  // The index under which the lid's health is kept. It has to stand for the same piece as the name
  // "lid" below.
  constexpr int Lid = 20;
  TestGame game;
  for (const PlayerCustomizable* body : PlayerCustomizables::All(CustomizationType::Body)) {
    INFO(body->name);
    Player& robot = PlaceRobot({.bodyType = BodyType(body->customizationID), .addons = {AddonType::Radar}},
                               {{300, 20, -80}, Euler({20, 70, 0})});
    PlayerCustomization& parts = *robot.playerCustomization;
    const SceneObject& hull = parts.Slot(CustomizationType::Body)->Object();
    const Visual& lid = *robot.vehicleBodyReferences->Piece("lid");
    // Ornaments are stored in the space of the part that they stand on, so the lid's corners are
    // taken to the world and from there into the hull's space.
    const Vector3 top = hull.ToLocal(lid.Object().ToWorld(Up * lid.shape->bounds.high.y));
    const Vector3 edge = hull.ToLocal(lid.Object().ToWorld(Right * lid.shape->bounds.high.x));
    // Number 0 stands on top of the lid, 1 at its edge, 2 half a unit further ahead on the rest of
    // the hull, and 3 on the addon. All but the last name the body as their part, so that 0 and 1
    // go with the lid has to come from where they stand.
    parts.accessoryInfos = {{{1, top, {}, 1, CustomizationType::Body, 0},
                             {1, edge, {}, 1, CustomizationType::Body, 0},
                             {1, top + Forward / 2, {}, 1, CustomizationType::Body, 0},
                             {1, Up, {}, 1, CustomizationType::Addon, 0}}};
    // Runs a frame and then lists the numbers of the ornaments that can be seen: "23" means that 0
    // and 1 are hidden. An ornament under an inactive parent counts as hidden too.
    const auto shown = [&] {
      game.Run(game.frameTime);
      std::string places;
      for (int i = 0; i < 4; i++) {
        const AccessoryOnBot* ornament = parts.spawnedAccessories[i];
        if (ornament && ornament->Object().IsActiveInScene()) places += std::to_string(i);
      }
      return places;
    };
    // Only a flag; the ornaments are made in the frame that shown runs.
    robot.refreshAccessories = true;
    CHECK(shown() == "0123");
    CHECK(Distance(parts.spawnedAccessories[0]->Object().Position(), hull.ToWorld(top)) < 0.01f);
    // At health 0 the lid is off and takes its two ornaments along. The 80 further down brings it
    // and them back.
    robot.TakePartHealth(Lid, 0, true);
    CHECK(shown() == "23");
    parts.SetCustomization(PlayerCustomizables::Get(AddonType::None), 0);
    CHECK(shown() == "2");
    robot.TakePartHealth(Lid, 80, true);
    parts.SetCustomization(PlayerCustomizables::Get(AddonType::Radar), 0);
    CHECK(shown() == "0123");
    robot.Object().Discard();
  }
}

TEST_CASE("a shot finds the part that it hits, and a plough makes the robot longer") {
  TestGame game;
  Player& robot = PlaceRobot({.addons = {AddonType::None, AddonType::Shovel}});
  game.Run(game.frameTime);
  // Shoots from 10 units out on the given side through the target and gives the index of the first
  // part in the way. A miss and a hit on something else both give -100, so neither is taken for a
  // part.
  const auto partAt = [&](Vector3 target, Vector3 from) {
    const auto hit = CastRay({target + from * 10, -from}, 20, {.layers = Layers::Mask({"NonLocalPlayer"})});
    const PlayerPartCollider* part = hit ? hit->collider->Object().Find<PlayerPartCollider>() : nullptr;
    return part && part->player == &robot ? part->partIndex : -100;
  };
  const Vector3 hull = robot.bodyCenter->Position();
  CHECK(partAt(hull + Up * 0.2f, Right) == HullPart);
  // The same point as for the hull, give or take a little height, but seen from behind, where the
  // engine is in front of it.
  CHECK(partAt(hull, -Forward) == EnginePart);
  CHECK(partAt(robot.activeTurret->Position(), Up) == TurretPart);
  CHECK(partAt(robot.carGuns[0]->Object().Position(), Right) == FirstGunPart);
  // The shovel sits in addon slot 1, hence the index one past the first addon's.
  CHECK(partAt(robot.vehicleBodyReferences->Node("front")->Position(), Forward) == FirstAddonPart + 1);
  CHECK(robot.dimensionsCached.z > robot.body->vehicleDimensions.z + 0.3f);
}

TEST_CASE("dressing twice leaves one set of effects, on a new body too") {
  TestGame game;
  Player& robot =
      PlaceRobot({.camo = CamoType::Scorpion, .effect = EffectType::GreenFlames, .trail = TrailType::Rainbow},
                 {}, AlienTeam);
  // Counts the stings by the name of their shape, to tell them from all the other visuals on the
  // robot.
  const auto stings = [&] {
    return std::ranges::count_if(robot.Object().AllBelow<Visual>(), [](const Visual* visual) {
      return visual->shape && visual->shape->name == "camo_sting";
    });
  };
  CHECK(robot.figure->coat.paint == "alien");
  // Placing the robot has dressed it once already. This second time has to replace the ribbon and
  // the sting and not add to them.
  robot.customizableCamo->ApplyCamo();
  CHECK(robot.Object().AllBelow<TrailRibbon>().size() == 1);
  CHECK(stings() == 1);
  robot.playerCustomization->SetCustomization(PlayerCustomizables::Get(BodyType::BTR), 0);
  game.Run(0.05f);
  // The paint changes with the new body, while trail, sting and flames have to move over to it.
  CHECK(robot.figure->coat.paint == "earth");
  CHECK(robot.Object().AllBelow<TrailRibbon>().size() == 1);
  CHECK(stings() == 1);
  CHECK(robot.engine->At("effect_green_flames"));
}

TEST_CASE("a bought effect finds all its places at once, on whatever the robot moves with") {
  TestGame game;
  Player& robot = PlaceRobot();
  // Inactive ones are counted too, since a fire may be in place without burning at the moment.
  const auto fires = [&] {
    return std::ranges::count_if(robot.Object().AllBelow<Particles>(Which::InactiveToo),
                                 [](const Particles* one) { return one->effect == "effect_burning_tire"; });
  };
  for (const MovementType movement : Enumerators<MovementType>()) {
    INFO(std::string(NameOf(movement)));
    robot.playerCustomization->Fit({.movementType = movement, .effect = EffectType::BurningTires});
    // Counted before any frame has run. Dressing again must give the same number: more would mean
    // doubles, fewer or more alike that the first time did not find the right places.
    const auto atOnce = fires();
    CHECK(atOnce > 1);
    robot.customizableCamo->ApplyCamo();
    CHECK(fires() == atOnce);
  }
}

TEST_CASE("a robot behind a wall is not drawn, new parts included, until some of it shows") {
  TestGame game;
  Player& robot = PlaceRobot(Robots::Assault, {{0, 0, 40}, {}});
  SceneObject &eye = Scenes::Active().Add("Camera"), &wall = Scenes::Active().Add("Wall"),
              &floor = Scenes::Active().Add("Floor");
  eye.local.position = Up * 2;
  eye.Add<Camera>();
  floor.local.position = Up * -0.5f;
  floor.Add<BoxCollider>().size = {100, 1, 100};
  wall.local.position = {0, 0, 30};
  BoxCollider& solid = wall.Add<BoxCollider>();
  // Covers heights from -5 to 5, which hides the robot 10 units behind it from an eye at height 2.
  solid.size = {20, 10, 1};
  // Hiding takes a while: after 0.2 s the robot is still drawn, after 0.6 s in all it no longer
  // is.
  game.Run(0.2f);
  CHECK(robot.renderersShown);
  game.Run(0.4f);
  CHECK(!robot.renderersShown);
  // The gun is changed while the robot is hidden. Its new visual must not start out drawn, so the
  // bounds have to be empty.
  robot.carGuns[0]->SetWeaponType(WeaponType::Sniper);
  game.Run(game.frameTime);
  CHECK(robot.figure->Bounds().IsEmpty());

  // The wall now ends at 1.5. A line from the eye at 2 over that edge, 30 units away, has come
  // down to about 1.3 at the robot's 40, and what stands higher can be seen.
  solid.size.y = 3;  // hides its middle, but not its turret
  game.Run(0.1f);
  CHECK(robot.renderersShown);
  // The gun that was fitted behind the wall has to come on with the rest.
  CHECK(robot.carGuns[0]->Shape()->IsRunning());
}

TEST_CASE_FIXTURE(TestGame, "a robot of parts that were made in advance is like any other") {
  constexpr int Copies = 4;
  // Has to come before the first robot, or there would be no parts made in advance to take.
  GameObjectInstantiationPool::FillPools();
  std::vector<std::map<std::string, int>> robots;
  for (int number = 0; number <= Copies; number++) {
    Player& robot = PlaceRobot(Robots::Tank);
    Run(0.2f);
    // The reference holds until the next emplace_back, so it is used within this round only.
    std::map<std::string, int>& objects = robots.emplace_back();
    robot.Object().Walk(Which::InactiveToo, [&](const SceneObject& object) {
      // Counts objects by name, layer and activity together, so a stored part that comes back
      // switched off or on the wrong layer shows up as a difference, just like a missing one.
      objects[Text(object.name, " ", object.layer, " ", object.IsActiveInScene())]++;
      return false;
    });
    robot.Object().Discard();
  }
  // The very first one is noticed by its gear, and has more.
  CHECK(robots[1] == robots.back());
}
