#include "picture/surfaces/tiles.h"

std::string WithSmallerCopies(const std::vector<std::uint8_t>& square) {
  std::vector<std::uint8_t> all = square;
  size_t start = 0;
  for (auto side = static_cast<size_t>(std::sqrt(square.size() / 4)); side > 1; side /= 2) {
    for (size_t y = 0; y < side; y += 2)
      for (size_t x = 0; x < side; x += 2)
        for (size_t channel = 0; channel < 4; channel++) {
          const size_t upper = start + (y * side + x) * 4 + channel, lower = upper + side * 4;
          all.push_back((all[upper] + all[upper + 4] + all[lower] + all[lower + 4] + 2) / 4);
        }
    start += side * side * 4;
  }
  return {all.begin(), all.end()};
}
