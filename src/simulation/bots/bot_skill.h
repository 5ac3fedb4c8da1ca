// How good bots are at each difficulty, and the temper that each of them draws now and then.
#pragma once
#include "base/enumeration.h"

ENUMERATION(Difficulty, Tutorial = -1, Easy, Normal, Hard, Extreme);

struct BotSkill {
  float lookInterval;  // seconds between two searches for enemies
  float fieldOfView;   // degrees to each side of its gun
  float sightsFrom;    // metres beyond which it aims down the sights
  float fireChance;    // at each decision to begin a burst
  float aimError;      // degrees
  float shakeError;    // degrees more for each m/s² of its own acceleration
  float leadError;     // seconds of the target's way
  float gunTurnRate;   // 1/s
  float attention;     // the share of the time in which its aim follows the target
  float practice;      // the share of its aim's lag and its gun's climb that it allows for
};

const BotSkill& SkillOf(Difficulty difficulty);
Difficulty CurrentBotDifficulty();  // in a practice or campaign the player's setting

struct PlayerAttributes {
  Difficulty difficulty = Difficulty::Easy;
  bool goesToObjective = true;  // rather than after the enemy that it has found
  bool camper = false;
  float flyHeight = 20;

  static PlayerAttributes Draw();
};
