// How a robot is set down at the point that the master has chosen for it.
#pragma once
#include "base/space.h"

class Player;

// Just above the ground, or high up for one that flies, and facing its enemies.
Pose SpawnPose(const Player& player, Vector3 spawnPosition);
// Whoever holds forward after coming in must get somewhere: the direction nearest to the wanted one that
// leads into no wall and over no cliff for some seconds, if there is any.
std::optional<Vector3> OpenWay(Vector3 place, Vector3 wanted);
