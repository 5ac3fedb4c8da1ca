// Stands one robot at a time before a plain background, and takes pictures of it.
#pragma once
#include <span>

#include "assembly/robot_parts.h"
#include "objects/scene_object.h"
#include "picture/shapes/mesh_vertex.h"
#include "support/pictures.h"
#include "support/test_game.h"

class Camera;
class Player;
class Visual;

class RobotStudio {
 public:
  RobotStudio(int width, int height);
  Player& Stand(const RobotParts& parts, int team);  // in place of the one before
  void Wear(int accessoryID);                        // on its bonnet

  // At a yaw of 0 the camera looks into its face. The robot fills the picture.
  Snapshot Portrait(float yaw, float pitch, Detail detail = NearDetail);
  Snapshot CloseUp(const Visual& part, float yaw);
  // The middle of what the game shows at 1280 x 720 and the highest quality, pixel for pixel.
  Snapshot SeenFrom(float metres, float yaw);

  TestGame game;

 private:
  TestDisplay display;
  Ref<Camera> camera;
  Ref<Player> robot;
  Snapshot Shoot(Vector3 sight, Rotation view, float metres, float fieldOfView, float detailBias);
};

// In rows from the upper left, each pixel `zoom` times as wide.
Snapshot ContactSheet(std::span<const Snapshot> pictures, int columns, int zoom = 1);
constexpr size_t TriangleBudget[DetailCount] = {7570, 2560, 1240};  // with what a camo hangs on it
size_t TrianglesBelow(SceneObject& object, Detail detail, Which which = Which::Active);
size_t TrianglesOf(Player& robot, Detail detail);
// At its worst: with its treads running, and all that its guns show only at times.
size_t MostTrianglesOf(Player& robot, Detail detail);
