/*
 * Drives the camera, the crosshair and the sights of a robot on a floor and checks where they
 * point. A test sets up what is in view, turns the look or switches the control, runs some frames
 * and compares angles or the gun's target before and after. Many cases concern the moments of
 * entering and leaving the sights, when the view passes from one camera position to another and
 * could jump, drift or lose its point. Asking to leave doesn't end aiming at once, so the runs
 * after it have to be long enough for the change.
 */
#include <doctest/doctest.h>

#include "base/value.h"
#include "camera/aim_ray.h"
#include "camera/car_smooth_follow.h"
#include "camera/free_spectator.h"
#include "camera/look_angles.h"
#include "core/ui_settings.h"
#include "environment/map_grading.h"
#include "input/pilot.h"
#include "physics/rigid_body.h"
#include "picture/camera.h"
#include "picture/display.h"
#include "picture/ground.h"
#include "support/physics_yard.h"
#include "support/screen.h"
#include "support/test_match.h"
#include "support/test_view.h"
#include "tuning/camera_settings.h"
#include "tuning/game_settings.h"
#include "weapons/guns/car_gun.h"

using doctest::Approx;

namespace {
struct Range : TestView {
  Range() { StartOnFloor(Robots::Assault); }

  // Places a robot straight ahead and gives it half a second to settle, so its middle is steady
  // when a test aims at it.
  Player& Target(float away, int team = AlienTeam) {
    Player& target = PlaceRobot(Robots::Assault, {Forward * away, {}}, team);
    Run(0.5f);
    return target;
  }
  // Works out the angles from where the eye is now. Turning shifts the eye, so each round takes
  // away most of the error that the one before left.
  void AimAt(Vector3 point) {
    for (int round = 0; round < 4; round++) {  // the camera moves as it turns
      const Vector3 angles = LookAngles(point - Eye().position);
      Look(angles.x, angles.y);
      Run(0.2f);
    }
  }
};
}  // namespace

TEST_CASE_FIXTURE(Range, "guns aim at what lies under the crosshair, but not at what stands behind them") {
  CHECK(Follow().currentGunRange > 9000);
  PlaceBlock({{0, 5, 50.5f}, {}}, {40, 10, 1});
  // This robot stands 4 behind the own one, near the line from the camera to the wall, and must
  // not be taken for the target.
  PlaceRobot(Robots::Assault, {{0, 2.5f, -4}, {}});
  Run(frameTime * 3);
  // The wall's near face is at 50.5 - 0.5 = 50, and the target lies just in front of it.
  CHECK(robot->gunTarget.z == Approx(49.9).epsilon(0.002));
  CHECK(DegreesOffCrosshair(robot->gunTarget) < 0.01f);
}

TEST_CASE_FIXTURE(Range, "the robot under the crosshair is marked") {
  SUBCASE("an enemy") {
    Player& enemy = Target(40);
    AimAt(enemy.centerPosition);
    CHECK(Follow().playerAimingOn == &enemy);
    CHECK(enemy.aimingDirectlyOnThisPlayer);
    CHECK(enemy.angleFromCamera < 0.2f);
    // Looks 30 degrees up, which takes the crosshair off the enemy, and the mark has to go with
    // it.
    Look(-30, 0);
    Run(0.1f);
    CHECK_FALSE(enemy.aimingDirectlyOnThisPlayer);
  }
  SUBCASE("a teammate") {
    Player& mate = Target(40, HumanTeam);
    AimAt(mate.centerPosition);
    // A mate is reported by a flag of its own and doesn't get the mark of an enemy.
    CHECK(Follow().aimsAtTeammate);
    CHECK_FALSE(mate.aimingDirectlyOnThisPlayer);
  }
}

TEST_CASE_FIXTURE(
    Range, "beside an enemy, shots cross the crosshair's line at his distance, but not at a teammate's") {
  // The mate stands nearer than the enemy, so if mates counted too, the target would come out near
  // 15 instead of 40.
  Target(15, HumanTeam);
  Player& enemy = Target(40);
  AimAt(enemy.centerPosition + Vector3{3, 1, 0});
  REQUIRE(Follow().playerAimingOn == nullptr);
  CHECK(robot->gunTarget.z == Approx(40).epsilon(0.08));
  // At 14 to the side the enemy no longer sets the distance, and the target moves out beyond him.
  AimAt(enemy.centerPosition + Vector3{14, 1, 0});
  CHECK(robot->gunTarget.z > 50);
}

TEST_CASE_FIXTURE(Range, "into the sights, zooming and out again, the crosshair stays on its point") {
  // The case runs once for each subcase: with the wall at 15, at 120, and at 15 with the other
  // camera setting.
  float away = 15;
  SUBCASE("near") {}
  SUBCASE("far") {
    away = 120;
  }
  SUBCASE("with a camera that looks beside its aim") {
    GameSettings::Camera().AdjustCameraToCenterAroundCrosshair = false;
  }
  PlaceBlock({{0, 5, away}, {}}, {40, 10, 1});
  Run(1);
  // Remembers the spot on the wall as a point in the world. All later checks measure how far the
  // crosshair has strayed from it, so small errors can't add up unseen.
  const Vector3 point = robot->gunTarget;
  CHECK(EnterSights() < 0.3f);
  Run(0.5f);
  REQUIRE(robot->aiming);
  CHECK(Follow().cameraCloseEnoughToAim);
  CHECK(Camera::Main()->grading.cube == CubeNamed("cube_aim_human"));
  CHECK(DegreesOffCrosshair(point) < 0.15f);

  const float wide = FieldOfView();
  FeedFrame({{.kind = InputEvent::MouseWheel, .moved = {0, 9}}});
  Run(0.6f);
  CHECK(FieldOfView() < wide - 10);
  CHECK(DegreesOffCrosshair(point) < 0.15f);

  // Changing guns in the sights must neither end the aiming nor move the crosshair.
  Pilot::Current().EquipWeapon(1, false, 0);
  Run(frameTime * 2);
  CHECK(robot->aiming);
  CHECK(DegreesOffCrosshair(point) < 0.15f);

  LeaveSights();
  Run(0.5f);
  CHECK_FALSE(robot->aiming);
  CHECK(FieldOfView() == Approx(60));
  CHECK(DegreesOffCrosshair(point) < 0.3f);
}

TEST_CASE_FIXTURE(Range,
                  "right before a wall or a mate, the view doesn't tip on the way into the sights or out") {
  const auto pitch = [] { return LookAngles(CrosshairRay().direction).x; };
  SUBCASE("a wall") {
    PlaceBlock({{0, 5, 4}, {}}, {40, 10, 1});
  }
  SUBCASE("a mate") {
    Target(4.5f, HumanTeam);
  }
  Run(1);
  const float before = pitch();
  EnterSights();
  Run(0.5f);
  CHECK(std::abs(pitch() - before) < 15);
  // Levels the sights before they are left, which is why the last check compares the pitch with 0
  // and not with the one from before.
  robot->gunEulerAngles = {};
  Run(0.5f);
  LeaveSights();
  Run(0.5f);
  CHECK(std::abs(pitch()) < 15);
}

TEST_CASE_FIXTURE(Range, "a look through the sights that ends at low cover leaves the view where it was") {
  // The cover ends 0.3 above the gun. The camera outside looks over it and finds a range above 30,
  // while the sights, lower down, run into it 5 ahead.
  const float top = robot->ActiveCarGun()->Object().Position().y + 0.3f;
  PlaceBlock({{0, top / 2, 5}, {}}, {8, top, 1});
  Run(1);
  const Vector3 before = CrosshairRay().direction;
  REQUIRE(Follow().currentGunRange > 30);
  // Repeated three times, so that a slight shift on each look would add up and break the limit of
  // 2 degrees.
  for (int looks = 0; looks < 3; looks++) {
    EnterSights();
    Run(0.5f);
    REQUIRE(Follow().currentGunRange < 10);
    LeaveSights();
    Run(0.5f);
  }
  CHECK(Angle(before, CrosshairRay().direction) < 2);
}

TEST_CASE_FIXTURE(Range, "who leaves the sights while looking steeply down sees the view glide") {
  for (float steepness = 50; steepness <= 85; steepness += 5) {
    EnterSights();
    Run(0.5f);
    robot->gunEulerAngles = {steepness, 0, 0};
    Run(0.5f);
    Pilot::Current().SetActiveControlType(ActiveControlType::Vehicle);
    // Compares the view from one frame to the next rather than start with end, because a jump
    // followed by a return would otherwise go unnoticed.
    for (float time = 0; time < 0.7f; time += frameTime) {
      const Vector3 before = CrosshairRay().direction;
      Run(frameTime);
      CAPTURE(steepness);
      CHECK(Angle(before, CrosshairRay().direction) < 4);
    }
    CHECK_FALSE(robot->aiming);
  }
}

TEST_CASE_FIXTURE(Range, "who turns just after leaving the sights turns as far as by hand") {
  constexpr float Asked = 60, EachFrame = 5;
  PlaceBlock({{0, 5, 20}, {}}, {400, 10, 1});
  // Starts 30 degrees to the left, so that a turn of 60 ends 30 to the right and the wide wall
  // stays in view all the way.
  Look(0, -Asked / 2);
  Run(0.5f);
  EnterSights();
  Run(0.5f);
  const float before = LookAngles(CrosshairRay().direction).y;
  Pilot::Current().SetActiveControlType(ActiveControlType::Vehicle);
  // Long enough for the aiming to have ended, but while the view is still on its way out. The turn
  // of twelve frames at 5 degrees falls into that time.
  Run(0.15f);
  for (float turned = 0; turned < Asked; turned += EachFrame) {
    Follow().AddToLookDelta({0, EachFrame, 0});
    Run(frameTime);
  }
  Run(0.5f);
  CHECK(std::abs(LookAngles(CrosshairRay().direction).y - before - Asked) < 5);
}

TEST_CASE_FIXTURE(Range, "who leaves the sights while driving past a wall looks on the same way") {
  PlaceBlock({{0, 5, 20}, {}}, {400, 10, 1});
  // The robot faces along the wall while the view looks across at it.
  Reset({{}, About(Up, 90)});
  Look(0, 0);
  Run(frameTime);
  const auto drive = [&](ActiveControlType control) {
    Pilot::Current().SetActiveControlType(control);
    for (float time = 0; time < 0.7f; time += frameTime) {
      // Speed is set anew each frame, so 0.7 s covers about 14. A view that clung to one point of
      // the wall, 20 away, would turn by some 35 degrees; only 5 are allowed.
      robot->rigidbody->SetVelocity(Right * 20);
      Run(frameTime);
    }
    return LookAngles(CrosshairRay().direction).y;
  };
  const float inSights = drive(ActiveControlType::Gun);
  REQUIRE(robot->aiming);
  CHECK(std::abs(drive(ActiveControlType::Vehicle) - inSights) < 5);
}

TEST_CASE_FIXTURE(Range, "who has come onto a slope in the sights leaves them for a view that stands still") {
  const auto standOnSlope = [&](float seconds) {
    for (float time = 0; time < seconds; time += frameTime) {
      // Holds the robot in the same leaning pose without speed in each frame, so that if the eye
      // moves, the camera alone has moved it.
      robot->rigidbody->Place({Up, About(Right, -25)});
      robot->rigidbody->SetVelocity({});
      Run(frameTime);
    }
    return Eye().position;
  };
  EnterSights();
  standOnSlope(1.5f);
  Pilot::Current().SetActiveControlType(ActiveControlType::Vehicle);
  const Vector3 left = standOnSlope(0.5f);
  CHECK(Distance(left, standOnSlope(1.5f)) < 0.1f);
}

TEST_CASE_FIXTURE(Range, "a scope tells the angle at which one aims, also if it was entered before a wall") {
  PlaceBlock({{0, 5, 8}, {}}, {40, 10, 1});
  Run(1);
  EnterSights();
  Run(0.5f);
  // The angles shown are turned into a direction and compared with the line through the crosshair,
  // so the two can't drift apart because of the wall nearby.
  CHECK(Angle(Euler(robot->gunEulerAngles) * Forward, CrosshairRay().direction) < 0.5f);
}

TEST_CASE("the horizon doesn't jerk on the way into the sights of a helicopter, nor back") {
  TestView view;
  PlaceFloor();
  // Gives the largest change of view within a single frame over half a second. The action handed
  // over is empty, so just the passing of the frame is measured.
  const auto mostInFrame = [&](ActiveControlType control) {
    Pilot::Current().SetActiveControlType(control);
    float most = 0;
    for (float time = 0; time < 0.5f; time += view.frameTime)
      most = std::max(most, view.KickOf([] {}, view.frameTime));
    return most;
  };
  SUBCASE("that leans to its side") {
    // The block is tilted by 20 degrees, and the helicopter standing on it leans with it.
    PlaceBlock({{}, About(Forward, 20)}, {60, 4, 60});
    view.Start(Robots::Helicopter, {Up * 3.5f, {}});
    view.Run(1);
    CHECK(mostInFrame(ActiveControlType::Gun) < 2);
    CHECK(mostInFrame(ActiveControlType::Vehicle) < 2);
  }
  SUBCASE("that looks straight down") {
    view.Start(Robots::Helicopter, {Up * 60, {}});
    // Close to straight down, a tiny change of aim swings the heading a long way, so the limit
    // here is 5 instead of 2.
    view.Look(88, 0);
    view.Run(0.3f);
    CHECK(mostInFrame(ActiveControlType::Gun) < 5);
    CHECK(mostInFrame(ActiveControlType::Vehicle) < 5);
  }
}

TEST_CASE_FIXTURE(Range, "the sights are left after a moment, unless that is forced or taken back") {
  Pilot& pilot = Pilot::Current();
  EnterSights();
  // From the sights this asks to leave. One frame later they are still held, and the subcases
  // differ in what happens during that wait.
  pilot.ToggleAiming();
  Run(frameTime);
  CHECK(robot->aiming);
  SUBCASE("left") {
    Run(0.1f);
    CHECK_FALSE(robot->aiming);
    CHECK(robot->opacity == 0);  // the camera is still in its midst
    Run(0.2f);
    CHECK(robot->opacity == 1);
  }
  SUBCASE("left while changing guns") {
    pilot.EquipWeapon(1, false, 0);
    REQUIRE(robot->ActiveCarGun()->weaponObject);
    Run(0.1f);
    CHECK_FALSE(robot->aiming);
  }
  SUBCASE("forced") {
    // The second argument skips the wait, so aiming ends without a frame being run.
    pilot.SetActiveControlType(ActiveControlType::Vehicle, true);
    CHECK_FALSE(robot->aiming);
  }
  SUBCASE("taken back") {
    // Asking for the gun again within the wait calls off the leaving, and aiming outlasts the time
    // it would have taken.
    pilot.SetActiveControlType(ActiveControlType::Gun);
    Run(0.2f);
    CHECK(robot->aiming);
  }
  SUBCASE("for the free camera") {
    const SceneObject& ring = *Follow().Object().At("AimDownSightsMesh");
    REQUIRE(ring.IsActive());
    FreeSpectator::SetSpectating(true);
    Run(frameTime);
    CHECK_FALSE(ring.IsActive());
  }
}

TEST_CASE_FIXTURE(Range, "the aim key holds the sights or toggles them, once the gun is ready") {
  // While the gun isn't ready, the request is dropped and not kept for later.
  robot->ActiveCarGun()->gunReadyToAim = false;
  Pilot::Current().ToggleAiming();
  CHECK_FALSE(robot->aiming);
  robot->ActiveCarGun()->gunReadyToAim = true;
  // Holding comes first because it ends outside the sights, so the press in the second round
  // enters them again. On letting go, only the toggle keeps aiming.
  for (const bool toggles : {false, true}) {
    UISettings::Set("TOGGLE_ADS", toggles);
    FeedFrame({{InputEvent::KeyDown, Key::Mouse1}});
    CHECK(robot->aiming);
    FeedFrame({{InputEvent::KeyUp, Key::Mouse1}});
    Run(0.2f);
    CHECK(robot->aiming == toggles);
  }
}

TEST_CASE_FIXTURE(Range,
                  "aim assist draws the look to an enemy who is near the crosshair and in plain view") {
  bool isOn = true, pulls = false;
  float aside = 5;
  SUBCASE("near") {
    pulls = true;
  }
  SUBCASE("switched off") {
    isOn = false;
  }
  SUBCASE("too far aside") {
    aside = 25;
  }
  SUBCASE("behind a wall") {
    // The wall stands at 20, between the robot and the enemy at 40, and hides him.
    PlaceBlock({{0, 5, 20}, {}}, {40, 10, 1});
  }
  Target(40);
  UISettings::Set("AIM_ASSIST", isOn);
  Look(0, aside);
  Run(2);
  // The enemy is at 0 degrees, so a pull makes the angle smaller. From 5 it has to drop below 4
  // when assist should work, and must not when it shouldn't.
  CHECK((LookAngles(Follow().angleOffset * Forward).y < aside - 1) == pulls);
}

TEST_CASE_FIXTURE(Range,
                  "in first person the crosshair roams within its circle, and the sights take up its aim") {
  Pilot& pilot = Pilot::Current();
  pilot.firstPersonMode = true;
  pilot.SetActiveControlType(ActiveControlType::FP);
  // Moves the mouse much further than the circle allows, so the crosshair ends at its edge, a
  // fifth of the screen's width from the middle.
  MoveMouse({5000, 0}, 0.2f);
  CHECK(Follow().fpLookDelta.x == Approx(0.2f * Display::Size().x));
  pilot.ToggleAiming();
  Run(1);
  CHECK(robot->activeControl == ActiveControlType::FPGun);
  // The offset on the screen goes back to nearly nothing, because the eye itself has turned
  // towards where the crosshair was.
  CHECK(Length(Follow().fpLookDelta) < 1);
  CHECK(LookAngles(Eye().rotation * Forward).y > 40);
}

TEST_CASE("who aims while lying on the roof doesn't look into the ground") {
  OfflineMatch match({.map = "NEWMARS"});
  Player& robot = SpawnIn(match);
  // Half a turn about its long axis lays the robot on its roof, which brings a camera fixed above
  // it down to the ground.
  PutAt(robot, {robot.Object().Position(), About(Forward, 180)});
  Pilot::Current().ToggleAiming();
  match.Run(1);
  const Vector3 eye = Camera::Main()->Object().Position();
  CHECK(robot.aiming);
  // Makes sure that the robot is still upside down, or the height of the eye would prove nothing.
  CHECK((robot.Object().Above().y) < -0.9f);
  CHECK(eye.y > Ground::At(eye)->height);
}
