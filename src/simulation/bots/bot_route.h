// A bot's way to where it wants to be, and round the enemy that it fights.
#pragma once
#include <optional>
#include <vector>

#include "base/random.h"
#include "base/space.h"
#include "bots/bot_timer.h"

class Player;

float LevelDistance(Vector3 one, Vector3 other);
float FightingDistance(const Player& robot);  // that suits its main gun; 0 where it has to touch its enemy

class BotRoute {
 public:
  // With detours it now and then leaves a long way for a while, so that bots don't all come in one file.
  // Says whether a path leads there.
  bool UpdatePath(const Player& robot, Vector3 destination, bool takesDetours);
  Vector3 NextCorner(const Player& robot);         // the destination itself where no path leads there
  float SpeedForBends(const Player& robot) const;  // the most from which it still gets round those ahead
  float StraightAhead(const Player& robot) const;  // metres until its way bends
  bool HasArrived(const Player& robot) const;
  // Up and down round the end of its way, since a robot that stands is easy prey. None before it is there.
  // Who lies in wait pauses after each step, and then gets its own place.
  std::optional<Vector3> Prowl(const Player& robot, float radius, bool liesInWait);
  // Sideways round the enemy, at its fighting distance.
  Vector3 Circle(const Player& robot, const Player& enemy);

 private:
  static constexpr float DetourInterval = 70;
  std::vector<Vector3> corners{Vector3{}};
  size_t nextPathIndex = 0;
  Vector3 detourTarget, circlePoint;
  std::optional<Vector3> prowlPoint;
  BotTimer detour, nextDetour{Chance().Real(0, DetourInterval)}, circling, prowling, pausing;

  Vector3 WithDetour(Vector3 from, Vector3 destination);
};
