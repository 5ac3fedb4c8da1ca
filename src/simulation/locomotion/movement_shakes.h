// What the view feels of moving. Without a camera they do nothing.
#pragma once

#include "base/space.h"

class Player;

void ShakeForJump(const Player& jumper);  // another's jump is felt less with distance
void ShakeForTurbo(const Player& own);
void ShakeForHardBraking();
void ShakeForStep(const Player& own, Vector3 foot);  // by the robot's weight
