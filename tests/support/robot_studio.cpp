/*
 * Takes pictures of one robot at a time, and counts the triangles that robots are drawn with.
 * Stand has to come before Wear and Portrait, which use the robot that it placed. Portrait,
 * CloseUp and SeenFrom choose where to aim, from how far and how wide; Shoot then places the
 * camera, draws a single frame and reads it back.
 */
#include "support/robot_studio.h"

#include "assembly/customizable_body.h"
#include "assembly/player_customization.h"
#include "picture/camera.h"
#include "picture/display.h"
#include "picture/quality.h"
#include "picture/visual.h"
#include "support/physics_yard.h"
#include "support/test_robots.h"
#include "weapons/guns/car_gun.h"

constexpr Color Sand{0.42f, 0.25f, 0.16f};
constexpr float SecondsToSettle = 1;

RobotStudio::RobotStudio(int width, int height) : display(width, height) {
  PlaceFloor();
  camera = Scenes::Active().Add("Camera").Add<Camera>([](Camera& made) {
    made.background = Sand;
    made.lighting.emplace().towardsSun = Unit(Vector3{0.7f, 0.65f, 0.25f});
    made.shadowDistance = 0;
  });
  camera->SetEnabled(false);  // or every frame would be drawn
}

Player& RobotStudio::Stand(const RobotParts& parts, int team) {
  // The robot before has to go first, or both would stand at the same place.
  if (robot) robot->Object().Discard();
  robot = PlaceRobot(parts, {}, team);
  game.Run(SecondsToSettle);
  return *robot;
}

void RobotStudio::Wear(int accessoryID) {
  PlayerCustomization& parts = *robot->playerCustomization;
  parts.accessoryInfos[0] = {.accessoryID = accessoryID,
                             .position = robot->activeTurretDefaultPosition + Forward * 1.4f,
                             .scale = 1,
                             .parentCustomizationType = CustomizationType::Body};
  parts.RefreshAccessories(true);
  game.Run(game.frameTime);
}

Snapshot RobotStudio::Portrait(float yaw, float pitch, Detail detail) {
  constexpr float Metres = 9, FieldOfView = 25, RadiusThatFits = 2.55f;
  constexpr float BiasFor[DetailCount] = {1, 0.1f, 0.03f};
  const Box box = robot->figure->Bounds();
  // Widens the view by the box's half diagonal: a diagonal of 7.65 m gives 7.65 / 2 / 2.55 = 1.5,
  // and so a view of 37.5 degrees instead of 25.
  const float widening = Length(box.Size()) / 2 / RadiusThatFits;
  return Shoot(box.Middle(), Euler({pitch, 180 + yaw, 0}), Metres, FieldOfView * widening, BiasFor[detail]);
}

Snapshot RobotStudio::CloseUp(const Visual& part, float yaw) {
  constexpr float Metres = 3, FieldOfView = 25, Pitch = 16;
  return Shoot(part.Bounds().Middle(), Euler({Pitch, 180 + yaw, 0}), Metres, FieldOfView, 1);
}

Snapshot RobotStudio::SeenFrom(float metres, float yaw) {
  constexpr float GameHeight = 720, GameFieldOfView = 60, Pitch = 6, SightHeight = 1.6f;
  const float share = Display::Size().y / GameHeight, perDegree = std::acos(-1.f) / 180;
  // Keeps the size that a pixel has in the game. For a picture 64 high the share is 0.089, and
  // tan(30°) * 0.089 = 0.051 leads to a view of about 5.9 degrees.
  const float fieldOfView = 2 * std::atan(std::tan(GameFieldOfView / 2 * perDegree) * share) / perDegree;
  // A narrower view counts as a zoom, and would bring out finer shapes.
  return Shoot(Up * SightHeight, Euler({Pitch, 180 + yaw, 0}), metres, fieldOfView, share);
}

Snapshot RobotStudio::Shoot(Vector3 sight, Rotation view, float metres, float fieldOfView, float detailBias) {
  // The quality is global, so the one before is put back once the picture is drawn.
  const Quality before = std::exchange(Quality::current, {.detailBias = detailBias});
  // Steps back from the sight against the direction of view, so that it lies in the middle of the
  // picture at the distance asked for.
  camera->Object().MoveTo({sight - view * Forward * metres, view});
  camera->fieldOfView = fieldOfView;
  camera->SetEnabled(true);
  Display::Draw();
  camera->SetEnabled(false);
  Quality::current = before;
  return Display::Read();
}

Snapshot ContactSheet(std::span<const Snapshot> pictures, int columns, int zoom) {
  const int width = pictures[0].width * zoom, height = pictures[0].height * zoom;
  // Rounds up: 7 pictures in 3 columns need (7 + 2) / 3 = 3 rows. Places left over stay black.
  const int rows = (int(pictures.size()) + columns - 1) / columns;
  Snapshot sheet{width * columns, height * rows, {}};
  sheet.pixels.assign(size_t(sheet.width) * sheet.height, {0, 0, 0, 255});
  for (int i = 0; i < std::ssize(pictures); i++) {
    // Rows of pixels count from the bottom, so the first pictures get the highest offset: of 3
    // rows, the first starts at 2 * height and the last at 0.
    const int left = i % columns * width, bottom = (rows - 1 - i / columns) * height;
    for (int y = 0; y < height; y++)
      for (int x = 0; x < width; x++) {
        // At a zoom of 2, x = 0 and x = 1 both read column 0 of the picture.
        Snapshot::Pixel pixel = pictures[i].At(x / zoom, y / zoom);
        pixel.a = 255;
        sheet.pixels[size_t(bottom + y) * sheet.width + left + x] = pixel;
      }
  }
  return sheet;
}

size_t TrianglesBelow(SceneObject& object, Detail detail, Which which) {
  size_t triangles = 0;
  for (const Visual* visual : object.AllBelow<Visual>(which))
    if (visual->shape) triangles += visual->shape->levels[detail].indices.size() / 3;
  return triangles;
}

size_t TrianglesOf(Player& robot, Detail detail) {
  return TrianglesBelow(robot.Object(), detail);
}

// Put together, a hull may have more triangles than the sum of its pieces, or fewer.
static size_t MoreInOnePiece(Visual& hull, Detail detail) {
  const auto count = [&](const Model& shape) { return shape.levels[detail].indices.size() / 3; };
  if (hull.shape.get() == hull.Whole()) return 0;
  size_t apart = count(*hull.shape);
  for (const Visual* piece : hull.Unfold()) {
    if (!piece->Object().IsActive()) return 0;
    apart += count(*piece->shape);
  }
  // Gives only the surplus of the whole: 500 against 460 in pieces adds 40, and 430 adds 0. Taking
  // the larger first keeps the unsigned difference from wrapping around.
  return std::max(count(*hull.Whole()), apart) - apart;
}

size_t MostTrianglesOf(Player& robot, Detail detail) {
  // Counting with and without inactive objects leaves the triangles that are there but not shown
  // now.
  const auto hidden = [&](SceneObject& object) {
    return TrianglesBelow(object, detail, Which::InactiveToo) - TrianglesBelow(object, detail);
  };
  size_t triangles = TrianglesOf(robot, detail), running = 0, resting = 0;
  triangles += MoreInOnePiece(*robot.customizableBody->Shape(), detail);
  for (const CarGun* gun : robot.carGuns)
    if (gun->enabledForUse && gun->spawnedObject) triangles += hidden(*gun->spawnedObject);
  for (Visual* visual : robot.Object().AllBelow<Visual>(Which::InactiveToo)) {
    if (visual->Object().name.ends_with("_tread")) running += hidden(visual->Object());
    if (visual->Object().name.ends_with("_rest")) resting += TrianglesBelow(visual->Object(), detail);
  }
  // Running treads take the place of resting ones, whose triangles are already in the sum. With
  // 300 running and 200 resting this adds 100; with 150 running it adds nothing.
  return triangles + std::max(running, resting) - resting;
}
