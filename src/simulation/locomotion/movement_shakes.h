// What the view feels of moving. Without a camera they do nothing.
#pragma once

class Player;

void ShakeForJump(const Player& jumper);  // another's jump is felt less with distance
void ShakeForTurbo(const Player& own);
void ShakeForHardBraking();
