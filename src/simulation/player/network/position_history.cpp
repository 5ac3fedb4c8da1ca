#include "player/network/position_history.h"

#include <algorithm>

// The newest entry is the present one, and moves on until it is an interval away from the one before.
void PositionHistory::Note(double time, Vector3 position) {
  const bool isApart = count < 2 || time < Newest(0).time || Newest(0).time - Newest(1).time >= Interval;
  if (isApart) count++;
  entries[(count - 1) % entries.size()] = {time, position};
}

Vector3 PositionHistory::At(double time) const {
  if (count == 0) return {};
  const size_t known = std::min(count, entries.size());
  size_t back = 0;
  while (back + 1 < known && Newest(back).time > time) back++;
  const Entry& before = Newest(back);
  if (back == 0 || before.time >= time) return before.position;
  const Entry& after = Newest(back - 1);
  const auto share = static_cast<float>((time - before.time) / (after.time - before.time));
  return before.position + (after.position - before.position) * share;
}
