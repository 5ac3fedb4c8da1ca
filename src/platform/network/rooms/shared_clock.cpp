#include "network/rooms/shared_clock.h"

#include <algorithm>
#include <cmath>

constexpr size_t AnswersKept = 20;
// Small errors fade, since remote robots would jolt with the clock.
constexpr double SlewEachSecond = 0.01, JumpAbove = 0.1;

void SharedClock::Take(double askedAt, double atServer, double answeredAt) {
  if (askedAt > answeredAt) return;
  const bool wasSettled = IsSettled();
  answers.push_back({answeredAt - askedAt, atServer - (askedAt + answeredAt) / 2});
  if (answers.size() > AnswersKept) answers.pop_front();
  // The quickest answer had the least time to be slower one way than the other.
  goal = std::ranges::min(answers, {}, &Answer::roundTrip).offset;
  if (!wasSettled || std::abs(goal - offset) > JumpAbove) offset = goal;
}

double SharedClock::At(double watch) {
  const double step = SlewEachSecond * std::max(watch - readAt, 0.0);
  readAt = watch;
  offset += std::clamp(goal - offset, -step, step);
  return watch + offset;
}
