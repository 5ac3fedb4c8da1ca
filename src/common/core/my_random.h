// The generator whose seed travels in remote calls, so that all machines see the same spread and the same
// impacts. Its arithmetic is part of the protocol.
#pragma once
#include <cstdint>

class MyRandom {
 public:
  explicit MyRandom(std::int32_t seed = 0) : state(static_cast<std::uint32_t>(seed)) {}

  std::int32_t Next() {
    state = state * 134775813u + 1;
    return static_cast<std::int32_t>(state);
  }

  // From low to below, in one step whatever the range. The
  // one state that has no positive twin falls under low.
  std::int32_t Range(std::int32_t low, std::int32_t below) {
    const auto size = static_cast<std::int32_t>(Next() < 0 ? 0u - state : state);
    return below > low ? static_cast<std::int32_t>(low + size % (std::int64_t{below} - low)) : low;
  }

 private:
  std::uint32_t state;
};
