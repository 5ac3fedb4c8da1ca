// Picks the enemy nearest to the crosshair, and draws the look towards it for players who want that.
#pragma once
#include "base/space.h"

class Player;

// Ten times a second it renews the robot's playerAimAssistAimingAt, which name tags and effects ask for too.
void DoAimAssist(Player& robot, const Ray& crosshair);

// The turn for this frame, in degrees. It helps most where the hand already moves towards the enemy.
Vector3 AimAssistPull(const Player& robot, const Ray& aim, Vector3 lookDelta, float seconds);
