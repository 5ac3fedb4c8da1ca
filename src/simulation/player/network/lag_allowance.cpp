#include "player/network/lag_allowance.h"

#include "base/clock.h"
#include "robot/player.h"

float UnseenWay(const Player& robot) {
  return robot.recentTopSpeed * LongestLag + PossibleSpeed(robot) * Clock::UnscaledFrameTime();
}

float PossibleSpeed(const Player& robot) {
  constexpr float UnseenShare = 1.2f, UnseenSpeed = 4, HardestAcceleration = 30;
  return robot.recentTopSpeed * UnseenShare + UnseenSpeed +
         std::min(HardestAcceleration * Clock::UnscaledFrameTime(), FastestRobot);
}
