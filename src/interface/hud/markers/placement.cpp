#include "hud/markers/placement.h"

#include "base/easing.h"

EdgePlace GetScreenPos(Vector3 projected, Vector2 screen, float margin) {
  // On a very wide screen a margin that goes by the width alone would leave no height.
  constexpr float UsualAspect = 16 / 9.f;
  const Vector2 half = screen * 0.5f;
  Vector2 way = Vector2{projected.x, projected.y} - half;
  if (projected.z < 0) way = way * -1;
  std::optional<float> arrow;
  if (!(projected.z > 0 && std::abs(way.x) <= half.x && std::abs(way.y) <= half.y)) {
    if (!std::isnormal(Length(way))) way = {0, -1};  // right behind, or abreast of the lens
    arrow = std::atan2(way.y, way.x) * DegreesPerRadian;
    way = way * (1 / std::max(std::abs(way.x) / half.x, std::abs(way.y) / half.y));
  }
  const float inset = margin * std::min(screen.x, screen.y * UsualAspect);
  const Vector2 reach{std::max(half.x - inset, 0.f), std::max(half.y - inset, 0.f)};
  return {half + Vector2{Clamp(way.x, -reach.x, reach.x), Clamp(way.y, -reach.y, reach.y)}, arrow};
}

Vector2 GetClampedAnchoredPosition(Vector3 position, Vector3 playerPosition, float minimapRotation,
                                   float minimapScale, float radius) {
  constexpr float RingShare = 0.906f;
  const Vector3 turned = About(Up, -minimapRotation) * (position - playerPosition) * minimapScale;
  const Vector2 place{turned.x, turned.z};
  const float ring = radius * RingShare;
  return Length(place) > ring ? place * (ring / Length(place)) : place;
}
