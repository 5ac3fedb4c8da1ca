#include "locomotion/movement_shakes.h"

void ShakeForJump(const Player&) {}
void ShakeForTurbo(const Player&) {}
void ShakeForHardBraking() {}
