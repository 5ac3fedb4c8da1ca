/*
 * Steps a 64-bit state and scrambles it into 32-bit numbers, from which the fractions, whole
 * numbers and points are made. Each draw moves the state on, so two generators agree only while
 * they get the same seed and then the same calls in the same order.
 */
#include "base/random.h"

#include <chrono>

// PCG-XSH-RR: 64 bits of state, 32 bits out.
std::uint32_t Random::Next() {
  const std::uint64_t old = state;
  state = old * 6364136223846793005u + 1442695040888963407u;
  const auto mixed = static_cast<std::uint32_t>((old >> 18 ^ old) >> 27);
  const auto turn = static_cast<std::uint32_t>(old >> 59);
  // Turns the bits right by 0 to 31 places; the mask keeps a turn of 0 from becoming a shift by
  // 32, which is undefined.
  return mixed >> turn | mixed << (-turn & 31);
}

void Random::Seed(std::uint64_t seed) {
  state = seed + 1442695040888963407u;
  Next();
}

float Random::Real(float low, float high) {
  // 24 bits fit a float exactly, so the share stays below 1.
  const float share = static_cast<float>(Next() >> 8) * 0x1p-24f;
  const float value = low + (high - low) * share;
  return value < high ? value : low;  // rounding may reach high
}

int Random::Whole(int low, int below) {
  if (below <= low) return low;
  // Widened first, since the distance from a very low to a very high int would overflow an int.
  const auto count = static_cast<std::uint64_t>(static_cast<std::int64_t>(below) - low);
  // Scales by multiplying instead of a remainder: for 0 to 6, a draw of 0x80000000 gives 3.
  return static_cast<int>(low + static_cast<std::int64_t>(Next() * count >> 32));
}

Vector2 Random::InCircle() {
  for (;;) {
    // Separate declarations fix the order of the draws, which arguments of one call would not.
    // Points in the corners are thrown away, so the number of draws varies.
    const float x = Real(-1, 1), y = Real(-1, 1);
    if (x * x + y * y <= 1) return {x, y};
  }
}

Vector3 Random::InSphere() {
  for (;;) {
    const float x = Real(-1, 1), y = Real(-1, 1), z = Real(-1, 1);
    if (x * x + y * y + z * z <= 1) return {x, y, z};
  }
}

Random& Chance() {
  static Random chance(
      static_cast<std::uint64_t>(std::chrono::system_clock::now().time_since_epoch().count()));
  return chance;
}
