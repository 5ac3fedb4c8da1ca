// Whom a bot fights, and whether it sees them.
#pragma once
#include "base/space.h"
#include "bots/bot_timer.h"
#include "objects/ref.h"

class Player;
struct BotSkill;

bool IsLivingEnemy(const Player& robot, const Player& other);

class BotLookout {
 public:
  Ref<Player> targetPlayer;     // alive, and seen or felt not long ago
  bool aimingAtPlayer = false;  // it knows where its target is right now
  int timesAimingAtSameEnemy = 0;

  // Says whether it has looked round in this frame.
  bool Update(Player& robot, Vector3 gaze, const BotSkill& skill);
  bool IsFacedByAnother() const { return enemyLastAimingAt && enemyLastAimingAt != targetPlayer; }

 private:
  Ref<Player> enemyLastAimingAt;
  BotTimer look, memory, spotting;

  void CheckAim(const Player& robot, Vector3 gaze, const BotSkill& skill);
  bool IsWorthChanging(const Player& robot, const Player& other) const;
  void Retaliate(const Player& robot);
};
