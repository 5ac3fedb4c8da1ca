#include "network/server/call_rates.h"

#include <algorithm>

#include "network/rooms/room.h"

bool CallRates::Take(const RoomRight& right, int member, int view, double now) {
  constexpr double SavedSeconds = 3;
  constexpr size_t UsualSize = 1000;
  if (busyUntil.size() > std::max(UsualSize, 2 * cleanedSize)) {
    std::erase_if(busyUntil, [&](const auto& entry) { return entry.second <= now; });
    cleanedSize = busyUntil.size();
  }
  double& until = busyUntil[{&right, member, view}];
  if (until - now > SavedSeconds) return false;
  until = std::max(until, now) + 1 / right.eachSecond;
  return true;
}
