#include "picture/viewpoint.h"

#include <algorithm>

float Viewpoint::HalfHeightAt(float distance) const {
  return flatSize > 0 ? flatSize : distance * std::tan(fieldOfView / 2 / DegreesPerRadian);
}

Vector3 Viewpoint::ToScreen(Vector3 world) const {
  constexpr float LeastDistance = 1e-4f;  // what is level with the eye lies far outside instead of nowhere
  const Vector3 seen = Inverse(pose) * world;
  const float pixelsPerMetre =
      size.y / 2 / HalfHeightAt(std::abs(seen.z) < LeastDistance ? LeastDistance : seen.z);
  return {size.x / 2 + seen.x * pixelsPerMetre, size.y / 2 + seen.y * pixelsPerMetre, seen.z};
}

Ray Viewpoint::Through(Vector2 pixel) const {
  const Vector2 aside = (pixel - size * 0.5f) * (2 * HalfHeightAt(1) / size.y);
  if (flatSize > 0) return {pose * Vector3{aside.x, aside.y, 0}, pose.rotation * Forward};
  return {pose.position, pose.rotation * Unit(Vector3{aside.x, aside.y, 1})};
}

Frustum::Frustum(const Viewpoint& viewpoint) {
  const float aspect = viewpoint.size.x / viewpoint.size.y;
  const float half = viewpoint.HalfHeightAt(0), spread = viewpoint.HalfHeightAt(1) - half;
  const auto side = [&](Vector3 inward, Vector3 through) {
    const Vector3 turned = viewpoint.pose.rotation * Unit(inward);
    return Side{turned, Dot(turned, viewpoint.pose * through)};
  };
  sides = {side({1, 0, spread * aspect}, {-half * aspect, 0, 0}),
           side({-1, 0, spread * aspect}, {half * aspect, 0, 0}),
           side({0, 1, spread}, {0, -half, 0}),
           side({0, -1, spread}, {0, half, 0}),
           side(Forward, Forward * viewpoint.nearest),
           side(-Forward, Forward * viewpoint.farthest)};
}

bool Frustum::Meets(Vector3 middle, float radius) const {
  return std::ranges::all_of(
      sides, [&](const Side& side) { return Dot(side.inward, middle) + radius >= side.offset; });
}

bool Frustum::Meets(const Box& box) const {
  if (box.IsEmpty()) return false;
  return std::ranges::all_of(sides, [&](const Side& side) {
    const Vector3 innermost{side.inward.x > 0 ? box.high.x : box.low.x,
                            side.inward.y > 0 ? box.high.y : box.low.y,
                            side.inward.z > 0 ? box.high.z : box.low.z};
    return Dot(side.inward, innermost) >= side.offset;
  });
}
