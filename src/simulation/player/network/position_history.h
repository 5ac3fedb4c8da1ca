// Where a robot was in the last seconds, by the room's time. What a peer saw can so be judged by what there
// was to see, also when word of it comes late.
#pragma once
#include <array>

#include "base/space.h"

class PositionHistory {
 public:
  void Note(double time, Vector3 position);
  Vector3 At(double time) const;  // what is older or newer than all that is known counts as the nearest

 private:
  static constexpr double Interval = 0.1;
  struct Entry {
    double time = 0;
    Vector3 position;
  };
  std::array<Entry, 64> entries;  // goes round
  size_t count = 0;
  const Entry& Newest(size_t back) const { return entries[(count - 1 - back) % entries.size()]; }
};
