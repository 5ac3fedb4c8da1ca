// A weak handle: tells whether an object still exists, at
// the price of one look into a table. Main thread only.
#pragma once
#include <cstdint>
#include <vector>

class WeakHandle {
 public:
  WeakHandle() = default;  // of nobody
  bool IsOver() const { return endings[place] != ending; }
  bool WasSet() const { return place != 0; }
  bool IsSame(const WeakHandle& other) const { return place == other.place && ending == other.ending; }

 private:
  friend class Trackable;
  std::uint32_t place = 0, ending = 1;
  // Never freed, since objects with static storage end in no known order.
  static inline auto& endings =
      *new std::vector<std::uint32_t>{0};  // how many lives have ended at each place
  static inline auto& freePlaces = *new std::vector<std::uint32_t>;
};

// What others may hold on to without keeping it alive.
class Trackable {
 public:
  Trackable();
  virtual ~Trackable();
  Trackable(const Trackable&) = delete;
  Trackable& operator=(const Trackable&) = delete;
  const WeakHandle& OwnHandle() const { return life; }

 private:
  WeakHandle life;
};
