// A robot from whole to wreck, and the wrecks of every body and every movement.
#include <cstdio>

#include "catalogue/pooled_object.h"
#include "effects/decal_manager.h"
#include "objects/scene.h"
#include "picture/camera.h"
#include "picture/display.h"
#include "picture/visual.h"
#include "sheets/sheet.h"
#include "support/pictures.h"
#include "support/test_drive.h"
#include "weapons/guns/car_gun.h"
#include "wrecks/wreck.h"
#include "wrecks/wreck_piece.h"

namespace {
constexpr int SheetWidth = 400, SheetHeight = 300, Columns = 6;
constexpr Vector3 Spot{-150, 0.3f, -64};

// A bare piece of landscape with one camera. Shots gather in memory, and Save puts them together
// into one sheet in the order they were taken.
class Stage : public TestGame {
 public:
  Stage() {
    // The scene is written here and has to be put in place before Load asks for it by name.
    Put("scenes/Stage", R"({"objects": [
      {"components": [{"Ground": {"map": "NEWMARS"}}, {"SolidLandscape": {"map": "NEWMARS"}}]}]})");
    Load("Stage");
    camera = Scenes::Active().Add("Eye").Add<Camera>([](Camera& made) { made.fieldOfView = 40; });
    frameTime = 0.04f;
    LookAway();
  }

  // Runs 15 frames of 0.04 s, so that the robot has settled on the ground when it is handed back.
  Player& Place(const RobotParts& parts, int team) {
    Player& robot = PlaceRobot(parts, {Spot}, team);
    robot.paintOutsideRooms = {0.85f, 0.4f, 0.1f, 1};
    Run(0.6f);
    return robot;
  }

  // The camera backs off from the target against its line of sight, so the target is in the middle
  // at any distance. One frame has to run at the new size before the pixels are read.
  void Shoot(Vector3 target, float distance) {
    const Vector3 way = Unit(Vector3{0.75f, -0.33f, -0.6f});
    camera->Object().local = {target - way * distance, Along(way)};
    Display::Resize(SheetWidth, SheetHeight);
    Run(frameTime);
    shots.push_back(Display::Read());
    LookAway();
  }

  void Save(const std::string& name) {
    // Rounded up: 24 shots fill 4 rows of 6, and a 25th would open a fifth.
    const int rows = (int(shots.size()) + Columns - 1) / Columns;
    Snapshot sheet{Columns * SheetWidth, rows * SheetHeight, {}};
    sheet.pixels.resize(size_t(sheet.width) * sheet.height);
    // The first shots go into the last rows of pixels. Of 24, the shot with index 7 lands in row 4
    // - 1 - 1 = 2 and column 1.
    for (int i = 0; i < std::ssize(shots); i++)
      for (int y = 0; y < SheetHeight; y++)
        std::copy_n(&shots[i].pixels[y * SheetWidth], SheetWidth,
                    &sheet.pixels[((rows - 1 - i / Columns) * SheetHeight + y) * sheet.width +
                                  i % Columns * SheetWidth]);
    const std::string file = SheetFile(name + ".png");
    std::printf("  %s%s\n", file.c_str(), sheet.Save(file) ? "" : " could not be written");
  }

 private:
  const TestDisplay display{SheetWidth, SheetHeight};
  Ref<Camera> camera;
  std::vector<Snapshot> shots;

  // Frames between the shots should cost next to nothing.
  void LookAway() {
    // The camera still faces the robot's place here; it is the 8 by 6 pixels that make these
    // frames cheap.
    Display::Resize(8, 6);
    camera->Object().local = {Spot + Vector3{-7, 4, 6}, Along(Unit(Vector3{7, -3, -6}))};
  }
};
}  // namespace

SHEET(robot_to_wreck) {
  Stage stage;
  for (const auto& [parts, team] : {std::pair{Robots::Assault, HumanTeam}, {Robots::Alien, AlienTeam}}) {
    Player& robot = stage.Place(parts, team);
    // Aims higher the further away it stands: 1.25 above the spot from 10, and 2.5 from 20, to
    // leave room for flying pieces.
    const auto shootAfter = [&](float seconds, float distance) {
      stage.Run(seconds);
      stage.Shoot(Spot + Up * (distance / 8), distance);
    };
    // Longer than the whole series takes, so the damage set below isn't healed between the
    // pictures.
    robot.timeUntilRegen = 100;
    shootAfter(0, 10);
    robot.shield = 0;
    shootAfter(0.1f, 10);
    // Two pictures for each state, one soon after the damage and one when its smoke or fire has
    // had time to develop.
    for (const float share : {0.55f, 0.15f}) {
      robot.health = robot.maxHealthCached * share;
      shootAfter(0.25f, 10);
      shootAfter(1.5f, 10);
    }
    // No shot kills this robot, so the traces of a death are written by hand, and before Ragdoll
    // makes the wreck.
    robot.killedPosition = robot.centerPosition;
    robot.killedWeapon = WeaponType::RPG;
    robot.visibleOnDeath = robot.isMine = true;  // the own robot always keeps its hull
    robot.Ragdoll(nullptr);
    // Fetched before the robot is discarded, as it can't be asked afterwards.
    const Ref<SceneObject> hull = robot.destroyedBody;
    robot.Object().Discard();
    // The pauses add up, so the wreck is seen about 0.08, 0.28, 0.68 and 1.48 s after it broke.
    for (const float seconds : {0.08f, 0.2f, 0.4f, 0.8f}) shootAfter(seconds, 20);
    for (const float seconds : {2.f, 2.f}) {
      stage.Run(seconds);
      // Follows the hull, which may have rolled away, and falls back on the spot if it no longer
      // exists.
      stage.Shoot((hull ? hull->Position() : Spot) + Up * 1.3f, 10);
    }
    // Pieces left lying would show up in the pictures of the next robot, which stands on the same
    // spot.
    for (PooledObject* piece : Scenes::AllOf<PooledObject>()) piece->Object().SetActive(false);
  }
  stage.Save("robot_to_wreck");
}

SHEET(all_wrecks) {
  Stage stage;
  std::vector<RobotParts> kinds;
  for (const BodyType body : Enumerators<BodyType>()) kinds.push_back({.bodyType = body});
  for (const MovementType movement : Enumerators<MovementType>()) kinds.push_back(RobotOn(movement));
  for (int i = 0; const RobotParts& parts : kinds) {
    Player& robot = stage.Place(parts, HumanTeam);
    // The counter makes every third wreck an exploded one, beginning with the third.
    SceneObject& hull = *BuildWreck(robot, {.explodes = i++ % 3 == 2, .burns = true});
    robot.Object().Discard();
    // Long enough for the pieces to fly and come down. The camera then looks for the hull by its
    // bounds, wherever it has ended up.
    stage.Run(4);
    stage.Shoot(hull.Find<Figure>()->Bounds().Middle() + Up * 0.3f, 9);
    for (PooledObject* piece : Scenes::AllOf<PooledObject>()) piece->Object().SetActive(false);
  }
  stage.Save("all_wrecks");
}

SHEET(burning_robots) {
  Stage stage;
  for (const int team : {HumanTeam, AlienTeam}) {
    Player& robot = stage.Place(team == HumanTeam ? Robots::Assault : Robots::Alien, team);
    stage.Shoot(robot.ActiveCarGun()->MuzzlePosition(), 4);  // with the glint of the gun in hand
    DecalManager::AddFire(robot.Object().Position());
    // About 0.8 and 2 s after the fire was lit. With the picture before it, a robot takes three of
    // the six columns.
    for (const float seconds : {.8f, 1.2f}) {
      stage.Run(seconds);
      stage.Shoot(robot.centerPosition + Up * .5f, 8);
    }
    robot.Object().Destroy();
  }
  stage.Save("burning_robots");
}
