// Random numbers that come out the same on every machine: peers replay a shot's spread from its seed.
#pragma once
#include <cstdint>
#include <iterator>

#include "base/space.h"

class Random {
 public:
  explicit Random(std::uint64_t seed = 0) { Seed(seed); }
  void Seed(std::uint64_t seed);
  float Real(float low = 0, float high = 1);  // from low up to, but not, high
  int Whole(int low, int below);              // low where nothing lies between
  Vector2 InCircle();
  Vector3 InSphere();  // evenly within a radius of 1

 private:
  std::uint64_t state;
  std::uint32_t Next();
};

// For what need not be repeated; seeded from the clock at start.
Random& Chance();

// By chance, of a list that isn't empty.
template <class List>
auto& OneOf(List& list) {
  return list[Chance().Whole(0, static_cast<int>(std::size(list)))];
}
