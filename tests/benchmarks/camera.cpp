// How the camera frames, shakes and keeps out of walls.
#include <cstdio>
#include <cstdlib>

#include "base/text.h"
#include "benchmarks/benchmark.h"
#include "camera/car_smooth_follow.h"
#include "camera/look_angles.h"
#include "catalogue/weapon.h"
#include "input/pilot.h"
#include "physics/rigid_body.h"
#include "picture/display.h"
#include "picture/ground.h"
#include "support/physics_yard.h"
#include "support/pictures.h"
#include "support/test_view.h"
#include "tuning/camera_recoil.h"

namespace {
// The name is only a row label. PrintFraming pads it to eight places, so a longer one would push
// its row out of line.
const std::pair<const char*, RobotParts> Kinds[] = {
    {"wheels", Robots::Assault}, {"scout", Robots::Scout}, {"tank", Robots::Tank},
    {"tracks", Robots::Tracks},  {"legs", Robots::Legs},   {"rotor", Robots::Helicopter},
    {"wings", Robots::Wings}};

// Each kind gets a view of its own, so no speed or turbo carries over from the row before. The
// robot rests for one second, drives forward for five, then spends half a second in turbo. The
// width of the field of view is read before the turbo starts, so the last column runs from fast
// driving to turbo.
void PrintFraming() {
  std::printf("%-8s height %% at rest, at speed, in turbo | top below crosshair %% | field of view\n", "");
  for (const auto& [name, parts] : Kinds) {
    TestView view;
    view.StartOnFloor(parts);
    view.Run(1);
    const TestView::OnScreen resting = view.Seen(*view.robot);
    view.Hold({0, 1}, 5);
    const float fast = view.Seen(*view.robot).height, width = view.FieldOfView();
    Pilot::Current().UseTurbo();
    view.Hold({0, 1}, 0.5f);
    // The crosshair counts as 41 % of the picture's height: a resting top of 0.45 prints as 4, and
    // a negative figure means that the robot reaches above it.
    std::printf("%-8s %.0f, %.0f, %.0f | %.0f | %.0f to %.0f\n", name, 100 * resting.height, 100 * fast,
                100 * view.Seen(*view.robot).height, 100 * resting.top - 41, width, view.FieldOfView());
  }
}

// Drives straight ahead for 360 frames over waves of at most 1.2 m up or down. The eye's roll is
// read after every frame as a magnitude, so a lean to either side counts alike and the worst
// moment is what gets printed.
void PrintHorizon() {
  TestView view;
  PlaceHeights(300, [](float x, float z) { return std::sin(x / 5) * std::sin(z / 7) * 1.2f; });
  view.Start(Robots::Assault, {{0, 0, -132}, {}});
  float roll = 0;
  for (int frame = 0; frame < 360; frame++) {
    view.Hold({0, 1}, view.frameTime);
    roll = std::max(roll, std::abs(SignedEulerOf(view.Eye().rotation).z));
  }
  std::printf("rolling ground: the robot tilts %.0f degrees, the horizon %.1f\n", view.greatestTilt, roll);
}

// All kicks are measured one after another on the same robot, so their order matters: each starts
// from the state that the last one left.
void PrintKicks(float framesPerSecond) {
  TestView view(framesPerSecond);
  view.StartOnFloor(Robots::Assault);
  view.Run(1);
  std::printf("kicks at %.0f frames: jump %.1f", framesPerSecond,
              view.KickOf([] { Pilot::Current().Jump(); }, 0.4f));
  // Nothing is done here: the robot is still in the air from the jump above, and the three seconds
  // catch its landing. Another kick put between the two would be mixed with it.
  std::printf(", landing %.1f", view.KickOf([] {}, 3));
  for (const char* kind : {"light", "pulse", "medium", "heavy", "cannon"}) {
    // Only the name of the recoil is filled in, such as "recoil_light", and the camera is told of
    // the shot directly, so no gun has to fire.
    Weapon gun;
    gun.recoilScriptable = Text("recoil_", kind);
    std::printf(", %s %.1f", kind, view.KickOf([&] { view.Follow().Shot(gun); }));
  }
  for (const float away : {5.f, 15.f, 40.f}) {
    // The place is asked for anew on each pass, so the distance holds even if the robot has moved
    // since the last blast.
    const Jolt rocket{.position = view.Place() + Forward * away,
                      .power = 100,
                      .curves = CameraRecoil::Named("recoil_explosion")};
    std::printf(", rocket at %.0f m %.1f", away, view.KickOf([&] { view.Follow().Explosion(rocket); }, 1.5f));
  }
  std::printf(", turbo %.1f\n", view.KickOf([] { Pilot::Current().UseTurbo(); }, 0.4f));
}

void PrintWalls(float framesPerSecond) {
  // These are plain function pointers. The roof's lambda converts to one only because it captures
  // nothing.
  const std::pair<const char*, void (*)()> places[] = {
      {"lane", PlaceLane}, {"pillars", PlacePillars}, {"roof", [] { PlaceRoof(3.4f); }}};
  std::printf("walls at %.0f frames (frames inside, most metres a frame):", framesPerSecond);
  for (const auto& [name, place] : places) {
    // A fresh view for each place keeps the walls of one out of the next, and the walls stand
    // before the robot starts.
    TestView view(framesPerSecond);
    place();
    view.StartOnFloor(Robots::Assault);
    const WallFigures figures = MeasureAmongWalls(view, 90);
    std::printf(" %s %d, %.1f;", name, figures.framesInside, figures.fastestApproach);
  }
  std::printf("\n");
}

void PrintSightsAndDeath() {
  TestView view;
  PlaceBlock({{0, 5, 30}, {}}, {40, 10, 1});
  view.StartOnFloor(Robots::Assault);
  Player& killer = PlaceRobot(Robots::Assault, {{40, 0, -10}, {}});
  view.Run(2);
  // A copy, taken once two seconds have let the aim settle. Both later angles are measured against
  // this one point, so they show how far going into and out of the sights moves the aim.
  const Vector3 point = view.robot->gunTarget;
  const float in = view.EnterSights();
  view.Run(0.5f);
  // The two are set from left to right: the angle has to be read before LeaveSights ends the state
  // that it describes.
  const float offInside = view.DegreesOffCrosshair(point), out = view.LeaveSights();
  view.Run(0.5f);
  std::printf("sights: in %.2f s, %.2f degrees off; out %.2f s, %.2f off\n", in, offInside, out,
              view.DegreesOffCrosshair(point));

  view.BeKilledBy(&killer);
  const float turning = view.HoldUntil(
      {}, [&] { return killer.inCameraFOVView; }, 2);
  // Uses up what is left of the two seconds, so the killer's height is read at the same moment
  // however long the turn took. After a turn of 0.4 s it runs 1.55 s more.
  view.Run(1.95f - turning);
  std::printf("death: the killer is in view after %.1f s, and %.0f %% high at 2 s\n", turning,
              100 * view.Seen(killer).height);
}

}  // namespace

// Kicks and walls repeat at several frame rates, so that lines which differ only in the rate show
// how far the camera depends on it.
BENCHMARK(camera) {
  PrintFraming();
  PrintHorizon();
  for (const float framesPerSecond : {30.f, 60.f, 120.f}) PrintKicks(framesPerSecond);
  for (const float framesPerSecond : {30.f, 60.f}) PrintWalls(framesPerSecond);
  PrintSightsAndDeath();
}
