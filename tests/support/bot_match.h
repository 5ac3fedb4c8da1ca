// An offline match in which the bots think, and one more brain plays the robot of this machine:
//
//   BotMatch match({.map = "NEWMARS", .bots = 7}, {.difficulty = Difficulty::Hard});
//   match.Run(60);
//   CHECK(match.Figures().kills > 0);
#pragma once
#include "bots/bot_loadout.h"
#include "bots/bot_skill.h"
#include "bots/fight_record.h"
#include "support/test_match.h"

struct BotWishes {
  Difficulty difficulty = Difficulty::Normal;
  MovementKinds kinds{.wheels = true};
  bool hasStandIn = true;
  int seed = 1;
};

class BotMatch : public TestGame {
 public:
  explicit BotMatch(const DirectStart& start, const BotWishes& wishes = {});
  FightFigures& Figures() { return record->figures; }

 private:
  Ref<FightRecord> record;
};
