// Kinds of robots in the situations that should be looked at after a change of the camera's tuning.
#include "base/text.h"
#include "input/pilot.h"
#include "physics/rigid_body.h"
#include "picture/display.h"
#include "picture/ground.h"
#include "sheets/sheet.h"
#include "support/physics_yard.h"
#include "support/test_view.h"

// Drives robots through fixed situations on MarsBase and saves what the camera makes of each.
// DrawSituations plays one continuous story per kind of robot, from standing to being killed, so
// each step starts from where the last one left the robot. DrawTightSpots loads the map afresh for
// each row and holds or rests the robot in an awkward pose.
static void DrawSituations(const std::string& prefix, const RobotParts& parts) {
  TestView view;
  const auto draw = [&](const char* situation) {
    // The display lives for one frame and its picture, so the long runs in between go without one.
    const TestDisplay display(1280, 720);
    view.Run(view.frameTime);
    Display::SavePicture(Text(prefix, situation, ".png"));
  };
  const auto onGround = [](float x, float z, float yaw) {
    // The height is taken from the ground itself, so a spot given here must have ground under it.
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
  // Placed in the robot's own space: 4.5 behind it and, with its centre 5 up and a height of 10,
  // reaching from the robot's origin upwards.
  SceneObject& wall =
      PlaceBlock(view.robot->Object().World() * Pose{{0, 5, -4.5f}, {}}, {20, 10, 1}).Object();
  view.Run(1);
  draw("-3-wall");
  // Has to go before the drive, or it would still stand in the later pictures.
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

// Where the robot itself, a wall or the slope would stand before what the player wants to see.
static void DrawTightSpots(const std::string& prefix, const RobotParts& parts) {
  const auto draw = [&](TestView& view, const char* situation) {
    const TestDisplay display(1280, 720);
    view.Run(view.frameTime);
    Display::SavePicture(Text(prefix, situation, ".png"));
  };
  constexpr Vector3 Open{-92, 0, -74};
  const auto onGround = [](Vector3 place, Rotation turn, float above = 0) {
    return Pose{{place.x, Ground::At(place)->height + above, place.z}, turn};
  };
  const struct {
    const char* name;
    float pitch, look;
  } rows[] = {
      {"-7-nose-down", 70, 0}, {"-8-nose-up", -60, 0}, {"-9-uphill", -25, -10}, {"-10-downhill", 25, 10}};
  for (const auto& [name, pitch, look] : rows) {
    TestView view;
    view.Load("MarsBase");
    view.Start(parts, onGround(Open, About(Up, 45)));
    const Rotation turn = About(Up, 45) * About(Right, pitch);
    // Tells the rows apart by their pitch: 70 and -60 mean a robot before a wall, -25 and 25 one
    // on a slope.
    const bool isSlope = std::abs(pitch) < 30;
    if (!isSlope) PlaceBlock(onGround(Open, About(Up, 45)) * Pose{{0, 5, -4}, {}}, {20, 10, 1});
    if (isSlope) PlaceBlock(onGround(Open, turn, 3), {60, 1, 40});
    // The slab is 1 thick and tilted by 25 degrees, so its upper face lies about .55 above its
    // centre, measured straight up; .6 puts the robot's origin just over it.
    const Pose stand = isSlope ? onGround(Open, turn, 3 + 0.6f) : onGround(Open, turn, 1.5f);
    view.robot->rigidbody->Place(stand);
    view.Look(look, 45);
    for (float time = 0; time < 0.6f; time += view.frameTime) {
      // Physics would tip or drop a robot whose nose points 70 degrees down, so it is put back
      // before each frame. On a slope it is left to settle.
      if (!isSlope) view.robot->rigidbody->Place(stand);
      view.Run(view.frameTime);
    }
    draw(view, name);
  }
}

SHEET(camera_situations) {
  for (const auto& [name, parts] : {std::pair{"wheels", Robots::Assault},
                                    {"legs", Robots::Legs},
                                    {"rotor", Robots::Helicopter},
                                    {"wings", Robots::Wings}})
    DrawSituations(SheetFile(name), parts);
}

SHEET(camera_tight_spots) {
  DrawTightSpots(SheetFile("wheels"), Robots::Assault);
}
