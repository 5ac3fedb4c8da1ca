// Health and shield, what protects them and what brings them back. The master decides them.
#pragma once
#include "base/clock.h"

constexpr float MostOverheal = 1.3f;  // of the maximum, by an ability

struct Vitals {
  float health = 0, shield = 0;
  float maxHealthCached = 100, maxShieldCached = 0;  // of the current loadout; health is at least 1

  bool IsAlive() const { return health > 0; }
  float HealthPercentage() const { return health * 100 / maxHealthCached; }
  float HealthAndShieldPercentage() const {
    return (health + shield) * 100 / (maxHealthCached + maxShieldCached);
  }

  float timeHealthZero = 0;

  float timeUntilRegen = 0, timeUntilShieldRegen = 0, timeStartedRegen = 0;
  float timeLastRegenTick = 0;
  bool didRegenAtLastChance = false;
  float toldByMaster = 0;  // health and shield together
  bool hasGrown = false;   // by the master's last word

  bool forceFieldActive = false;

  int burnerPlayerID = -1;  // who set it on fire
  bool IsBurning() const { return burnerPlayerID != -1; }
  float timeLastBurned = LongAgo, timeToBurn = 0, timeLastDidBurnDamage = 0;
};
