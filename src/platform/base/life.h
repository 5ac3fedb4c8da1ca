// Tells whether an object still exists, at the price of one look into a table. For the main thread.
#pragma once
#include <cstdint>
#include <vector>

class Life {
 public:
  Life() = default;  // of nobody
  bool IsOver() const { return endings[place] != ending; }
  bool WasSet() const { return place != 0; }
  bool IsSame(const Life& other) const { return place == other.place && ending == other.ending; }

 private:
  friend class Mortal;
  std::uint32_t place = 0, ending = 1;
  // Never freed, since objects with static storage end in no known order.
  static inline auto& endings =
      *new std::vector<std::uint32_t>{0};  // how many lives have ended at each place
  static inline auto& freePlaces = *new std::vector<std::uint32_t>;
};

// What others may hold on to without keeping it alive.
class Mortal {
 public:
  Mortal();
  virtual ~Mortal();
  Mortal(const Mortal&) = delete;
  Mortal& operator=(const Mortal&) = delete;
  const Life& OwnLife() const { return life; }

 private:
  Life life;
};
