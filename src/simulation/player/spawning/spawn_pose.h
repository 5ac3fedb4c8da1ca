// How a robot is set down at the point that the master has chosen for it.
#pragma once
#include "base/space.h"

class Player;

// Just above the ground, or high up for one that flies, and facing its enemies.
Pose SpawnPose(const Player& player, Vector3 spawnPosition);
bool IsClearAbove(Vector3 place, float height);
