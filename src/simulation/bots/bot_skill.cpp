/*
 * Holds the figures behind each difficulty and decides which difficulty and temper a bot gets.
 * Drawing a temper also asks for the current difficulty, which may itself be left to chance, so
 * bots drawn in one match can differ in skill.
 */
#include "bots/bot_skill.h"

#include <algorithm>

#include "backend/account/account_manager.h"
#include "base/random.h"
#include "core/session.h"
#include "core/ui_settings.h"
#include "matchmaking/network_manager.h"

// The rows follow the order of Difficulty, moved up by one because Tutorial is -1: Easy is 0 and
// takes the second row. Values out of range get the nearest row.
const BotSkill& SkillOf(Difficulty difficulty) {
  // clang-format off
  static constexpr BotSkill Skills[] = {
      // look  view  sights  fire   error  shake   lead   turn  attention  practice
      {0.7f,   90,   150,    0.1f,  15,    0.05f,  0.3f,  15,   0.6f,      0},
      {0.7f,   90,   80,     0.3f,  5.5f,  0.05f,  0.25f, 15,   0.6f,      0},
      {0.5f,   90,   50,     0.5f,  2.5f,  0.03f,  0.12f, 15,   0.6f,      0.25f},
      {0.3f,   90,   20,     0.7f,  1.5f,  0.015f, 0.06f, 20,   0.8f,      0.5f},
      {0.2f,   180,  20,     1,     0.3f,  0.005f, 0.01f, 40,   1,         1},
  };
  // clang-format on
  return Skills[int(std::clamp(difficulty, Difficulty::Tutorial, Difficulty::Extreme)) + 1];
}

Difficulty CurrentBotDifficulty() {
  // Normal bots are three times as deadly as easy ones, so no rank brings them all at once.
  constexpr float LastRankWithEasyOnly = 4, FirstRankWithNormalOnly = 10;
  if (Session::Current().inTutorial) return Difficulty::Tutorial;
  if (Session::Current().inFirstOfflineGames) return Difficulty::Easy;
  // Up to rank 4 all are easy, at rank 7 about half are normal, and from rank 10 on all are.
  if (NetworkManager::ReplacesOnlineMatch())
    return Chance().Real(LastRankWithEasyOnly, FirstRankWithNormalOnly) <
                   static_cast<float>(AccountManager::Rank())
               ? Difficulty::Normal
               : Difficulty::Easy;
  return Difficulty{UISettings::Current().botDifficulty};
}

PlayerAttributes PlayerAttributes::Draw() {
  return {.difficulty = CurrentBotDifficulty(),
          .goesToObjective = Chance().Real() < 0.7f,
          .camper = Chance().Real() < 0.15f,
          .flyHeight = Chance().Real(15, 40)};
}
