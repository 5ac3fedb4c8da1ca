// The turbo energy of this machine's robot. A burst reserves its cost and drains it over time; the energy
// comes back at rest, by drifting and with kills. The figures are in content/tuning/Turbo.json.
#pragma once
#include "base/event.h"
#include "base/members.h"

class Turbo {
  MEMBERS(Turbo);
  FIELD(float, drivingUsagePerSecond) = 10;
  FIELD(float, rechargeSpeed) = 10;
  FIELD(float, MaxTurbo) = 100;

  static constexpr const char* NotEnoughText = "TURBO FAILED - NOT ENOUGH TURBO";
  static inline Event<float> refused;  // with the energy that was needed
  static inline Event<> granted;
  static Turbo& Current();

  float TurboRemaining() const { return remaining; }
  float TurboAvailable() const { return remaining - reserved; }  // to a new burst
  bool IsUsingTurbo() const { return reserved > 0; }

  bool UseTurbo(float required, float dischargeRate);  // all or nothing
  void AddTurbo(float amount);
  void ResetTurbo();
  void Advance(float seconds, float rechargeMultiplier);

 private:
  float remaining = 0, reserved = 0, usagePerSecond = 0;
};
