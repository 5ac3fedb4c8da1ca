// A bot's hand on the stick: brings wheels, legs, a rotor or wings to a place, and out of a jam.
#pragma once
#include "base/easing.h"
#include "base/space.h"
#include "bots/bot_timer.h"

class Player;

struct DrivingOrder {
  Vector3 place;  // on the ground
  bool stays = false;
  float height = 0;       // above the place, for what flies
  float speed = NoLimit;  // that it should not exceed
  bool strolls = false;
  const Player* enemy = nullptr;  // in sight: walkers face it, and wings attack it
};

class BotDriver {
 public:
  Vector2 input;     // x steers or steps aside, y drives
  Vector2 rawInput;  // y lifts or lowers a rotor
  Rotation heading;
  bool wantsJump = false;

  void Update(const Player& robot, const DrivingOrder& order);
  bool HasClearRun() const { return input.y > 0.9f && std::fabs(input.x) < 0.3f; }
  float SecondsWithoutHeadway() const { return Clock::Since(timeOfHeadway); }

 private:
  Vector3 lastPlace, placeOfHeadway;
  float stillSeconds = 0, timeOfHeadway = Clock::Now();
  Vector2 backingInput;
  Rotation detour;
  bool turnsInReverse = false;
  BotTimer backing, breakingOff;

  void Drive(const Player& robot, const DrivingOrder& order);
  void Walk(const Player& robot, const DrivingOrder& order);
  void Hover(const Player& robot, const DrivingOrder& order);
  void Soar(const Player& robot, const DrivingOrder& order);
  void GetUnstuck(const Player& robot, const DrivingOrder& order);
  void GetFree(const Player& robot, const DrivingOrder& order, bool hangs);
};
