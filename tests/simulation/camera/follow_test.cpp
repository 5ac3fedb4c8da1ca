/*
 * Sets robots into scenes of blocks, roofs and whole maps, lets simulated time pass, and measures
 * where the camera stands, what it sees and how it shakes. Most cases make a TestView, start a
 * robot in it, steer with a stick or a look, and then compare the eye, the field of view or the
 * robot's opacity with limits. Physics rays serve as the measure of what hides what. Settings,
 * clock scale, screen size and screen state are reached through static calls, so several cases put
 * them back by hand before they end.
 */
#include <doctest/doctest.h>

#include "base/clock.h"
#include "camera/aim_ray.h"
#include "camera/camera_manager.h"
#include "camera/car_smooth_follow.h"
#include "camera/free_spectator.h"
#include "camera/look_angles.h"
#include "catalogue/weapon.h"
#include "core/debug_values.h"
#include "core/frame_context.h"
#include "core/screen_state.h"
#include "core/ui_settings.h"
#include "device/input.h"
#include "input/pilot.h"
#include "physics/cast.h"
#include "physics/rigid_body.h"
#include "picture/camera.h"
#include "picture/display.h"
#include "picture/ground.h"
#include "support/physics_yard.h"
#include "support/test_fight.h"
#include "support/test_view.h"
#include "tuning/camera_recoil.h"

using doctest::Approx;

TEST_CASE("every kind of robot fills about a third of the picture and leaves the crosshair free") {
  for (const RobotParts& parts :
       {Robots::Assault, Robots::Tank, Robots::Legs, Robots::Helicopter, Robots::Wings}) {
    CAPTURE(NameOf(*parts.movementType));
    TestView view;
    view.StartOnFloor(parts);
    // Once standing and once at full throttle, each for two seconds so that the camera has settled
    // before it is measured.
    for (const Vector2 stick : {Vector2{}, Vector2{0, 1}}) {
      view.Hold(stick, 2);
      const TestView::OnScreen seen = view.Seen(*view.robot);
      // Height and top are shares of the picture, counted downwards from its upper edge. A robot
      // with its top at 0.5 and a height of 0.35 ends at 0.85 and passes; with its top at 0.7 it
      // would end at 1.05, cut off below.
      CHECK(seen.height > 0.2f);
      CHECK(seen.height < 0.42f);
      CHECK(seen.top > 0.41f);
      CHECK(seen.top + seen.height < 1);
    }
  }
}

// Of a foe that stands so far ahead, beside or above the own robot.
static float ShareSeenAhead(const RobotParts& parts, float distance) {
  TestView view;
  view.StartOnFloor(parts);
  Player& foe = PlaceRobot(Robots::Alien, {Forward * distance, About(Up, 200)});
  view.Run(0.5f);
  // Only hits on the own body count. Without this filter a ray that ends on the foe's own hull
  // would be taken for a hidden point.
  const auto isOwn = [&](const Collider& collider) { return collider.Body() == view.robot->rigidbody; };
  const Vector3 eye = view.Eye().position;
  int seen = 0, points = 0;
  for (const float aside : {-0.8f, -0.4f, 0.f, 0.4f, 0.8f})
    for (float height = 0.2f; height < 2; height += 0.2f) {
      // The direction isn't normalised, because its length is also the reach of the ray: whatever
      // stands behind the tested point can't hide it.
      const Vector3 way = foe.Object().Position() + Vector3{aside, height, 0} - eye;
      const bool isHidden = CastRay({eye, way}, Length(way),
                                    {.layers = CameraManager::OnlyPlayerRaycastMask(), .accepts = isOwn})
                                .has_value();
      seen += !isHidden;
      points++;
    }
  // The cast comes before the division, as two integers would give 0 for any share below 1.
  return float(seen) / points;
}

TEST_CASE("a foe straight ahead on level ground is seen past the own robot, however tall that is") {
  for (const RobotParts& parts :
       {Robots::Scout, Robots::Assault,
        RobotParts{.bodyType = BodyType::Mammoth,
        .movementType = MovementType::HugeWheels,
        .turretType = TurretType::Heavy},
        RobotParts{.bodyType = BodyType::SquareBot,
        .movementType = MovementType::BigBotWheels,
        .turretType = TurretType::ZovozeHeavy},
        RobotParts{.movementType = MovementType::Walker, .turretType = TurretType::Square}, Robots::Legs,
        Robots::Helicopter}) {
    CAPTURE(NameOf(parts.bodyType));
    CAPTURE(NameOf(*parts.movementType));
    // The nearer the foe, the more of him the own robot may cover. On a grid of 45 points, above
    // 0.3 means at least 14 seen, and above 0.9 at least 41.
    CHECK(ShareSeenAhead(parts, 10) > 0.3f);
    CHECK(ShareSeenAhead(parts, 15) > 0.6f);
    CHECK(ShareSeenAhead(parts, 25) > 0.9f);
  }
}

TEST_CASE("an aircraft doesn't hide what one aims at below it") {
  for (const RobotParts& parts : {Robots::Helicopter, Robots::Wings}) {
    CAPTURE(NameOf(*parts.movementType));
    TestView view;
    view.StartOnFloor(parts);
    Pilot::Current().Jump();
    for (const float throttle : {0.f, 1.f})
      for (const float steepness : {50.f, 60.f, 70.f}) {
        CAPTURE(throttle);
        CAPTURE(steepness);
        // Negative pitch looks up and positive pitch down. The climb is repeated for each angle,
        // so height lost in the round before doesn't carry over.
        view.Look(-20, 0);
        view.HoldUntil(
            {0, 1}, [&] { return view.Place().y > 60; }, 15);
        view.Look(steepness, 0);
        view.Hold({0, throttle}, 1.5f);
        // On the ground the ray would say nothing about an aircraft, so the case stops here if the
        // robot has landed.
        REQUIRE(view.robot->flying);
        CHECK_FALSE(CastRay(CrosshairRay(), 20, {.layers = CameraManager::OnlyPlayerRaycastMask()}));
      }
  }
}

TEST_CASE(
    "in first person the own robot leaves the middle of the view free, at full speed and with own camera "
    "values too") {
  // These are variants with a tall turret and with three guns, parts that could reach into a view
  // from within the robot.
  RobotParts tallHelicopter = Robots::Helicopter;
  tallHelicopter.turretType = TurretType::Square;
  RobotParts threeGuns = Robots::Tank;
  threeGuns.turretType = TurretType::Heavy;
  threeGuns.weapons = std::vector(3, WeaponType::Sniper);
  for (const RobotParts& parts : {Robots::Scout, Robots::Tank, threeGuns, Robots::Legs, tallHelicopter}) {
    CAPTURE(NameOf(*parts.movementType));
    TestView view;
    UISettings::Set("FPS_MODE", true);
    UISettings::Set("CUSTOM_CAMERA_SETTINGS", true);
    view.StartOnFloor(parts);
    for (const Vector2 stick : {Vector2{}, Vector2{0, 1}}) {
      view.Hold(stick, 2);
      // Three points side by side, a little off half the height. On a picture of 1280 by 720 the
      // first is x = 384, y = 396. No robot's collider may lie within 10 of the eye along these
      // rays.
      for (const float across : {0.3f, 0.5f, 0.7f}) {
        const Vector2 screen = Display::Size();
        const Ray ray = Camera::Main()->Through({across * screen.x, 0.55f * screen.y});
        CHECK_FALSE(CastRay(ray, 10, {.layers = CameraManager::OnlyPlayerRaycastMask()}));
      }
    }
  }
}

TEST_CASE("the camera gives way to walls in time and never enters one") {
  // The lambda captures nothing and so converts to a plain function pointer like its neighbours;
  // with a capture it would not compile here.
  void (*const places[])() = {PlaceLane, PlacePillars, [] { PlaceRoof(3.4f); }};
  for (int place = 0; place < 3; place++) {
    CAPTURE(place);
    TestView view;
    // The walls are placed before the robot starts, so they are around the camera from its first
    // frame on.
    places[place]();
    view.StartOnFloor(Robots::Assault);
    const WallFigures figures = MeasureAmongWalls(view, 90);
    CHECK(figures.framesInside == 0);
    CHECK(figures.fastestApproach < 1);
  }
}

TEST_CASE("the camera doesn't leap onto a robot that drives under a low bridge") {
  for (const RobotParts& parts : {Robots::Scout, Robots::Hover})
    for (const float height : {2.2f, 3.f}) {
      CAPTURE(NameOf(*parts.movementType));
      CAPTURE(height);
      TestView view;
      // For a height of 2.2 the block's centre is at 3.7. Half its depth, tilted by 15 degrees,
      // shifts an edge by about 1.04, and half its thickness takes 0.97: the underside falls from
      // about 3.8 at the near edge to 1.7 at the far one.
      PlaceBlock({{0, height + 1.5f, 60}, About(Right, -15)}, {30, 2, 8});  // lowest at its far side
      view.StartOnFloor(parts);
      view.Look(13, 0);
      float fastestApproach = 0, distance = 0;
      while (view.Place().z < 75) {
        view.Hold({0, 1}, view.frameTime);
        // The exchange stores the new distance and returns that of the frame before. In the first
        // frame this is 0, so the difference is negative and doesn't count as an approach.
        const float before =
            std::exchange(distance, Distance(view.Eye().position, view.robot->centerPosition));
        fastestApproach = std::max(fastestApproach, before - distance);
      }
      // The limit holds for a single frame: from 7 to 5.8 is an approach of 1.2 and passes, while
      // a leap from 7 to 5 fails.
      CHECK(fastestApproach < 1.6f);
    }
}

TEST_CASE("with a wall behind the robot the camera stands before it, and draws back once it is gone") {
  TestView view;
  // With a depth of 1 around z = -4.5, the wall's face towards the robot is at -4. The expected
  // eye at -3.7 is thus 0.3 before it, and the tolerance of about 0.14 still keeps it out of the
  // wall.
  SceneObject& wall = PlaceBlock({{0, 5, -4.5f}, {}}, {20, 10, 1}).Object();
  view.StartOnFloor(Robots::Assault);
  CHECK(view.Eye().position.z == Approx(-3.7).epsilon(0.03));
  wall.Destroy();
  view.Run(1);
  // Beyond -6 the eye is behind the place where the wall stood, so it has really drawn back.
  CHECK(view.Eye().position.z < -6);
}

TEST_CASE("a robot that stops before a container isn't hidden by it for long") {
  for (const RobotParts& parts : {Robots::Scout, Robots::Assault, Robots::Tank})
    for (const float height : {2.6f, 3.6f}) {
      CAPTURE(NameOf(parts.bodyType));
      CAPTURE(height);
      TestView view;
      view.StartOnFloor(parts);
      // The container comes after the robot has started and covers z from -6.2 to -3.8, across the
      // line on which the camera looks from behind. The camera then has two seconds to find a
      // clear way.
      PlaceBlock({{0, height / 2, -5}, {}}, {6, height, 2.4f});
      view.Run(2);
      CHECK(IsWayClear(view.Eye().position, view.robot->centerPosition + Up * 0.5f));
    }
}

TEST_CASE("a robot that stands on its nose between the camera and a wall doesn't hide the view") {
  TestView view;
  PlaceBlock({{0, 5, -4}, {}}, {20, 10, 1});
  view.StartOnFloor(Robots::Assault);
  // Full opacity at the start shows that the later drop comes from the robot's stance and not from
  // the wall alone.
  CHECK(view.robot->opacity == 1);
  for (float time = 0; time < 0.5f; time += view.frameTime) {
    // Placed anew in each frame, since physics would otherwise tip the robot back or let it fall
    // during the half second.
    view.robot->rigidbody->Place({Up * 1.5f, About(Right, 70)});
    view.Run(view.frameTime);
  }
  CHECK(view.robot->opacity < 1);
  // Another control type must not bring the robot back to full opacity, not even for the one frame
  // that follows.
  Pilot::Current().SetActiveControlType(ActiveControlType::Gun);
  view.Run(view.frameTime);
  CHECK(view.robot->opacity < 1);
}

TEST_CASE("a helicopter that rises to a roof doesn't hide what one aims at") {
  TestView view;
  view.StartOnFloor(Robots::Helicopter);
  // The underside is at 12, which is 16 less half the thickness of 8. The block comes after the
  // start, and is wide enough that four seconds of flight per pitch don't lead out from under it.
  PlaceBlock({Up * 16, {}}, {1000, 8, 1000});
  CHECK(view.robot->opacity == 1);
  Pilot::Current().Jump();
  for (const float pitch : {0, -20, -45}) {
    CAPTURE(pitch);
    view.Look(pitch, 0);
    view.Hold({0, 1}, 4);
    CHECK(view.robot->opacity < 1);
  }
}

TEST_CASE("a helicopter that glides along a ceiling doesn't flicker") {
  TestView view;
  view.StartOnFloor({.bodyType = BodyType::Angled, .movementType = MovementType::HelicopterHuman});
  // The underside is at 6, so the helicopter soon meets it and stays close below it.
  PlaceBlock({Up * 6.5f, {}}, {2000, 1, 2000});
  Pilot::Current().Jump();
  int changes = 0;
  for (float time = 0, opacity = 1; time < 20; time += view.frameTime) {
    // Pitch swings between -6 and 14 and yaw by 40 to either side, at different rates, so that the
    // view meets the ceiling in ever new ways.
    view.Look(4 + 10 * std::sin(time * 1.1f), 40 * std::sin(time * 0.7f));
    view.Hold({0, std::sin(time * 0.9f) > -0.3f ? 1.f : 0.f}, view.frameTime);
    // Each frame whose opacity differs from the last one counts. A slow fade would count once per
    // frame and exceed the limit, so only a few clean switches in 20 seconds pass.
    changes += std::exchange(opacity, view.robot->opacity) != view.robot->opacity;
  }
  CHECK(changes < 4);
}

TEST_CASE("after a death the camera looks over a wall at the killer") {
  TestView view;
  view.StartOnFloor(Robots::Assault);
  Player& killer = PlaceRobot(Robots::Assault, {{40, 0, 0}, {}});
  view.Run(1);
  // The wall reaches from the floor to 6 and 30 to either side, so a level line from the robot to
  // the killer would end at it.
  PlaceBlock({{8, 3, 0}, {}}, {1, 6, 60});
  view.BeKilledBy(&killer);
  view.Run(1.9f);
  CHECK(IsWayClear(view.Eye().position, killer.centerPosition));
  CHECK(view.DegreesOffCrosshair(killer.centerPosition) < 3);
}

TEST_CASE("who dies by their own hand in the sights or in first person doesn't see the wreck from within") {
  TestView view;
  view.StartOnFloor(Robots::Tank);
  // doctest runs the whole case anew for each subcase, so both ways of dying start with a fresh
  // view and robot.
  SUBCASE("in the sights") {
    view.EnterSights();
  }
  SUBCASE("in first person") {
    UISettings::Set("FPS_MODE", true);
  }
  view.Run(1);
  const Vector3 wreck = view.robot->centerPosition;
  // Victim and killer are the same robot here, so there is nobody else for the camera to turn to.
  view.BeKilledBy(view.robot);
  view.Run(1);
  CHECK(Distance(view.Eye().position, wreck) > 4);
  // A failed CHECK doesn't leave the case, so the setting is put back even then.
  UISettings::Set("FPS_MODE", false);
}

TEST_CASE("rolling over doesn't throw the view round") {
  // A step of one degree may change the seen roll by one degree, with 0.01 left for rounding. A
  // result that wrapped from 180 to -180 would differ by nearly 360 and fail.
  for (float roll = 0; roll < 360; roll += 1)
    REQUIRE(std::abs(RollSeenFrom(0, About(Forward, roll + 1)) - RollSeenFrom(0, About(Forward, roll))) <
            1.01f);
  // Rules out a function that passes the loop by returning the same value for every roll.
  CHECK(RollSeenFrom(0, About(Forward, 20)) == Approx(20));
}

TEST_CASE("shakes go by power and distance, are alike at any frame rate, and end") {
  for (const float framesPerSecond : {30.f, 120.f}) {
    TestView view(framesPerSecond);
    view.StartOnFloor(Robots::Assault);
    view.Run(1);
    const Rotation calm = view.Eye().rotation;
    const auto blast = [&](float power, float away) {
      const Jolt jolt{
          .position = Forward * away, .power = power, .curves = CameraRecoil::Named("recoil_explosion")};
      return view.KickOf([&] { view.Follow().Explosion(jolt); });
    };
    CHECK(blast(100, 5) > 2);
    CHECK(blast(10, 5) < 0.7f);
    CHECK(blast(100, 40) < 0.4f);
    // A power that is not a number must neither kick the view nor spread into its rotation.
    CHECK(blast(NAN, 5) < 0.05f);

    Weapon cannon;
    cannon.recoilScriptable = "recoil_cannon";
    // doctest multiplies epsilon by one plus the larger value, so this accepts kicks from about
    // 1.3 to 3.7.
    CHECK(view.KickOf([&] { view.Follow().Shot(cannon); }) == Approx(2.3).epsilon(0.3));
    CHECK(view.KickOf([&] {
      Player::gotHit.Raise({*view.robot, *view.robot, {.weaponType = WeaponType::None}, 80});
    }) > 0.02f);
    // After all the kicks the view is back where it was when calm, so no shake leaves a lasting
    // turn.
    CHECK(Angle(view.Eye().rotation, calm) < 0.1f);
    CHECK(view.KickOf([] { Pilot::Current().Jump(); }, 0.4f) == Approx(1.1).epsilon(0.2));
  }
}

TEST_CASE("the hand brake shakes the view at any frame rate, and letting go of the throttle does not") {
  for (const float framesPerSecond : {30.f, 60.f, 120.f}) {
    CAPTURE(framesPerSecond);
    TestView view;
    view.frameTime = 1 / framesPerSecond;
    view.StartOnFloor(Robots::Assault);
    const auto greatestShake = [&](bool brakes) {
      view.Hold({0, 1}, 3);
      Pilot::Current().SetHandBrake(brakes);
      float greatest = 0;
      for (float time = 0; time < 0.8f; time += view.frameTime) {
        // Both runs let go of the throttle, which leaves the brake as their only difference.
        view.Hold({}, view.frameTime);
        greatest = std::max(greatest, Length(DebugValues::Current().shakingAngles));
      }
      return greatest;
    };
    // The run without the brake has to come first: nothing releases the brake after the second,
    // and it would then be on during the run-up.
    CHECK(greatestShake(false) < 0.1f);
    CHECK(greatestShake(true) > 0.3f);
  }
}

TEST_CASE("a dead robot's camera stays, turns to the killer, flies to him, and cuts to the respawn") {
  TestView view;
  view.StartOnFloor(Robots::Assault);
  Player& killer = PlaceRobot(Robots::Assault, {{40, 0, -10}, {}});
  view.Run(1);
  const Vector3 lastPlace = view.Eye().position;
  view.BeKilledBy(&killer);
  view.Run(1.9f);
  // So far the camera has only turned and narrowed its view; the flight begins later.
  CHECK(Distance(view.Eye().position, lastPlace) < 0.01f);
  CHECK(view.DegreesOffCrosshair(killer.centerPosition) < 2);
  CHECK(view.FieldOfView() < 15);

  SUBCASE("the killer stays") {
    UISettings::Set("FPS_MODE", true);  // holds for the own robot only
    view.Run(3);
    const float distance = Distance(view.Eye().position, killer.centerPosition);
    CHECK(distance > 4);
    CHECK(distance < 12);
    UISettings::Set("FPS_MODE", false);
  }
  SUBCASE("the player watches another during the flight") {
    view.Run(0.4f);
    Player& other = PlaceRobot(Robots::Assault, {{-300, 0, 100}, {}});
    view.Follow().spectatingPlayer = other;
    view.Run(view.frameTime);
    // The other robot is over 300 away from the killer, so only a cut can bring the eye this near
    // within one frame.
    CHECK(Distance(view.Eye().position, other.centerPosition) < 12);
  }
  SUBCASE("the killer leaves during the flight") {
    view.Run(0.4f);
    killer.Object().Destroy();
    view.Run(1);
    CHECK(IsFinite(view.Eye().position));
  }

  // The lines from here on run after each subcase, so the respawn must work after a finished
  // flight, a changed target and a vanished killer alike.
  const Pose spawn{{-300, 0, 200}, About(Up, 90)};
  view.robot->rigidbody->Place(spawn);
  view.robot->health = 100;
  view.robot->timeLastRespawned = Clock::Now();
  // Place, health and time are set before the event, so whoever listens finds the robot already
  // alive at its new place.
  Player::respawned.Raise(*view.robot);
  view.Run(view.frameTime);
  CHECK(Distance(view.Eye().position, spawn.position) < 13);
  // Turned by 90 degrees the robot faces along x, so a smaller x is behind it.
  CHECK(view.Eye().position.x < spawn.position.x - 5);
  CHECK(view.FieldOfView() == Approx(60));
}

TEST_CASE("who dies before the first frame of a life sees that place, not the last life's") {
  TestView view;
  view.StartOnFloor(Robots::Assault);
  view.Run(1);
  view.BeKilledBy(nullptr);
  const Pose spawn{{-300, 0, 200}, {}};
  // No frame runs between respawn and second death. A camera that relied on its last frame would
  // remain some 360 away, at the first life's place.
  view.robot->rigidbody->Place(spawn);
  Player::respawned.Raise(*view.robot);
  view.BeKilledBy(nullptr);
  view.Run(view.frameTime);
  CHECK(Distance(view.Eye().position, spawn.position) < 10);
}

TEST_CASE("a dead robot's camera keeps a killer in the picture who speeds past far away") {
  TestView view;
  view.StartOnFloor(Robots::Assault);
  Player& killer = PlaceRobot(Robots::Assault, {{90, 0, -50}, {}});
  view.Run(1);
  view.BeKilledBy(&killer);
  for (float seconds = 0; seconds < 3.5f; seconds += view.frameTime) {
    // The killer passes his nearest point, 90 away, after 1.25 s. There 40 per second turns the
    // line of sight by about 25 degrees a second.
    killer.rigidbody->Place({Vector3{90, 0, -50 + 40 * seconds}, {}});
    view.Run(view.frameTime);
    CAPTURE(seconds);
    // The first 1.2 s are left for the turn towards him. Half the field of view is the limit
    // because the angle is measured from the centre.
    if (seconds > 1.2f)
      CHECK(view.DegreesOffCrosshair(killer.AverageTurretPosition()) < view.FieldOfView() / 2);
  }
}

TEST_CASE("a dead robot's camera flies to a far killer over the hills, not through them") {
  OfflineMatch match({.map = "NEWMARS", .bots = 1});
  Player& robot = SpawnForFight(match);
  Destroy(robot, *robot.enemyList.at(0));
  for (float seconds = 0; seconds < 3; seconds += match.frameTime) {
    match.Run(match.frameTime);
    const Vector3 eye = Camera::Main()->Object().Position();
    CAPTURE(seconds);
    // Checked in every frame, as a flight through a hill would begin and end above ground.
    CHECK(eye.y > Ground::At(eye)->height);
  }
}

TEST_CASE("screens take the camera and free the cursor") {
  TestView view;
  view.StartOnFloor(Robots::Assault);
  CHECK(Input::Cursor().isLocked);
  SceneObject& viewpoint = Scenes::Active().Add("Viewpoint");
  viewpoint.MoveTo(Vector3{1, 2, 3});
  CameraManager::SetMenuViewpoint(viewpoint);
  CameraManager::SetGarageViewpoint(viewpoint);

  // Each row names its flag by a pointer to member, so one loop can raise one screen at a time and
  // then reset the whole state.
  const struct {
    bool ScreenState::*screen;
    float height, fieldOfView;
  } rows[] = {{&ScreenState::mainMenuVisible, 2, 55},
              {&ScreenState::garageVisible, 2, 60},
              {&ScreenState::spawnScreenVisible, -5000, 60}};
  for (const auto& row : rows) {
    ScreenState::Current().*row.screen = true;
    view.Run(view.frameTime);
    CHECK(view.Eye().position.y == row.height);
    CHECK(view.FieldOfView() == Approx(row.fieldOfView));
    CHECK_FALSE(Input::Cursor().isLocked);
    ScreenState::Current() = {};
    view.Run(view.frameTime);
    CHECK(Distance(view.Eye().position, view.Place()) < 11);
  }
}

TEST_CASE("time may stand still") {
  TestView view;
  view.StartOnFloor(Robots::Assault);
  // Frames now take no time, so a look speed found by dividing by the elapsed time would not be
  // finite.
  Clock::timeScale = 0;
  view.MoveMouse({100, 0}, 0.1f);
  Clock::timeScale = 1;
  view.Run(0.1f);
  CHECK(IsFinite(view.Eye().position));
  CHECK(IsFinite(view.Follow().lookDeltaSpeed));
}

TEST_CASE("a narrower screen sees higher") {
  TestGame game;
  CHECK(CameraManager::AdjustedFOVForScreen(60) == Approx(60));
  Display::Resize(960, 720);
  // The same angle is widened as the picture goes from 16:9 to 4:3.
  CHECK(CameraManager::AdjustedFOVForScreen(60) == Approx(66.51).epsilon(0.001));
  Display::Resize(1280, 720);
}

TEST_CASE("on a map without a robot the camera flies") {
  TestView view;
  view.beforeFrame = {};
  view.Load("MarsBase");
  view.Run(0.1f);
  REQUIRE(FreeSpectator::Spectating());
  const Pose start = view.Eye();
  Input::Feed({{InputEvent::KeyDown, Key::W}});
  view.Run(1);
  // Only the way along the first line of sight counts, so a drift to the side adds nothing.
  CHECK(Dot(view.Eye().position - start.position, start.rotation * Forward) == Approx(32).epsilon(0.05));
  // Far more than a full look down, to show that the pitch stops at 80 degrees.
  view.MoveMouse({0, -9000}, 0.2f);
  view.Run(1);
  CHECK(SignedEulerOf(view.Eye().rotation).x == Approx(80).epsilon(0.01));
  view.Run(2);
  // W was never released, so the camera has been flying steeply down all this time and must still
  // end above the ground.
  CHECK(view.Eye().position.y > Ground::At(view.Eye().position)->height);
}
