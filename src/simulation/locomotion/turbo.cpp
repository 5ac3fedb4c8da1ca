#include "locomotion/turbo.h"

#include <algorithm>

#include "base/content.h"
#include "objects/per_game.h"

namespace {
const std::string TurboFile = "tuning/Turbo";
const bool turboIsKnown = ContentKind::Enter<Turbo>(TurboFile);

struct FullTurbo : Turbo {
  FullTurbo() {
    Content::Read(TurboFile, static_cast<Turbo&>(*this));
    ResetTurbo();
  }
};
}  // namespace

Turbo& Turbo::Current() {
  return PerGame<FullTurbo>();
}

bool Turbo::UseTurbo(float required, float dischargeRate) {
  if (TurboAvailable() < required) {
    refused.Raise(required);
    return false;
  }
  if (!IsUsingTurbo()) usagePerSecond = drivingUsagePerSecond * dischargeRate;
  reserved += required;
  granted.Raise();
  return true;
}

void Turbo::AddTurbo(float amount) {
  remaining = std::min(remaining + amount, MaxTurbo);
}

void Turbo::ResetTurbo() {
  reserved = 0;
  remaining = MaxTurbo;
}

void Turbo::Advance(float seconds, float rechargeMultiplier) {
  if (!IsUsingTurbo()) return AddTurbo(seconds * rechargeSpeed * rechargeMultiplier);
  const float used = std::min(seconds * usagePerSecond, reserved);
  reserved -= used;
  remaining = std::max(remaining - used, 0.f);
}
