// The camera sees over what the gun cannot shoot through.
#pragma once
#include <optional>

#include "base/space.h"

class Player;

struct AimBlock {
  Vector3 muzzle, wall;
};

// None unless the shots would stop well short of the crosshair's target, and well beside it on the screen.
std::optional<AimBlock> FindAimBlock(const Player& robot, Vector3 camera);
