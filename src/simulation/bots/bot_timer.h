// Spreads a bot's thinking over time.
#pragma once
#include "base/clock.h"

class BotTimer {
 public:
  BotTimer() = default;
  explicit BotTimer(float seconds) { Start(seconds); }

  bool IsRunning() const { return Clock::Now() < end; }
  void Start(float seconds) { end = Clock::Now() + seconds; }
  void Stop() { end = 0; }
  // True at once, and from then on once in so many seconds.
  bool Every(float seconds) {
    if (IsRunning()) return false;
    Start(seconds);
    return true;
  }

 private:
  float end = 0;
};
