// Robots as players meet them, rather than as the showroom has them.
#pragma once
#include <string>
#include <vector>

#include "assembly/robot_parts.h"
#include "picture/shapes/mesh_vertex.h"

class TestGame;

// As bots draw them, the sides in turn; the same ones each time.
std::vector<RobotParts> RobotsOfBots(int count);

struct HeaviestRobot {
  BodyType body;
  size_t triangles;
  std::string parts;  // with the triangles of each
};

// For each body, side and turret, a robot that no player's or bot's outweighs: every part is tried in every
// slot that takes it. Accessories come on top.
std::vector<HeaviestRobot> HeaviestRobots(TestGame& game, Detail detail);
