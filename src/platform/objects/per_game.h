// State of which there is one for the whole game. Unlike a plain static it begins anew once the game has
// closed, so that no test sees what another has left.
#pragma once
#include <utility>

namespace detail {
void WhenGameHasClosed(void (*forget)());
void ForgetClosedGame();  // for Game::Close
}  // namespace detail

template <class T>
T& PerGame() {
  static T* state = nullptr;
  if (!state) [[unlikely]] {
    state = new T;
    detail::WhenGameHasClosed([] { delete std::exchange(state, nullptr); });
  }
  return *state;
}
