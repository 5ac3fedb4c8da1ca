#include "widgets/draw/coverage.h"

#include "base/easing.h"

static void FindCrossings(const std::vector<Contour>& contours, float y, std::vector<float>& crossings) {
  crossings.clear();
  for (const Contour& contour : contours)
    for (size_t i = 0, before = contour.size() - 1; i < contour.size(); before = i++) {
      const Vector2 a = contour[before], b = contour[i];
      if ((a.y <= y) != (b.y <= y)) crossings.push_back(Blend(a.x, b.x, (y - a.y) / (b.y - a.y)));
    }
  std::ranges::sort(crossings);
}

// Exact along a row and sampled across it. A row keeps only the steps from each pixel to the next, so a long
// span costs no more than a short one.
Coverage Filled(const std::vector<Contour>& contours, int width, int height) {
  constexpr int Samples = 16;
  Coverage shape{width, height, 0, 0, std::vector<std::uint8_t>(width * height)};
  std::vector<float> crossings, steps(width + 2);
  for (int y = 0; y < height; y++) {
    std::ranges::fill(steps, 0);
    for (int sample = 0; sample < Samples; sample++) {
      FindCrossings(contours, y + (sample + 0.5f) / Samples, crossings);
      for (size_t i = 0; i < crossings.size(); i++) {
        const float x = Clamp(crossings[i], 0, width), sign = i % 2 ? -1 : 1;
        const int pixel = static_cast<int>(x);
        steps[pixel] += sign * (pixel + 1 - x);
        steps[pixel + 1] += sign * (x - pixel);
      }
    }
    float covered = 0;
    for (int x = 0; x < width; x++)
      shape.pixels[y * width + x] =
          static_cast<std::uint8_t>(Clamp01((covered += steps[x]) / Samples) * 255 + 0.5f);
  }
  return shape;
}

Coverage Trimmed(const Coverage& shape) {
  int left = shape.width, right = -1, bottom = shape.height, top = -1;
  for (int y = 0; y < shape.height; y++)
    for (int x = 0; x < shape.width; x++) {
      if (!shape.At(x, y)) continue;
      left = std::min(left, x);
      right = std::max(right, x);
      bottom = std::min(bottom, y);
      top = y;
    }
  if (top < 0) return {};
  Coverage trimmed{right - left + 1, top - bottom + 1, shape.left + left, shape.bottom + bottom};
  for (int y = bottom; y <= top; y++)
    for (int x = left; x <= right; x++) trimmed.pixels.push_back(shape.At(x, y));
  return trimmed;
}

static bool HasInk(const Coverage& shape, int x, int bottom, int top) {
  for (int y = bottom - 1; y <= top; y++)
    if (shape.At(x - 1, y) || shape.At(x, y) || shape.At(x + 1, y)) return true;
  return false;
}

std::vector<Rectangle> InkedParts(const Coverage& shape) {
  constexpr int Band = 16, LeastGap = 12, PixelsOfOnePart = 150;  // which is what its triangles cost
  constexpr int LeastPixels = 64 * 64;
  std::vector<Rectangle> parts;
  if (shape.width * shape.height < LeastPixels) return parts;
  float cost = 0;
  for (int bottom = -1; bottom <= shape.height; bottom += Band) {
    const int top = std::min(bottom + Band, shape.height + 1);
    for (int x = -1, lastInked = -2 * LeastGap; x <= shape.width; x++) {
      if (!HasInk(shape, x, bottom, top)) continue;
      if (x - std::exchange(lastInked, x) > LeastGap) parts.push_back({Vector2(x, bottom)});
      parts.back().high = Vector2(x + 1, top);
    }
  }
  for (const Rectangle& part : parts) cost += part.Size().x * part.Size().y + PixelsOfOnePart;
  if (cost > 0.8f * float(shape.width * shape.height)) parts.clear();
  return parts;
}

Coverage Widened(const Coverage& shape, float radius) {
  const int reach = static_cast<int>(std::ceil(radius));
  Coverage wide{shape.width + 2 * reach, shape.height + 2 * reach, shape.left - reach, shape.bottom - reach};
  wide.pixels.resize(wide.width * wide.height);
  for (int up = 0; up <= 2 * reach; up++)
    for (int right = 0; right <= 2 * reach; right++) {
      const float weight = Clamp01(radius + 1 - std::hypot(right - reach, up - reach));
      for (int y = 0; weight > 0 && y < shape.height; y++)
        for (int x = 0; x < shape.width; x++) {
          std::uint8_t& pixel = wide.pixels[(y + up) * wide.width + x + right];
          pixel = std::max(pixel, static_cast<std::uint8_t>(shape.At(x, y) * weight));
        }
    }
  return wide;
}
