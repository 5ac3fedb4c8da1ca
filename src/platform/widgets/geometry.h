// Flat measures of the interface: +x right, +y up.
#pragma once
#include <algorithm>

#include "base/json.h"

constexpr Vector2 Scale(Vector2 a, Vector2 b) {
  return {a.x * b.x, a.y * b.y};
}

struct Rectangle {
  Vector2 low, high;
  bool operator==(const Rectangle&) const = default;

  Vector2 Size() const { return high - low; }
  Vector2 At(Vector2 share) const { return low + Scale(Size(), share); }
  Vector2 Middle() const { return At({0.5f, 0.5f}); }
  bool IsEmpty() const { return !(low.x < high.x && low.y < high.y); }
  bool Holds(Vector2 point) const {
    return point.x >= low.x && point.x < high.x && point.y >= low.y && point.y < high.y;
  }
  Rectangle Grown(float by) const { return {low - Vector2{by, by}, high + Vector2{by, by}}; }
  Rectangle Within(const Rectangle& other) const {
    return {{std::max(low.x, other.low.x), std::max(low.y, other.low.y)},
            {std::min(high.x, other.high.x), std::min(high.y, other.high.y)}};
  }
  void Include(Vector2 point) {
    low = {std::min(low.x, point.x), std::min(low.y, point.y)};
    high = {std::max(high.x, point.x), std::max(high.y, point.y)};
  }
};

// Moves, turns and scales the plane.
struct FlatTransform {
  Vector2 right{1, 0}, up{0, 1}, origin;
  bool operator==(const FlatTransform&) const = default;

  Vector2 Turned(Vector2 step) const { return right * step.x + up * step.y; }
  Vector2 operator*(Vector2 point) const { return origin + Turned(point); }
  FlatTransform operator*(const FlatTransform& inner) const {
    return {Turned(inner.right), Turned(inner.up), *this * inner.origin};
  }
  Vector2 Back(Vector2 point) const;  // far away from everything where the plane is scaled to nothing
  Rectangle Around(const Rectangle& box) const;
};

// In content one number for all sides, [sideways, upright] or [left, top, right, bottom].
struct Margins {
  float left = 0, top = 0, right = 0, bottom = 0;
  Vector2 Sum() const { return {left + right, top + bottom}; }
  Rectangle Inside(Vector2 size) const { return {{left, bottom}, {size.x - right, size.y - top}}; }
};
void ReadJson(const Json& json, Margins& margins, JsonNotes& notes);

// The corners of a rectangle, the middles of its edges and its centre.
ENUMERATION(Compass, TL, T, TR, L, C, R, BL, B, BR);
Vector2 SharesOf(Compass point);
