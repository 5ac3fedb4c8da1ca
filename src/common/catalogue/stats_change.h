// What parts and perks do to a robot's figures. Multiply combines
// two: factors multiply, and what is called Add adds up.
#pragma once
#include "base/members.h"

struct StatsChange {
  MEMBERS(StatsChange);
  FIELD(float, reloadTimeMultiplier) = 1;
  FIELD(float, switchWeaponTimeMultiplier) = 1;
  FIELD(float, shotsBeforeOverheatMultiplier) = 1;
  FIELD(float, movementSpeedMultiplier) = 1;
  FIELD(float, turboRechargeRateMultiplier) = 1;
  FIELD(float, healthRegenSpeedMultiplier) = 1;
  FIELD(float, jumpMultiplier) = 1;
  FIELD(float, spreadIncreaseMultiplier) = 1;
  FIELD(float, maxHealthAdd) = 0;
  FIELD(float, respawnDelayAdd) = 0;
  FIELD(float, shieldMultiplier) = 1;
  FIELD(float, shieldAdd) = 0;
  FIELD(float, shieldRegenMultiplier) = 1;
  FIELD(float, shieldRegenDelayMultiplier) = 1;
  FIELD(float, healthRegenDelayMultiplier) = 1;
  FIELD(float, turretMaxSpeedMultiplier) = 1;
  FIELD(float, shotsPerChargeMultiplier) = 1;

  void Multiply(const StatsChange& other);
};

// Of a gun's sight or perk.
struct WeaponStats {
  MEMBERS(WeaponStats);
  FIELD(float, recoilMultiplier) = 1;
  FIELD(float, rpmMultiplier) = 1;
  FIELD(float, spreadIncreaseMultiplier) = 1;
  FIELD(float, ammoMultiplier) = 1;

  void Multiply(const WeaponStats& other);
};

// Of a class's perk.
struct BodyStats {
  MEMBERS(BodyStats);
  FIELD(float, topSpeedMultiplier) = 1;
  FIELD(float, accelMultiplier) = 1;
  FIELD(float, maxHealthMultiplier) = 1;
  FIELD(float, healthRegenSpeedMultiplier) = 1;
  FIELD(float, nonExplosiveDamageMultiplier) = 1;
  FIELD(float, jumpMultiplier) = 1;
  FIELD(float, legsHealthMultiplier) = 1;

  void Multiply(const BodyStats& other);
};
