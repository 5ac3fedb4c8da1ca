// A bot's hand on its guns: which one it takes, where it points it, and when it fires.
#pragma once
#include "base/space.h"
#include "bots/bot_timer.h"

class Player;
struct BotSkill;
struct Weapon;

// Where to point so that a shot meets a target that keeps its velocity.
Vector3 LeadPoint(const Weapon& weapon, Vector3 gun, Vector3 target, Vector3 targetVelocity);
float DamagePerSecond(const Weapon& weapon, float distance);  // roughly, with misses and reloads
int BestGunSlot(const Player& robot, float distance);

class BotGunner {
 public:
  Rotation look;
  Vector3 gunTarget;
  bool shooting = false, aiming = false;

  void Update(const Player& robot, const Player* targetInSight, const BotSkill& skill);

 private:
  // The hand wanders from one mistake to the next; a new one in each frame would make the gun tremble.
  struct Mistake {
    Vector3 angles;
    float leadSeconds = 0;
  } mistake, nextMistake;
  bool updateAim = false;
  BotTimer mistakeLasts, attention, decision, burst;

  void Wander(const Player& robot, const BotSkill& skill);
  bool AimAt(const Player& robot, const Player& target, const BotSkill& skill);
  void WorkTrigger(bool hasShot, const BotSkill& skill);
};
