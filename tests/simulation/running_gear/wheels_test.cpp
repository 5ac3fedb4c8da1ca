/*
 * Drives robots over a floor and measures how what they roll, crawl or walk on meets the ground. A
 * test builds a WatchedDrive, starts a robot on the floor, holds the stick for a while and then
 * reads poses from the robot's movementPart. Motion is judged by taking a pose, letting frames run
 * and comparing it with the pose afterwards. Heights are compared with zero, the level of the
 * floor. One test does without a robot and walks along a TrackLoop by arithmetic alone.
 */
#include <doctest/doctest.h>

#include "assembly/addon_on_vehicle.h"
#include "assembly/customizable_body.h"
#include "assembly/player_customization.h"
#include "assembly/player_part_collider.h"
#include "catalogue/movement.h"
#include "catalogue/player_customizables.h"
#include "input/pilot.h"
#include "picture/visual.h"
#include "running_gear/movement_part.h"
#include "running_gear/tank_tracks.h"
#include "running_gear/wheel.h"
#include "support/physics_yard.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "watched_drive.h"

namespace {
// Visuals without a shape are skipped. If nothing at all can be seen, the result stays INFINITY,
// which fails the upper limit in the test below instead of passing unnoticed.
float LowestSeenPoint(SceneObject& part) {
  float lowest = INFINITY;
  for (const Visual* visual : part.AllBelow<Visual>())
    if (visual->shape)
      for (const Vector3 corner : visual->shape->Skin().corners)
        lowest = std::min(lowest, visual->Object().ToWorld(corner).y);
  return lowest;
}

// How far the bit of the wheel that touches the ground moves in a frame, as a share of the robot's way.
float Slip(WatchedDrive& drive, const Wheel& wheel, Vector2 stick) {
  // The bit is kept in the wheel's own space, so that after the frame ToWorld tells where the same
  // piece of the rim has gone, not where the new contact point is.
  const Vector3 bit = wheel.edge->ToLocal(wheel.ContactPoint()), before = wheel.edge->ToWorld(bit);
  const Vector3 hubBefore = wheel.edge->Position();
  drive.Hold(stick, drive.frameTime);
  // Only movement along the wheel's heading counts. A locked wheel gives 1. A wheel that rolls by
  // an angle a gives about a²/6, so 0.3 radians in a frame yield 0.015 even without slip, and the
  // limit can't be zero. The hub must have moved, or this divides by zero.
  return std::fabs(Dot(wheel.edge->ToWorld(bit) - before, wheel.visual->Ahead())) /
         Distance(wheel.edge->Position(), hubBefore);
}
}  // namespace

TEST_CASE("every movement part touches the ground and does not sink into it") {
  WatchedDrive drive;
  drive.StartOnFloor(Robots::Assault);
  for (const PlayerCustomizable* part : PlayerCustomizables::All(CustomizationType::Movement)) {
    drive.robot->playerCustomization->SetCustomization(*part, 0);
    drive.Reset();
    INFO(part->objectPrefab);
    const float lowest = LowestSeenPoint(*drive.robot->movementPart->spawnedObject);
    const bool digsIn = drive.robot->movement->hover || drive.robot->movement->tracks;  // air, and barbs
    // A lowest point of -0.07 is fine for tracks or hovering parts but too deep for wheels.
    CHECK(lowest > (digsIn ? -0.1f : -0.05f));
    CHECK(lowest < 0.04f);
    CHECK(drive.Tilt() < 1);
  }
}

TEST_CASE("wheels of any size roll without slipping, forwards, backwards and in a bend") {
  for (const MovementType type :
       {MovementType::LiftedWheels, MovementType::BigWheels, MovementType::HugeWheels})
    for (const Vector2 stick : {Vector2{0, 1}, Vector2{0, -1}, Vector2{1, 1}}) {
      // Each of the nine pairs of wheels and stick starts from a fresh drive, so no speed or
      // steering carries over from the last.
      WatchedDrive drive;
      drive.StartOnFloor(RobotOn(type));
      drive.HoldUntil(
          stick, [&] { return drive.Speed() > 3; }, 3);
      INFO(int(type), " at ", stick.x, ", ", stick.y);
      // Slip runs a frame itself, so the wheels are measured in successive frames, with the stick
      // still held.
      for (const Wheel* wheel : drive.robot->movementPart->wheels) CHECK(Slip(drive, *wheel, stick) < 0.05f);
    }
}

TEST_CASE("front wheels point into the bend, rear ones out of it, and a wheel rides up onto a stone") {
  WatchedDrive drive;
  drive.StartOnFloor(Robots::Assault);
  const std::vector<Ref<Wheel>>& wheels = drive.robot->movementPart->wheels;
  // The block is 0.3 high and centred on the contact point at floor level, so its top is at 0.15,
  // where the wheel must stand a second later.
  PlaceBlock({wheels[1]->ContactPoint(), {}}, {0.5f, 0.3f, 0.5f});
  drive.Hold({}, 1);
  CHECK(wheels[1]->ContactPoint().y == doctest::Approx(0.15).epsilon(0.02));
  // Approx scales its epsilon by one plus the larger value, so against zero 0.02 is still a
  // tolerance of about 0.02.
  CHECK(wheels[0]->ContactPoint().y == doctest::Approx(0).epsilon(0.02));

  drive.Hold({1, 1}, 0.6f);
  const auto steered = [&](int i) {
    // Measured against the robot's own heading, so the turn that the robot has made meanwhile does
    // not count.
    return SignedAngle(drive.robot->Object().Ahead(), wheels[i]->visual->Ahead(), Up);
  };
  CHECK(steered(0) > 10);
  CHECK(steered(2) < -3);
}

TEST_CASE("wheels that their body carries stand on the ground, and go with its legs or its axle") {
  for (const RobotParts& parts : {Robots::Scout, Robots::Alien}) {
    WatchedDrive drive;
    drive.StartOnFloor(parts);
    const auto place = [&](int i) {
      // In the robot's space, so that only movement of the wheel against the body shows, however
      // far the robot has driven.
      return drive.robot->Object().ToLocal(drive.robot->movementPart->wheels[i]->visual->Position());
    };
    for (int i = 0; i < 4; i++) {
      CHECK(drive.robot->movementPart->wheels[i]->ContactPoint().y == doctest::Approx(0).epsilon(0.04));
      CHECK(std::fabs(place(i).x) > 0.8f);
    }
    drive.Hold({1, 1}, 0.6f);
    // Wheels 0 and 1 face each other across the body. A steered axle swings as a whole and brings
    // one ahead of the other, while legs leave them level: 0.25 is right for a Buggy and wrong for
    // other bodies.
    const float ahead = place(0).z - place(1).z;
    CHECK((parts.bodyType == BodyType::Buggy ? ahead > 0.2f : std::fabs(ahead) < 0.1f));
  }
}

TEST_CASE("a carried wheel is hit where it is seen, however its hit box is moved") {
  for (const bool inSteps : {false, true}) {
    WatchedDrive drive;
    GameSettings::General().applyWheelPositionsPerFixedUpdate = inSteps;
    drive.StartOnFloor(Robots::Scout);
    std::vector<float> gaps;
    // As shots find them: after the physics, and before the wheels are shown.
    drive.robot->After(.5f, [&] {
      for (const Wheel* wheel : drive.robot->movementPart->wheels)
        gaps.push_back(
            Distance(drive.robot->playerPartColliders.at(FirstWheelPart + wheel->index)->Object().Position(),
                     wheel->visual->Position()));
    });
    // Held longer than the .5 after which the gaps are taken, so that the robot is still driving
    // in a bend at that moment.
    drive.Hold({1, 1}, .6f);
    // Four gaps mean that the callback ran once and saw four wheels. It also keeps max_element
    // from being read on an empty list.
    REQUIRE(gaps.size() == 4);
    CHECK(*std::ranges::max_element(gaps) < .1f);
  }
}

TEST_CASE("the legs of a winged robot fold in flight and come down to land") {
  WatchedDrive drive;
  drive.StartOnFloor({.bodyType = BodyType::Bot02, .movementType = MovementType::WingsAlien});
  // The distance between a pair of wheels stands for how far the legs are spread, and shrinks as
  // they fold.
  const auto reach = [&] {
    const std::vector<Ref<Wheel>>& wheels = drive.robot->movementPart->wheels;
    return Distance(wheels[0]->visual->Position(), wheels[1]->visual->Position());
  };
  const float standing = reach();
  drive.Hold({0, 1}, 2);
  Pilot::Current().Jump();
  drive.Look(-20, 0);
  drive.Hold({0, 1}, 2);
  REQUIRE(drive.robot->flying);
  CHECK(reach() < standing - 0.5f);
  drive.Look(20, 0);
  drive.HoldUntil(
      {0, 1}, [&] { return !drive.robot->flying; }, 20);
  // The legs get a second on the ground to spread again before they are compared with how they
  // stood at first.
  drive.Hold({}, 1);
  CHECK(reach() == doctest::Approx(standing).epsilon(0.05));
}

TEST_CASE("a plough reaches down to the ground under wheels of any size") {
  WatchedDrive drive;
  drive.StartOnFloor({.movementType = MovementType::StandardWheels, .addons = {AddonType::Shovel}});
  for (const MovementType type :
       {MovementType::StandardWheels, MovementType::HugeWheels, MovementType::LiftedWheels}) {
    drive.robot->playerCustomization->Fit({.movementType = type, .addons = {AddonType::Shovel}});
    drive.Run(1);
    // Looked up again after each Fit, so that the blade measured belongs to the outfit now worn.
    const SceneObject* blade = drive.robot->GetAddon(AddonType::Shovel)->Shape()->Node("transformOnGround");
    INFO(std::string(NameOf(type)));
    CHECK(blade->Position().y == doctest::Approx(0).epsilon(0.06));
  }
}

TEST_CASE("rear lights flare while the robot brakes or reverses") {
  WatchedDrive drive;
  drive.StartOnFloor(Robots::Assault);
  drive.Hold({0, 1}, 1);
  CHECK(drive.robot->figure->coat.flare == 0);
  drive.Hold({0, -1}, 3);
  CHECK(drive.robot->figure->coat.flare == 1);
  for (const BodyType body : Enumerators<BodyType>()) {
    CAPTURE(NameOf(body));
    drive.robot->playerCustomization->Fit({.bodyType = body});
    // Exactly one: a body without this material fails, and so does one that has it twice.
    CHECK(std::ranges::count(drive.robot->customizableBody->Shape()->Whole()->materials, "rear_light") == 1);
  }
}

TEST_CASE("a track's loop has no gap or kink, however far it has run in either direction") {
  const TrackLoop loop{2.7f, 0.45f};
  constexpr float Step = 0.05f;
  // Starts below zero, so that running backwards is covered as well as many times round.
  for (float way = -20; way < 20; way += Step) {
    const Pose here = loop.At(way), next = loop.At(way + Step);
    // A step straight ahead must land on the next pose. On a bend of radius 0.45 it misses by
    // 0.05² / 0.9, about 0.0028, which the limit allows, while a gap or a sharp corner goes beyond
    // it.
    REQUIRE(Distance(here * (Forward * Step), next.position) < 0.005f);
    // Up must point out of the loop. On the flat runs this gives the full 0.45, and a tread turned
    // inwards would give a negative number.
    REQUIRE(Dot(here.rotation * Up, here.position) > 0.44f);
  }
}

TEST_CASE("treads on the ground lie still while the robot drives over them, and from afar are one piece") {
  WatchedDrive drive;
  drive.StartOnFloor(Robots::Tracks);
  drive.HoldUntil(
      {0, 1}, [&] { return drive.Speed() > 4; }, 3);
  SceneObject& treads = *drive.robot->movementPart->spawnedObject->At("belt_1/treads");
  const auto& lowest = *std::ranges::min_element(treads.Children(), {}, [](const auto& tread) {
    // Treads on the lower run share a height, so the small share of z picks the one nearest the
    // middle, which won't be lifted at an end during the measurement.
    return tread->local.position.y + std::fabs(tread->local.position.z) / 100;
  });
  const Vector3 before = lowest->Position();
  drive.Hold({0, 1}, 0.1f);
  // At more than 4 m/s the robot covers about 0.4 in this time, so a tread that was dragged along
  // would fail clearly.
  CHECK(Distance(before, lowest->Position()) < 0.03f);
  CHECK(drive.Playing("tracks"));

  drive.eye = Vector3{0, 10, -80};
  drive.Hold({}, 0.1f);
  CHECK(!treads.IsActive());
  CHECK(drive.robot->movementPart->spawnedObject->At("tank_tracks_rest")->IsActive());
}
