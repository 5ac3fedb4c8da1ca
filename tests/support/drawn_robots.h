// Robots as players meet them, rather than as the showroom has them.
#pragma once
#include "assembly/robot_parts.h"
#include "picture/shapes/mesh_vertex.h"

// As bots draw them, the sides in turn; the same ones each time.
std::vector<RobotParts> RobotsOfBots(int count);
// For each body and side, the parts with most triangles that the garage allows. Accessories come on top.
std::vector<RobotParts> HeaviestRobots(Detail detail);
