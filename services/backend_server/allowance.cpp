#include "backend_server/allowance.h"

#include <algorithm>

void Allowance::BringForward(Use& use, Time now) const {
  const std::chrono::duration<double> passed = now - use.asOf;
  use = {std::max(0., use.amount - backEachSecond * passed.count()), now};
}

double& Allowance::UsedBy(const std::string& who) {
  const Time now = std::chrono::steady_clock::now();
  if (uses.size() >= tidyAt) {
    for (auto& [name, use] : uses) BringForward(use, now);
    std::erase_if(uses, [](const auto& use) { return use.second.amount == 0; });
    tidyAt = 1000 + 2 * uses.size();
  }
  Use& use = uses[who];
  BringForward(use, now);
  return use.amount;
}

bool Allowance::Take(const std::string& who, double amount) {
  const std::lock_guard guard(lock);
  double& used = UsedBy(who);
  if (used + amount > most) return false;
  used += amount;
  return true;
}

void Allowance::Charge(const std::string& who, double amount) {
  const std::lock_guard guard(lock);
  UsedBy(who) += amount;
}

double Allowance::SecondsInDebt(const std::string& who) {
  const std::lock_guard guard(lock);
  return std::max(0., UsedBy(who) - most) / backEachSecond;
}
