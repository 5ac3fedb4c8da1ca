// A shape in pixels: how much of each it covers, the lowest row first.
#pragma once
#include <cstdint>
#include <vector>

#include "widgets/geometry.h"

struct Coverage {
  int width = 0, height = 0;
  int left = 0, bottom = 0;  // of its corner, from the origin of the shape
  std::vector<std::uint8_t> pixels;

  std::uint8_t At(int x, int y) const {
    return x < 0 || y < 0 || x >= width || y >= height ? 0 : pixels[y * width + x];
  }
};

using Contour = std::vector<Vector2>;

// What lies within an odd number of the closed contours, whose points are pixels.
Coverage Filled(const std::vector<Contour>& contours, int width, int height);
// Without the clear rows and columns round it.
Coverage Trimmed(const Coverage& shape);
// Rectangles that hold all of it with a clear pixel round it, in its own pixels. None where they would spare
// little, as for all that is small or solid.
std::vector<Rectangle> InkedParts(const Coverage& shape);
// Larger by this many pixels all round.
Coverage Widened(const Coverage& shape, float radius);
