// Holds the members of a room to the rates that its rights name, for each call and each view apart.
#pragma once
#include <map>
#include <tuple>

struct RoomRight;

class CallRates {
 public:
  // False for one too many. The view is 0 where a member's rate holds for all it does by that right.
  bool Take(const RoomRight& right, int member, int view, double now);

 private:
  // When all that was taken would have been at the permitted rate.
  std::map<std::tuple<const RoomRight*, int, int>, double> busyUntil;
  size_t cleanedSize = 0;
};
