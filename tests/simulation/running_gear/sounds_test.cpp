/*
 * Listens to robots in two ways: through recordings, whose loudness and shrillness are compared,
 * and through Playing, which finds a running sound by its name. Engines, rotor and jets are taken
 * from rest through driving or flight to the moment when they must fall silent. Those checks build
 * on each other, since a sound has to be shown running before its end means anything.
 */
#include <doctest/doctest.h>

#include "catalogue/body.h"
#include "core/ui_settings.h"
#include "input/pilot.h"
#include "physics/rigid_body.h"
#include "picture/particles.h"
#include "picture/visual.h"
#include "robot/simple_car_controller.h"
#include "running_gear/movement_part.h"
#include "support/physics_yard.h"
#include "support/recorder.h"
#include "watched_drive.h"
#include "wrecks/wreck.h"
#include "wrecks/wreck_piece.h"

namespace {
// How often the wave changes its sign, which rises with the pitch of whatever it is.
float Shrillness(const Recording& recording) {
  int changes = 0;
  // The product of two neighbours is negative just when their signs differ; a sample of exactly
  // zero adds nothing.
  for (size_t i = 1; i < recording.left.size(); i++) changes += recording.left[i - 1] * recording.left[i] < 0;
  // A share of all samples, so recordings of different length can be compared.
  return static_cast<float>(changes) / static_cast<float>(recording.left.size());
}
}  // namespace

TEST_CASE("an engine idles, rises with speed, and is silent from afar and in a wreck") {
  for (const RobotParts& parts : {Robots::Scout, Robots::Tank, Robots::Alien}) {
    WatchedDrive drive;
    Recorder recorder(drive);
    drive.StartOnFloor(parts);
    const std::string& engine = drive.robot->body->engineLoop;
    INFO(engine);
    const Recording idle = recorder.Record(0.5f);
    // Copied as a number, because the pitch changes once the robot drives.
    const float idlePitch = drive.Playing(engine)->pitch;
    CHECK(!drive.Playing("roll_dirt"));
    drive.Hold({0, 1}, 4);
    const Recording fast = recorder.Record(0.5f);
    // Levels are negative and louder towards 0, so idling and driving both lie between -37 and
    // -24.
    CHECK(idle.Loudness() > -37);
    CHECK(fast.Loudness() > idle.Loudness());
    CHECK(fast.Loudness() < -24);
    CHECK(Shrillness(fast) > 1.3f * Shrillness(idle));
    CHECK(drive.Playing(engine)->pitch > 1.4f * idlePitch);
    CHECK(drive.Playing("roll_dirt"));

    // Moves the ear 250 away and then back. The engine has to be heard again before the robot
    // dies, or its silence could still be due to the distance.
    drive.eye = Vector3{0, 10, -250};
    drive.Hold({}, 0.1f);
    CHECK(!drive.Playing(engine));
    drive.eye = Vector3{0, 3, -8};
    drive.Hold({}, 0.1f);
    CHECK(drive.Playing(engine));
    drive.robot->health = 0;
    drive.Hold({}, 0.1f);
    CHECK(!drive.Playing(engine));
  }
}

TEST_CASE("an engine revs up through its gears, and drops back with each") {
  WatchedDrive drive;
  drive.StartOnFloor(Robots::Scout);
  const SimpleCarController& car = *drive.robot->carController;
  const SoundSource& engine = *drive.Playing(drive.robot->body->engineLoop);
  for (int gear = 1; gear <= 3; gear++) {
    float highest = 0;
    // The comma first notes the pitch of this frame and then asks for the gear, so highest also
    // covers the frame of the change.
    drive.HoldUntil(
        {0, 1}, [&] { return highest = std::max(highest, engine.pitch), car.fakeGear == gear; }, 3);
    drive.Hold({0, 1}, 0.15f);
    CHECK(car.fakeGear == gear);
    // A drop of more than 2 percent below the highest pitch shows that the change of gear is
    // heard.
    CHECK(engine.pitch < 0.98f * highest);
  }
  drive.Hold({}, 4);
  CHECK(car.fakeGear == 1);
}

TEST_CASE("a rotor blurs and roars in flight, and is out of the way in the sights and in first person") {
  WatchedDrive drive;
  drive.StartOnFloor(Robots::Helicopter);
  Visual& rotor =
      *drive.robot->movementPart->spawnedObject->At("helicopter_blade_human/helicopter_blade_human_slow")
           ->Find<Visual>();
  CHECK(!drive.Playing("rotor"));
  Pilot::Current().Jump();
  drive.Hold({}, 1);
  // The object is still the one named slow; its shape is exchanged in flight.
  CHECK(rotor.shape->name == "helicopter_blade_human_fast");
  CHECK(drive.Playing("rotor"));
  CHECK(rotor.Object().IsActive());
  UISettings::Set("FPS_MODE", true);
  drive.Hold({}, drive.frameTime);
  CHECK(!rotor.Object().IsActive());
  // Switched off again before aiming, so that the second hiding is due to the sights alone.
  UISettings::Set("FPS_MODE", false);
  drive.robot->aiming = true;
  drive.Hold({}, drive.frameTime);
  CHECK(!rotor.Object().IsActive());

  BuildWreck(*drive.robot, {.explodes = true});  // whoever dies in them still leaves it
  // The rotor is hidden at this moment and last had its fast shape, yet the wreck holds the piece
  // of the slow blade.
  CHECK(std::ranges::any_of(Scenes::AllOf<WreckPiece>(), [](const WreckPiece* piece) {
    return piece->Object().FindBelow<Visual>()->shape->name == "helicopter_blade_human_slow_wreck";
  }));
}

TEST_CASE("jets catch, then roar in place of the engine, and go out with the stick") {
  WatchedDrive drive;
  drive.StartOnFloor(Robots::Wings);
  const Particles& flame = *drive.robot->movementPart->Shape()->Node("exhaust_0")->Find<Particles>();
  drive.Hold({0, 1}, 2);
  // Driving on the ground does not light the jets, even at full stick.
  CHECK(!flame.IsPlaying());
  drive.Look(-20, 0);
  Pilot::Current().Jump();
  drive.Hold({0, 1}, 0.4f);
  CHECK(flame.IsPlaying());
  CHECK(drive.Playing("wings_start"));
  // The sound of catching comes first and alone; the loop follows within the next second and then
  // replaces the engine.
  CHECK(!drive.Playing("wings_loop"));
  drive.Hold({0, 1}, 1);
  CHECK(drive.Playing("wings_loop"));
  CHECK(!drive.Playing(drive.robot->body->engineLoop));
  // Still soon after the jump, so it is the released stick that puts the flame out.
  drive.Hold({}, 0.5f);
  CHECK(!flame.IsPlaying());
  CHECK(!drive.Playing("wings_loop"));
}

TEST_CASE("the garage's robot stands on its gear in silence") {
  for (const RobotParts& parts : {Robots::Tracks, Robots::Legs, Robots::Helicopter}) {
    WatchedDrive drive;
    Recorder recorder(drive);
    PlaceFloor();
    // Set by hand in place of a start, so that Place() below asks about the garage's robot.
    drive.robot = &PlaceGarageRobot(parts);
    CHECK(recorder.Record(1).Loudness() < -60);
    // It has neither sunk, tipped away nor rolled off from the origin.
    CHECK(Length(drive.Place()) < 0.1f);
  }
}
