#include "objects/per_game.h"

#include <vector>

static auto& Waiting() {
  static std::vector<void (*)()> waiting;
  return waiting;
}

void detail::WhenGameHasClosed(void (*forget)()) {
  Waiting().push_back(forget);
}

void detail::ForgetClosedGame() {
  while (!Waiting().empty()) {  // the latest first, since it may stand on earlier ones
    const auto forget = Waiting().back();
    Waiting().pop_back();
    forget();
  }
}
