// The robot that a bot is given: drawn by chance among the parts that it can handle.
#pragma once
#include "assembly/robot_parts.h"

struct Weapon;

// With none of them it gets wheels.
struct MovementKinds {
  bool wheels = false;  // and all else that drives
  bool legs = false, rotors = false, wings = false;
  std::optional<MovementType> only{};  // this very part, whatever the others say
};

bool BotsCanHandle(const Weapon& gun);
MovementKinds MovementKindsForBots(int team);  // as the mode and the player's settings allow
RobotParts DrawBotParts(int team, MovementKinds kinds);
