// Kinds of robots in the situations that should be looked at after a change of the camera's tuning.
#include "base/text.h"
#include "input/pilot.h"
#include "physics/rigid_body.h"
#include "picture/display.h"
#include "picture/ground.h"
#include "sheets/sheet.h"
#include "support/physics_yard.h"
#include "support/test_view.h"

static void DrawSituations(const std::string& prefix, const RobotParts& parts) {
  TestView view;
  const auto draw = [&](const char* situation) {
    const TestDisplay display(1280, 720);
    view.Run(view.frameTime);
    Display::SavePicture(Text(prefix, situation, ".png"));
  };
  const auto onGround = [](float x, float z, float yaw) {
    return Pose{{x, Ground::At({x, 0, z})->height, z}, About(Up, yaw)};
  };
  view.Load("MarsBase");
  view.Start(parts, onGround(-92, -74, 45));
  Player& enemy = PlaceRobot(Robots::Alien, onGround(-66, -48, 200));
  view.Run(1);
  view.Look(4, 45);
  draw("-1-standing");
  view.EnterSights();
  view.Run(0.4f);
  draw("-2-sights");
  view.LeaveSights();
  SceneObject& wall =
      PlaceBlock(view.robot->Object().World() * Pose{{0, 5, -4.5f}, {}}, {20, 10, 1}).Object();
  view.Run(1);
  draw("-3-wall");
  wall.Destroy();
  enemy.rigidbody->Place(onGround(-92, -70, 45));
  view.Hold({0, 1}, 2.6f);
  draw("-4-fast");
  Pilot::Current().Jump();
  view.Hold({0, 1}, 0.6f);
  draw("-5-jump");
  view.BeKilledBy(&enemy);
  view.Hold({}, 1.9f);
  draw("-6-dead");
}

SHEET(camera_situations) {
  for (const auto& [name, parts] : {std::pair{"wheels", Robots::Assault},
                                    {"legs", Robots::Legs},
                                    {"rotor", Robots::Helicopter},
                                    {"wings", Robots::Wings}})
    DrawSituations(SheetFile(name), parts);
}
