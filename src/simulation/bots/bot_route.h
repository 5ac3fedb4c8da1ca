// A bot's way to where it wants to be, and round the enemy that it fights.
#pragma once
#include <optional>
#include <vector>

#include "base/space.h"
#include "bots/bot_timer.h"

class Player;

class BotRoute {
 public:
  // With detours it now and then leaves a long way for a while, so that bots don't all come in one file.
  void UpdatePath(const Player& robot, Vector3 destination, bool takesDetours);
  Vector3 NextCorner(const Player& robot);  // the destination itself where no path leads there
  bool HasArrived(const Player& robot) const;
  // Round the end of its way, since a robot that stands is easy prey. None where there is no room.
  std::optional<Vector3> Prowl(const Player& robot) const;
  // Sideways round the enemy, at the distance that suits the gun in hand.
  Vector3 Circle(const Player& robot, const Player& enemy);

 private:
  std::vector<Vector3> corners{Vector3{}};
  size_t nextPathIndex = 0;
  Vector3 detourTarget, circlePoint;
  float circleSide = 1;
  BotTimer detour, nextDetour, circling, sameSide;

  Vector3 WithDetour(Vector3 from, Vector3 destination);
};
