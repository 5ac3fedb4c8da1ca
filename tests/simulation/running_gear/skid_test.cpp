/*
 * Drives robots over ground of a given name and kind and looks at what the wheels leave behind:
 * Decals for marks, Particles for dust. Later tests lay marks by hand, without a robot, and ask
 * which kind of ground a place, a map or a model has. Marks stay in the scene, so tests that judge
 * a stretch of driving first discard the older ones.
 */
#include <doctest/doctest.h>

#include "input/pilot.h"
#include "physics/solid_landscape.h"
#include "picture/model.h"
#include "picture/particles.h"
#include "robot/simple_car_controller.h"
#include "running_gear/movement_part.h"
#include "running_gear/wheel.h"
#include "running_gear/wheel_skid.h"
#include "support/physics_yard.h"
#include "watched_drive.h"

namespace {
void StartOn(WatchedDrive& drive, const std::string& name, const std::string& kind, const RobotParts& parts) {
  // The block is 10 thick with its centre at -5, which puts its top at height 0. Name and tag are
  // given before the drive starts, so the wheels meet no other ground.
  SceneObject& floor = PlaceBlock({Up * -5, {}}, {1000, 10, 1000}).Object();
  floor.name = name;
  floor.tag = kind;
  drive.Start(parts);
}
}  // namespace

TEST_CASE("marks are left by drifting on terrain and by any driving in snow; dust rises either way") {
  struct Row {
    std::string floor, kind;
    RobotParts parts;
    bool drifts, marks;
  };
  for (const Row& row :
       {Row{"Ground", "sand", Robots::Scout, false, false}, Row{"Ground", "sand", Robots::Scout, true, true},
        Row{"Ground", "snow", Robots::Scout, false, true}, Row{"Roof", "sand", Robots::Scout, true, false},
        Row{"Ground", "snow", Robots::Hover, true, false}}) {
    WatchedDrive drive;
    StartOn(drive, row.floor, row.kind, row.parts);
    INFO(row.floor, " of ", row.kind, ", drifting: ", row.drifts);
    drive.Hold({0, 1}, 2);
    // Removes what the first 2 s left, so that the check below speaks of the next 0.4 s alone.
    for (Decals* ofTheStart : Scenes::AllOf<Decals>()) ofTheStart->Object().Discard();
    Pilot::Current().SetHandBrake(row.drifts);
    // Drifting is the hand brake together with a stick held fully to the right; otherwise the
    // robot goes straight on.
    drive.Hold({row.drifts ? 1.f : 0, 1}, 0.4f);
    // Having no marks must be the opposite of the row's expectation, hence the unequal sign.
    CHECK(Scenes::AllOf<Decals>().empty() != row.marks);
    const Particles& dust = *drive.robot->movementPart->wheels[2]->Object().FindBelow<Particles>();
    CHECK(dust.IsPlaying());
    Pilot::Current().SetHandBrake(false);
    // The jump takes the wheels off the ground, and the dust has to stop with the contact.
    Pilot::Current().Jump();
    drive.Hold({}, 0.4f);
    CHECK(!dust.IsPlaying());
  }
}

TEST_CASE("a wheel that is shot off raises no dust and leaves no mark") {
  WatchedDrive drive;
  StartOn(drive, "Ground", "snow", Robots::Scout);
  const auto isDusty = [&](int wheel) {
    return drive.robot->movementPart->wheels[wheel]->Object().FindBelow<Particles>()->IsPlaying();
  };
  drive.Hold({0, 1}, 2);
  // The second pair of parentheses is needed because doctest cannot take an && apart.
  CHECK((isDusty(2) && isDusty(3)));
  drive.robot->TakePartHealth(FirstWheelPart + 2, 0, true);
  drive.Hold({0, 1}, 0.2f);
  CHECK((!isDusty(2) && isDusty(3)));
  for (int wheel : {0, 1, 3}) drive.robot->TakePartHealth(FirstWheelPart + wheel, 0, true);
  // Marks from before the loss would otherwise be taken for new ones.
  for (Decals* before : Scenes::AllOf<Decals>()) before->Object().Discard();
  drive.Hold({0, 1}, 0.4f);
  CHECK(Scenes::AllOf<Decals>().empty());
}

TEST_CASE("tracks raise dust all along, also where a roller is shot off") {
  WatchedDrive drive;
  StartOn(drive, "Ground", "snow", Robots::Tracks);
  for (int wheel : {0, 2}) drive.robot->TakePartHealth(FirstWheelPart + wheel, 0, true);
  drive.Hold({0, 1}, 2);
  // Wheel 2 is one of the two shot off. An ordinary wheel would be without dust here, as the test
  // above shows.
  CHECK(drive.robot->movementPart->wheels[2]->Object().FindBelow<Particles>()->IsPlaying());
}

TEST_CASE("a mark waits for a long enough step, and is drawn neither across a respawn nor up into the air") {
  TestGame game;
  SkidChain chain;
  // Tells whether a mark was drawn from the chain's last place to this one.
  const auto lays = [&](float z, float height = 0) {
    return Skidmarks::AddSkidMark(chain, {Forward * z + Up * height, Up, {}, 0.5f});
  };
  CHECK(!lays(0));
  CHECK(!lays(0.3f));
  // Measured from 0, where the chain began: from 0.3 the step would be a mere 0.06. A step that is
  // too short therefore leaves the chain's end where it was.
  CHECK(lays(0.36f));
  CHECK(Distance(chain.last->left, chain.last->right) == doctest::Approx(0.5));
  // Too far to be one track, so nothing is drawn, but the chain goes on from here: the step to 201
  // is drawn again.
  CHECK(!lays(200));
  CHECK(lays(201));
  // The step is long enough but leads 1.2 upwards. It is refused and the chain starts anew at that
  // height, so the next 0.5 on the level is drawn.
  CHECK(!lays(201.5f, 1.2f));
  CHECK(lays(202, 1.2f));
}

TEST_CASE("water slows a robot that nobody looks at") {
  const auto topSpeedOn = [](const std::string& kind) {
    // Each kind gets a drive of its own, which is gone before the next one begins.
    TestDrive drive;
    PlaceBlock({Up * -5, {}}, {1000, 10, 1000}).Object().tag = kind;
    drive.Start(Robots::Scout);
    drive.Hold({0, 1}, 6);
    return drive.Speed();
  };
  CHECK(topSpeedOn("water") < 0.9f * topSpeedOn("no such kind"));
}

TEST_CASE("a map's ground is of the map's kind, and every kind has a sound to roll on") {
  TestGame game;
  SceneObject& map = Scenes::Active().Add("Map");
  const auto winter = Assets::Find<Landscape>("NEWWINTER");
  map.Add<SolidLandscape>([&](SolidLandscape& solid) { solid.map = winter; });
  const Collider& ground = *map.At("Ground")->Find<Collider>();
  // The kind found by way of the collider must agree with what the map itself says of the same
  // place.
  CHECK(Skidmarks::GetGroundTypeFromHit({}, ground).name == winter->KindAt({}));
  for (const std::string& name : Landscape::Names())
    for (const std::string& kind : Assets::Find<Landscape>(name)->kinds)
      CHECK(Skidmarks::GetAudio(Skidmarks::GetGroundTypeFromName(kind)));
}

TEST_CASE("a thing is to wheels and shots what most of it is made of") {
  TestGame game;
  for (const auto& [shape, ground] : std::initializer_list<std::pair<const char*, const char*>>{
           {"rock_a", "rock"}, {"gardenbridge", "rock"}, {"container", "metal"}, {"worldtree", "wood"}})
    CHECK(Assets::Find<Model>(shape)->ground == ground);
}
