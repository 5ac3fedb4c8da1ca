/*
 * Keeps an amount used for each name, which shrinks steadily towards 0. The public methods take
 * the lock and reach the entry through UseOf, which brings it up to the present before it is read
 * or raised.
 */
#include "backend_server/allowance.h"

#include <algorithm>

void Allowance::BringForward(Use& use, Time now) const {
  const std::chrono::duration<double> passed = now - use.asOf;
  // With 5 used and 2 back each second, 1 is left after two seconds. An amount below 0 becomes 0,
  // so nobody saves up credit.
  use.amount = std::max(0., use.amount - backEachSecond * passed.count());
  use.asOf = now;
}

Allowance::Use& Allowance::UseOf(const std::string& who) {
  const Time now = std::chrono::steady_clock::now();
  if (uses.size() >= tidyAt) {
    for (auto& [name, use] : uses) BringForward(use, now);
    std::erase_if(uses, [](const auto& use) { return use.second.amount == 0; });
    // With 300 entries left, the next sweep comes at 1600.
    tidyAt = 1000 + 2 * uses.size();
  }
  Use& use = uses[who];
  BringForward(use, now);
  return use;
}

bool Allowance::Take(const std::string& who, double amount) {
  const std::lock_guard guard(lock);
  double& used = UseOf(who).amount;
  if (used + amount > most) return false;
  used += amount;
  return true;
}

void Allowance::Charge(const std::string& who, double amount) {
  const std::lock_guard guard(lock);
  UseOf(who).amount += amount;
}

double Allowance::SecondsInDebt(const std::string& who) {
  const std::lock_guard guard(lock);
  return std::max(0., UseOf(who).amount - most) / backEachSecond;
}

double Allowance::PartUsed(const std::string& who) {
  const std::lock_guard guard(lock);
  return UseOf(who).amount / most;
}

std::shared_ptr<std::mutex> Allowance::TurnOf(const std::string& who) {
  const std::lock_guard guard(lock);
  return UseOf(who).turn;
}
