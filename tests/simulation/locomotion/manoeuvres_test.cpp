/*
 * Acts as the pilot of a robot in a physics yard and checks the motion that follows, on wheels,
 * legs, rotors and wings. A test starts a robot, places obstacles, and mixes single wishes given
 * to Pilot::Current() with Hold and HoldUntil, which keep a stick position while simulated time
 * passes. HoldUntil yields the seconds it took, so a result that reaches its limit means the
 * condition never came. Figures such as turned, greatestTilt and greatestHeight build up over the
 * whole drive, so a test interested in one phase clears them first.
 */
#include <doctest/doctest.h>

#include "assembly/player_customization.h"
#include "base/clock.h"
#include "base/easing.h"
#include "catalogue/body.h"
#include "catalogue/movement.h"
#include "catalogue/player_customizables.h"
#include "core/screen_state.h"
#include "core/ui_settings.h"
#include "device/input.h"
#include "input/pilot.h"
#include "locomotion/sway_bar.h"
#include "locomotion/turbo.h"
#include "robot/simple_car_controller.h"
#include "support/physics_yard.h"
#include "support/test_drive.h"
#include "tuning/game_settings.h"
#include "tuning/global_config.h"
#include "tuning/heli_settings.h"

constexpr Vector2 Ahead{0, 1}, AheadRight{1, 1}, Released{};

TEST_CASE("keys drive, jump and brake, unless a text is being typed") {
  TestDrive drive;
  drive.StartOnFloor(Robots::Scout);
  // With no stick set, the keys fed below are what steers.
  Pilot::Current().stick.reset();
  ScreenState::Current().typing = true;
  Input::Feed({{InputEvent::KeyDown, Key::W}, {InputEvent::KeyDown, Key::Space}});
  drive.Run(1);
  CHECK(Length(drive.Place()) < 0.2f);

  ScreenState::Current().typing = false;
  // W is not pressed again: it has been down since the first feed and stays so to the end. The
  // robot drives as soon as typing is over, and later has to brake against a held throttle.
  Input::Feed({{InputEvent::KeyUp, Key::Space}, {InputEvent::KeyDown, Key::D}});
  drive.Run(1.5f);
  CHECK(drive.Speed() > 10);
  CHECK(drive.turned > 45);
  Input::Feed({{InputEvent::KeyUp, Key::D}, {InputEvent::KeyDown, Key::Space}});
  drive.Run(2.5f);
  CHECK(drive.greatestHeight > 3);
  Input::Feed({{InputEvent::KeyDown, Key::LeftControl}});
  drive.Run(2);
  CHECK(drive.Speed() < 0.5f);
  Input::Feed({{InputEvent::KeyUp, Key::LeftControl}});
  drive.Run(1);
  CHECK(drive.Speed() > 5);
}

TEST_CASE("a turn ends soon after its key is let go") {
  TestDrive drive;
  drive.StartOnFloor(Robots::Scout);
  Pilot::Current().stick.reset();
  Input::Feed({{InputEvent::KeyDown, Key::W}});
  drive.Run(3);
  Input::Feed({{InputEvent::KeyDown, Key::D}});
  drive.Run(1);
  // Cleared at the moment of release, so only the turning that goes on after it is counted, not
  // the bend itself.
  drive.turned = 0;
  Input::Feed({{InputEvent::KeyUp, Key::D}});
  drive.Run(1);
  CHECK(drive.turned < 16);
}

TEST_CASE("sway bars lessen the lean in a bend, whether springs or feelers tell them of it") {
  // Builds a fresh drive for each variant. The tilt is cleared after three seconds straight ahead,
  // so the pitch of starting off does not pass for a lean in the bend.
  const auto leanWith = [](bool hasBar, bool feelsByItself) {
    TestDrive drive;
    drive.StartOnFloor(Robots::Scout);
    SwayBar& bar = *drive.robot->Object().Find<SwayBar>();
    bar.useSwayBar = hasBar;
    bar.useWheelControllers = feelsByItself;
    drive.Hold(Ahead, 3);
    drive.greatestTilt = 0;
    drive.Hold(AheadRight, 1.5f);
    return drive.greatestTilt;
  };
  const float lean = leanWith(true, false);
  // Without the bar the lean must be at least a tenth greater: 5 degrees with it means more than
  // 5.5 without.
  CHECK(leanWith(false, false) > 1.1f * lean);
  CHECK(leanWith(true, true) == doctest::Approx(lean).epsilon(0.1));
}

TEST_CASE("who finds legs before having driven a metre walks off on them") {
  TestDrive drive;
  drive.StartOnFloor(Robots::Scout);
  // The test never releases this brake. It keeps the robot from driving before it gets its legs,
  // and must not hold it back afterwards.
  drive.robot->forceHandbrake = true;
  drive.Hold(Released, 0.1f);
  drive.robot->playerCustomization->SetCustomization(PlayerCustomizables::Get(MovementType::SpiderLegs), 0);
  drive.robot->FinishAssembly();
  drive.Hold(Ahead, 2);
  CHECK(drive.Speed() > 3);
}

TEST_CASE("who finds legs on a slope stands upright, and a propeller lifts them off it in a run") {
  for (const float climb : {20, -5, 5}) {
    CAPTURE(climb);
    const Pose slope{{}, About(Right, -climb)};
    TestDrive drive;
    // The block is 10 thick and its centre lies 5 below the origin along the slope's own axis, so
    // its upper face runs through the origin where the robot starts.
    PlaceBlock(slope * Pose{Up * -5, {}}, {400, 10, 4000});
    drive.Start({.movementType = MovementType::StandardWheels, .addons = {AddonType::Propeller}}, slope);
    // On wheels the robot leans with the slope, even at 5 degrees. This makes sure that there is a
    // tilt for the legs to take away.
    CHECK(drive.Tilt() > 4);
    drive.robot->playerCustomization->SetCustomization(PlayerCustomizables::Get(MovementType::Legs), 0);
    drive.robot->FinishAssembly();
    drive.Hold(Released, .5f);
    CHECK(drive.Tilt() < 1);

    drive.Hold(Ahead, 2);
    Pilot::Current().UseAddon(0);
    drive.Hold(Ahead, 4);
    const Vector3 place = drive.Place();
    // Height is measured from the slope below the robot, not from zero: at z 50 on 20 degrees the
    // ground is at 18.2, so the robot must be above 22.2.
    CHECK(place.y > place.z * std::tan(climb / DegreesPerRadian) + 4);
  }
}

TEST_CASE("a propeller lifts, and after a jump not several times as high") {
  for (const RobotParts& robot : {Robots::Scout, Robots::Legs}) {
    RobotParts parts = robot;
    parts.addons = {AddonType::Propeller};
    TestDrive drive;
    drive.StartOnFloor(parts);
    Pilot::Current().Jump();
    // The propeller starts while the jump still carries the robot up. The lower limit below shows
    // that it lifts, the upper one that it doesn't multiply the jump's speed.
    drive.Hold(Released, .1f);
    Pilot::Current().UseAddon(0);
    drive.Hold(Released, 7);
    CHECK(drive.greatestHeight > 12);
    CHECK(drive.greatestHeight < 30);
  }
}

TEST_CASE("no propeller lets a runner run up a cliff") {
  TestDrive drive;
  drive.StartOnFloor({.movementType = MovementType::Legs, .addons = {AddonType::Propeller}});
  PlaceRamp(5, 80, 100);
  Pilot::Current().UseAddon(0);
  drive.Hold(Ahead, 4);
  CHECK(drive.greatestHeight < 10);
}

TEST_CASE("no number of frames lets a runner run up a cliff") {
  // At 240 frames per second, a lift granted per frame instead of per second would add up to four
  // times what it does at 60.
  TestDrive drive(240);
  drive.StartOnFloor(Robots::Legs);
  PlaceRamp(12, 65, 200);
  drive.Hold(Ahead, 6);
  CHECK(drive.greatestHeight < 20);
}

TEST_CASE("a walker that has dropped between a rock and a wall leaps out") {
  for (const MovementType type : Walkers) {
    CAPTURE(NameOf(type));
    TestDrive drive;
    // The blocks are 10 deep with centres 5.4 from the middle, which leaves a gap of less than a
    // unit between them. The walker starts at 4.5, half their height, and sinks in.
    for (const float side : {-1.f, 1.f})
      PlaceBlock({{0, 0, 5.4f * side}, About(Right, 8 * side)}, {20, 9, 10});
    drive.Start(RobotOn(type), {Up * 4.5f});
    float seconds = 0;
    // Each pass is one jump and half a second of pushing ahead. Getting out in under 5 seconds
    // means nine jumps at most; the limit of 8 merely ends a hopeless try.
    for (; seconds < 8 && drive.Place().z < 1; seconds += 0.5f) {
      Pilot::Current().Jump();
      drive.Hold(Ahead, 0.5f);
    }
    CHECK(seconds < 5);
  }
}

TEST_CASE("a runner that falls from a high cliff lands on the ground, not in it") {
  const auto height = [](float x, float z) { return std::sin(x * 0.3f) * std::sin(z * 0.37f) / 2; };
  TestDrive drive;
  PlaceHeights(300, height);
  drive.Start(Robots::Legs);
  // Steps of 2.3 don't match the period of the bumps, so the falls end on crests, flanks and
  // hollows alike.
  for (float x = -50; x < 50; x += 2.3f) {
    CAPTURE(x);
    drive.Reset({{x, 60, -60}, {}});
    drive.Hold(Ahead, 3);
    const Vector3 place = drive.Place();
    CHECK(place.y > height(place.x, place.z) - 0.3f);
  }
}

TEST_CASE("a runner leaps as far at any frame rate") {
  const auto leap = [](float rate) {
    TestDrive drive(rate);
    drive.StartOnFloor({.movementType = MovementType::Legs, .addons = {AddonType::Jumpshot}});
    drive.Hold(Ahead, 2);
    // Noted after the run-up, so only the leap and the three seconds after it are compared between
    // frame rates.
    const Vector3 start = drive.Place();
    Pilot::Current().Jump();
    drive.Hold(Ahead, 3);
    return Distance(start, drive.Place());
  };
  const float usual = leap(60);
  for (const float rate : {20, 240}) CHECK(leap(rate) == doctest::Approx(usual).epsilon(.05));
}

TEST_CASE("what throws a runner up throws it ahead, also in the air") {
  TestDrive drive;
  drive.StartOnFloor({.movementType = MovementType::Legs, .addons = {AddonType::Jumpshot}});
  // High in the air and with the stick released, nothing but the addon can give the robot speed
  // ahead.
  drive.robot->rigidbody->Place({Up * 60});
  drive.Hold(Released, .5f);
  Pilot::Current().UseAddon(0);
  drive.Hold(Released, .1f);
  CHECK(drive.Speed() > 6);
}

TEST_CASE("a tap of the hand brake in a bend drifts, earns turbo, and the grip returns") {
  TestDrive drive;
  drive.StartOnFloor(Robots::Scout);
  // Spends energy first. With a full store, what the drift earns could not show.
  Pilot::Current().UseTurbo();
  drive.Hold(Ahead, 3);
  drive.Hold(AheadRight, 0.5f);
  const float energy = Turbo::Current().TurboRemaining();
  Pilot::Current().SetHandBrake(true);
  drive.Hold(AheadRight, 0.3f);
  Pilot::Current().SetHandBrake(false);
  drive.Hold(AheadRight, 0.4f);
  // A reference, not a copy: the checks after the next hold read the velocity of that later moment
  // through it.
  const Vector3& velocity = drive.robot->carController->localVelocity;
  CHECK(Angle(velocity, Forward) > 25);
  // The two holds since the reading last 0.3 and 0.4 seconds, so 0.7 seconds of ordinary recharge
  // are taken off. The other 4 must have been earned by drifting.
  CHECK(Turbo::Current().TurboRemaining() > energy + 0.7f * Turbo::Current().rechargeSpeed + 4);
  drive.Hold(Ahead, 1.5f);
  CHECK(Angle(velocity, Forward) < 3);
  CHECK(velocity.z > 15);
}

TEST_CASE("the quickest robots take a bend on turbo without spinning out") {
  TestDrive drive;
  drive.StartOnFloor(Robots::Scout);
  drive.Hold(Ahead, 4);
  Pilot::Current().UseTurbo();
  drive.Hold(AheadRight, 1.5f);
  CHECK(drive.turned > 90);
  CHECK(Angle(drive.robot->carController->localVelocity, Forward) < 10);
}

TEST_CASE("a turbo is paid once, ends by itself, and is refused without the energy") {
  TestDrive drive;
  drive.StartOnFloor(Robots::Scout);
  float needed = 0;
  Turbo::refused.Subscribe(*drive.robot, [&](float energy) { needed = energy; });
  // Each turbo costs 40, which takes the store from 100 to 60 and then to 20.
  for (const float energyLeft : {60, 20}) {
    Pilot::Current().UseTurbo();
    drive.Hold(Ahead, 1);
    // A second press halfway must neither cost energy nor prolong the turbo: one second has
    // passed, and just one more may follow.
    Pilot::Current().UseTurbo();
    CHECK(drive.HoldUntil(
              Ahead, [&] { return !drive.robot->turboInUse; }, 5) == doctest::Approx(1).epsilon(0.05));
    CHECK(std::fabs(Turbo::Current().TurboRemaining() - energyLeft) < 1);
  }
  // Still zero, so none of the four presses so far was reported as refused, not even those made
  // while a turbo was running.
  CHECK(needed == 0);
  Pilot::Current().UseTurbo();
  drive.Hold(Ahead, 0.1f);
  CHECK(!drive.robot->turboInUse);
  // With only 20 left the turbo stays off, and the event reports the 40 that it would have needed.
  CHECK(needed == doctest::Approx(40));
  drive.Hold(Ahead, 10);
  CHECK(Turbo::Current().TurboRemaining() == 100);
}

TEST_CASE("a second jump in the air is a flip towards the stick, which lands on the wheels") {
  for (const Vector2 stick : {Vector2{0, 1}, Vector2{0, -1}, Vector2{1, 0}}) {
    INFO(stick.x, " ", stick.y);
    TestDrive drive;
    drive.StartOnFloor(Robots::Scout);
    Pilot::Current().Jump();
    drive.Hold(stick, 0.25f);
    Pilot::Current().Jump();
    drive.Hold(Released, 0.5f);
    // The stick's x and y are laid out as x and z on the ground, so the product is the speed in
    // the direction of the flip.
    CHECK(Dot(drive.Velocity(), {stick.x, 0, stick.y}) > 5);
    drive.Hold(Released, 1.3f);
    CHECK(drive.greatestTilt > 150);
    CHECK(drive.Tilt() < 10);
  }
}

TEST_CASE("steering turns a robot in the air, and a whole turn counts as a trick") {
  TestDrive drive;
  drive.StartOnFloor({.bodyType = BodyType::Buggy, .movementType = MovementType::LiftedWheels});
  // Pairs of rest before the turn and total score after it. The first turn pays 20, the second
  // comes too soon and pays nothing, and the third, after 15 seconds, brings the total to 40.
  for (const auto& [rest, score] : {std::pair{0, 20}, {0, 20}, {15, 40}}) {
    drive.Reset();
    drive.Hold({}, static_cast<float>(rest));
    drive.Hold(Ahead, 4);
    Pilot::Current().Jump();
    drive.Hold(Ahead, 0.1f);
    drive.HoldUntil(
        AheadRight, [&] { return drive.robot->hasGroundThisFrame; }, 3);
    // The turn is counted each time, whether or not it is paid.
    CHECK(drive.robot->current360count == 1);
    CHECK_MESSAGE(drive.robot->score == score, "hopping in circles would pay more than any fight");
  }
}

TEST_CASE("somersaults are not paid as turns") {
  for (const float rhythm : {.2f, .6f}) {
    TestDrive drive;
    drive.StartOnFloor(Robots::Tracks);
    for (int tap = 0; tap < 60; tap++) {
      Pilot::Current().Jump();
      drive.Hold({}, rhythm);
    }
    // Proves that the robot did go over. Without it, a count of zero might only mean that nothing
    // had turned.
    CHECK(drive.greatestTilt > 150);
    CHECK(drive.robot->current360count == 0);
  }
}

TEST_CASE("a robot gets off its roof and off its side") {
  for (const float roll : {180, 95}) {
    TestDrive drive;
    drive.StartOnFloor(Robots::Assault);
    drive.robot->rigidbody->Place({Up * 2, About(Forward, roll)});
    drive.Hold(Released, 3.2f);
    CHECK(drive.Tilt() < 5);
    CHECK(drive.robot->carController->hasAllGround);
  }
}

TEST_CASE("a washboard neither stops nor throws a robot") {
  for (const RobotParts& parts : {Robots::Scout, Robots::Tank, Robots::Hover}) {
    INFO(std::string(NameOf(*parts.movementType)));
    TestDrive drive;
    drive.StartOnFloor(parts);
    // Fourteen square bars, turned by 45 degrees so that an edge points up. Half the diagonal of
    // 0.21 makes each stand about 0.15 above its centre line.
    for (float z = 60; z < 100; z += 3) PlaceBlock({Forward * z, About(Right, 45)}, {20, 0.21f, 0.21f});
    drive.HoldUntil(
        Ahead, [&] { return drive.Place().z > 100; }, 10);
    CHECK(drive.Speed() > 0.6f * drive.robot->carController->maxSpeed);
    CHECK(drive.greatestTilt < 15);
  }
}

TEST_CASE("a leap off a ramp lands on the wheels and drives on") {
  TestDrive drive;
  drive.StartOnFloor(Robots::Scout);
  PlaceRamp(80, 20, 8.5f);
  drive.HoldUntil(
      Ahead, [&] { return drive.Place().z > 95; }, 10);
  // The robot first has to be past z 95, clear of the ramp. Asked any earlier, the ground contact
  // would be that of the run-up and this wait would end at once.
  drive.HoldUntil(
      Ahead, [&] { return drive.robot->hasGroundThisFrame; }, 5);
  CHECK(drive.greatestHeight > 4);
  CHECK(drive.Tilt() < 15);
  drive.Hold(Ahead, 0.5f);
  CHECK(drive.Speed() > 25);
}

TEST_CASE("wheels that have sunk into the scenery are lifted out") {
  TestDrive drive;
  drive.StartOnFloor(Robots::Scout);
  for (const float side : {-1, 1}) {
    Collider& rock = PlaceBlock({{side * 1.5f, 0.7f, 0}, {}}, {2, 1.5f, 8});
    // Rock and robot ignore each other's colliders, so no contact pushes the hull out; lifting it
    // is left to the wheels.
    for (Collider* own : drive.robot->Object().AllBelow<Collider>()) rock.Ignore(*own);
  }
  drive.Hold(Released, 2);
  // The blocks are 1.5 high around 0.7, so their tops lie at 1.45, where the robot must end up.
  CHECK(drive.Place().y == doctest::Approx(1.45).epsilon(0.1));
}

TEST_CASE("a robot that a rib of rock has passed through gets off it by driving") {
  TestDrive drive;
  drive.StartOnFloor({.bodyType = BodyType::StandardV2});
  // A single ridge 1.9 high at z 0, with the rest just below the floor so that the robot drives on
  // the floor itself.
  PlaceHeights(20, [](float, float z) { return z == 0 ? 1.9f : -0.01f; });
  for (const float throttle : {-1, 1})
    for (const float offMiddle : {-0.3f, 0.3f}) {
      drive.Reset({Forward * offMiddle});
      drive.Hold({0, throttle}, 4);
      CHECK(Length(drive.Place()) > 8);
    }
}

TEST_CASE("what is parked on 30 degrees stays there") {
  for (const RobotParts& parts : {Robots::Scout, Robots::Tank, Robots::Tracks, Robots::Legs}) {
    INFO(std::string(NameOf(*parts.movementType)));
    TestDrive drive;
    drive.StartOnFloor(parts);
    PlaceRamp(15, 30, 200);
    drive.HoldUntil(
        Ahead, [&] { return drive.Place().y > 8; }, 10);
    // Four seconds to come to rest, then four more in which it may creep less than 0.1.
    drive.Hold(Released, 4);
    const Vector3 parked = drive.Place();
    drive.Hold(Released, 4);
    // A robot that had slid down to the flat would also lie still, so it must be shown to stand on
    // the slope.
    CHECK(parked.y > 8);
    CHECK(Distance(parked, drive.Place()) < 0.1f);
  }
}

TEST_CASE("a robot that pushes at a wall can steer away from it") {
  TestDrive drive;
  drive.StartOnFloor(Robots::Tank);
  PlaceBlock({{0, 5, 11}, {}}, {200, 10, 2});
  drive.Hold(Ahead, 3);
  drive.Hold(AheadRight, 2);
  CHECK(drive.turned > 60);
}

TEST_CASE("who runs against a wall on legs is no faster than it moves, at any frame rate") {
  for (const float rate : {30, 60, 144}) {
    TestDrive drive(rate);
    drive.StartOnFloor(Robots::Legs);
    PlaceBlock({{0, 5, 6}, {}}, {200, 10, 2});
    for (const float yaw : {0, 60}) {
      drive.Look(0, yaw);
      drive.Hold(Ahead, 2);
      const Vector3 before = drive.Place();
      drive.Hold(Ahead, 1);
      const float way = Distance(before, drive.Place());
      // Head on, the wall must stop the runner; at 60 degrees it must slide along. Both cases are
      // needed, or the speeds below would be compared in one situation only.
      REQUIRE((way > 5) == (yaw > 0));
      // The way was covered in exactly one second, so its length is also the true speed that the
      // reported ones must match.
      CHECK(Length(drive.robot->Velocity()) == doctest::Approx(way).epsilon(.05));
      CHECK(Length(drive.robot->smoothVelocity) == doctest::Approx(way).epsilon(.05));
    }
  }
}

TEST_CASE("a wall that a robot touches takes neither its jump nor its climb as a helicopter") {
  constexpr float Wall = 30;
  TestDrive drive;
  drive.StartOnFloor(Robots::Assault);
  PlaceBlock({{0, 50, Wall + 5}, {}}, {200, 100, 10});
  drive.HoldUntil(
      Ahead, [&] { return drive.Place().z > Wall - 3; }, 5);
  drive.Hold(Ahead, 1);
  Pilot::Current().Jump();
  drive.Hold(Ahead, 1);
  CHECK(drive.greatestHeight > 3);

  drive.robot->playerCustomization->Fit(Robots::Helicopter);
  // The wall's face is at z 30, so the helicopter takes off 2.5 from it and is pressed against it
  // while it climbs.
  drive.Reset({{0, 0, Wall - 2.5f}});
  Pilot::Current().Jump();
  drive.Look(-45, 0);
  drive.Hold(Ahead, 3);
  CHECK(drive.Velocity().y > 3);
}

TEST_CASE("a helicopter that strikes a wall aslant is not tipped over backwards and driven off") {
  TestDrive drive;
  drive.StartOnFloor({.bodyType = BodyType::Buggy, .movementType = MovementType::HelicopterHuman});
  PlaceBlock({{0, 30, 200}, About(Up, 20)}, {600, 60, 10});
  Pilot::Current().Jump();
  drive.Look(-12, 0);
  drive.Hold(Ahead, 3);
  drive.Look(0, 0);
  // The impact is recognised by the loss of forward speed. Reaching the limit would mean that the
  // wall was never struck.
  REQUIRE(drive.HoldUntil(
              Ahead, [&] { return drive.Velocity().z < 10; }, 10) < 10);
  const float struck = drive.Place().z;
  drive.Hold(Ahead, 3);
  CHECK(drive.Place().z > struck - 3);
}

TEST_CASE("a helicopter's turbo takes it ahead and ends without a jolt, also where it took off just after") {
  // Zero takes off before the turbo. With 2.2 the robot starts its turbo on the ground and jumps
  // that many seconds later, when the turbo has just run out.
  for (const float takeOff : {0.f, 2.2f}) {
    TestDrive drive;
    drive.StartOnFloor(Robots::Helicopter);
    if (takeOff == 0) Pilot::Current().Jump();
    drive.Hold(Ahead, 4);
    const float cruise = drive.Speed();
    Pilot::Current().UseTurbo();
    float fastest = 0, hardest = 0, last = cruise;
    for (int frame = 0; frame < 240; frame++) {
      // Turns seconds into a frame number: with frames of 1/60 second, 2.2 becomes frame 132.
      if (takeOff > 0 && frame == Round(takeOff / drive.frameTime)) Pilot::Current().Jump();
      drive.Hold(Ahead, drive.frameTime);
      fastest = std::max(fastest, drive.Speed());
      // Keeps the greatest loss of speed from one frame to the next; gains come out negative and
      // never replace it. This is what makes a jolt visible.
      hardest = std::max(hardest, last - drive.Speed());
      last = drive.Speed();
    }
    CHECK(drive.robot->flying);
    CHECK(fastest > 1.25f * cruise);
    CHECK(hardest < 1);
    CHECK(last == doctest::Approx(cruise).epsilon(.02));
  }
}

TEST_CASE("who flies into a rock face stays in the air, and a helicopter sinks along it when asked to") {
  for (const RobotParts& parts : {Robots::Helicopter, Robots::Wings})
    for (const float slope : {50.f, 65.f}) {
      CAPTURE(NameOf(*parts.movementType));
      CAPTURE(slope);
      TestDrive drive;
      drive.StartOnFloor(parts);
      PlaceRamp(300, slope, 200);
      Pilot::Current().Jump();
      drive.Look(-20, 0);
      drive.HoldUntil(
          Ahead, [&] { return drive.Place().y > 20; }, 15);
      drive.Look(0, 0);
      drive.HoldUntil(
          Ahead, [&] { return drive.Place().z > 300; }, 15);
      drive.Hold(Ahead, 5);
      const float height = drive.Place().y;
      CHECK(drive.robot->flying);
      CHECK(height > 30);
      // Wings have no way to sink on the spot, so the pull on the stick is only tried with a
      // rotor.
      if (!drive.robot->HasRotor()) continue;
      drive.Hold({0, -1}, 2);
      CHECK(drive.Place().y < height - 10);
    }
}

TEST_CASE("a helicopter that climbs over a wall and touches its edge with one wheel flies on") {
  // The block is centred on the ground with twice this height, so its top lies at the height
  // itself. Three heights half a unit apart vary how the wheels meet the edge.
  for (const float height : {30.f, 30.5f, 31.f}) {
    CAPTURE(height);
    TestDrive drive;
    drive.StartOnFloor(Robots::Helicopter);
    PlaceBlock({Forward * 60, About(Up, 35)}, {8, 2 * height, 8});
    Pilot::Current().Jump();
    drive.Look(-12, 0);
    drive.HoldUntil(
        Ahead, [&] { return drive.Place().z > 75; }, 8);
    CHECK(drive.robot->flying);
  }
}

TEST_CASE("with camera steering a robot takes the stick's heading and holds it") {
  TestDrive drive;
  drive.StartOnFloor(Robots::Scout);
  UISettings::Set("MOVEMENT_SETTING", static_cast<int>(MovementSetting::MoveToJoystick));
  drive.Hold(Ahead, 3);
  drive.Look(10, 90);
  CHECK(drive.HoldUntil(
            Ahead, [&] { return drive.Heading() > 85; }, 5) < 1.5f);
  // The stick points 45 degrees to the left of a view at 90, so the heading to take and hold is
  // 45.
  drive.Hold({-1, 1}, 3);
  CHECK(std::fabs(drive.Heading() - 45) < 2);
}

TEST_CASE("wings take off from standing with a level view") {
  for (const MovementType type : {MovementType::Wings, MovementType::WingsAlien}) {
    TestDrive drive;
    drive.StartOnFloor(RobotOn(type));
    Pilot::Current().Jump();
    drive.Hold(Ahead, 1);
    // Waits for the wings to sink below 2.5. Using up all four seconds is the good outcome here:
    // it never happened.
    CHECK(drive.HoldUntil(
              Ahead, [&] { return drive.Place().y < 2.5f; }, 4) >= 4);
    CHECK(drive.Velocity().y > 0);
  }
}

// Leaves the robot climbing in free flight with the view still 20 degrees up, so callers set their
// own view before they measure level flight.
static void ClimbOnWings(TestDrive& drive) {
  drive.StartOnFloor(Robots::Wings);
  drive.Hold(Ahead, 2);
  Pilot::Current().Jump();
  drive.Look(-20, 0);
  drive.Hold(Ahead, 3);
}

TEST_CASE("wings that a wall has stopped turn away from it as quickly as in flight") {
  TestDrive drive;
  ClimbOnWings(drive);
  // Placed only after the climb; its near face is at z 300, far enough ahead to be met in steady
  // flight.
  PlaceBlock({Forward * 305, {}}, {400, 400, 10});
  drive.Look(0, 0);
  REQUIRE(drive.HoldUntil(
              Ahead, [&] { return drive.Velocity().z < 5; }, 15) < 15);
  drive.Look(-15, 180);
  // The absolute value is taken because the wings may turn round to either side.
  CHECK(drive.HoldUntil(
            Ahead, [&] { return std::fabs(drive.Heading()) > 150; }, 9) < 2.5f);
  drive.Hold(Ahead, 4);
  CHECK(drive.robot->flying);
  CHECK(drive.Velocity().z < -10);
}

TEST_CASE("wings don't slide on past a bend, but soon fly where their nose points") {
  TestDrive drive;
  ClimbOnWings(drive);
  drive.Look(0, 90);
  drive.Hold(Ahead, 3);
  CHECK(Angle(drive.Velocity(), Right) < 10);
}

TEST_CASE("wings roll without leaving their course") {
  TestDrive drive;
  ClimbOnWings(drive);
  drive.Look(0, 0);
  drive.Hold(Ahead, 2);
  // In the air, with the view straight ahead, the same jump wish makes the wings roll.
  Pilot::Current().Jump();
  drive.Hold(Ahead, 0.42f);
  const SceneObject& seen = *drive.robot->rotationTransform;
  CHECK(seen.Above().y < -0.9f);
  // The roll happens in rotationTransform only. The seen part is upside down while the robot
  // itself stays level, which is why its course doesn't change.
  CHECK(drive.Tilt() < 5);
  drive.Hold(Ahead, 0.5f);
  // Compared exactly: a remainder left after each roll would add up and leave the visible robot
  // askew.
  CHECK(seen.local == Origin);
  CHECK(std::fabs(drive.Heading()) < 2);
}

TEST_CASE("a flip swings wings round to where one looks, sooner than any bend") {
  float turned[2];
  for (const bool flips : {false, true}) {
    TestDrive drive;
    ClimbOnWings(drive);
    drive.Look(0, 120);
    // The only difference between the two passes; with the view 120 degrees aside, the jump
    // becomes a turn towards it.
    if (flips) Pilot::Current().Jump();
    drive.Hold(Ahead, 0.5f);
    turned[flips] = drive.Heading();
    drive.Hold(Ahead, 1);
    CHECK(drive.Place().y > 5);
  }
  CHECK(turned[false] < 60);
  CHECK(std::fabs(turned[true] - 120) < 20);
}

TEST_CASE("nothing that was asked of the last robot moves the next one") {
  TestDrive drive;
  ClimbOnWings(drive);
  // Leaves a stick to the right, a view and a running turbo behind, which the respawn has to
  // forget.
  drive.Hold(AheadRight, 1);
  Pilot::Current().UseTurbo();
  drive.robot->TakeOffMap();
  drive.robot->LocalRespawn(Up * 20);
  // Read after the respawn, so that only turning caused by leftover wishes can change it.
  const float heading = drive.Heading();
  drive.Hold(Released, 2);
  CHECK(std::fabs(drive.Heading() - heading) < 2);
  CHECK(Turbo::Current().TurboRemaining() == 100);
}

TEST_CASE("no wish moves a robot that is fitting a part, and stopped time harms none") {
  TestDrive drive;
  drive.StartOnFloor(Robots::Scout);
  Pilot::Current().attachingItem = true;
  // Both wishes are made while the flag is set, and must be dropped as well as the stick.
  Pilot::Current().Jump();
  Pilot::Current().UseTurbo();
  drive.Hold(AheadRight, 1);
  CHECK(Length(drive.Place()) < 0.2f);

  Pilot::Current().attachingItem = false;
  drive.Hold(AheadRight, 2);
  // Frames go on while no time passes, so anything divided by the frame's time could turn into
  // NaN. The final speed check would fail on that too, as NaN compares false.
  Clock::timeScale = 0;
  drive.Hold(AheadRight, 0.2f);
  Clock::timeScale = 1;
  drive.Hold(Ahead, 1);
  CHECK(drive.Speed() > 15);
}

TEST_CASE("a push moves a robot soundly whose weight an operator's tuning takes away") {
  TestDrive drive;
  // Changes the shared catalogue entry before the robot is built from it. A push divided by a mass
  // of zero would have no bound, hence the limit on height.
  PlayerCustomizables::Get(BodyType::Buggy).mass = 0;
  drive.StartOnFloor(Robots::Scout);
  drive.robot->rigidbody->PushAt(Up * 500, drive.Place(), PushKind::Impulse);
  drive.Hold(Released, 1);
  CHECK(drive.greatestHeight < 5);
}

TEST_CASE("a robot stands still where an operator's tuning takes away more than all its speed") {
  TestDrive drive;
  // Set before the robot starts, so that its speeds are already worked out with the negative
  // factor.
  GlobalConfig::Current().topSpeedMultiplier = -1;
  drive.StartOnFloor(Robots::Scout);
  drive.Hold(Ahead, 1);
  CHECK(drive.Speed() < 1);
}

TEST_CASE("a helicopter flies level where an operator's tuning takes away more than all its pitch") {
  TestDrive drive;
  GameSettings::Heli().heliXRotationLimit = -1;
  drive.StartOnFloor(Robots::Helicopter);
  Pilot::Current().Jump();
  drive.Hold(Ahead, 2);
  CHECK(drive.robot->flying);
  // An upward share of 0.9 allows a lean of about 25 degrees.
  CHECK(drive.robot->Object().Above().y > 0.9f);
}

TEST_CASE("a bot drives and flies by its own input, also where frames are slower than physics steps") {
  TestDrive drive(20);
  drive.StartOnFloor(Robots::Scout);
  Player& car = PlaceRobot(Robots::Scout, {Right * 20, {}});
  Player& helicopter = PlaceRobot(Robots::Helicopter, {Right * -20, {}});
  drive.Hold(Released, 1);
  car.carController->forcedInput = helicopter.carController->forcedInput = Ahead;
  // The bots are told directly, not through Pilot::Current(), which speaks for the player's robot
  // alone.
  helicopter.Jump();
  car.TryUseTurbo();
  drive.Hold(Released, 6);
  CHECK(car.Velocity().z == doctest::Approx(car.carController->maxSpeed).epsilon(0.05));
  // The car's turbo must not be paid from the player's store, nor may the bots' input move the
  // player's robot, which the last check shows.
  CHECK(Turbo::Current().TurboRemaining() == 100);
  CHECK(helicopter.Velocity().z > 10);
  CHECK(helicopter.Object().Position().y > 2);
  CHECK(Length(drive.Place()) < 0.2f);
}

TEST_CASE("a robot that has slipped through a thin wall is pulled back, one that was put there is not") {
  TestDrive drive;
  drive.StartOnFloor(Robots::Scout);
  drive.Hold(Ahead, 4);
  // Wall and hull don't meet, so that nothing but the guard can stop it.
  const float wallZ = drive.Place().z + 10;
  Collider& wall = PlaceBlock({{0, 5, wallZ}, {}}, {50, 10, 0.1f});
  for (Collider* own : drive.robot->Object().AllBelow<Collider>()) wall.Ignore(*own);
  drive.Hold(Ahead, 1);
  // With the colliders ignoring each other, staying near the wall can only be the guard's doing.
  CHECK(drive.Place().z < wallZ + 1);
  // Passes the same wall, but by being placed. The guard has to take the new position as its
  // starting point instead of pulling the robot back.
  drive.Reset({Forward * (wallZ + 20), {}});
  CHECK(drive.Place().z > wallZ + 15);
}
