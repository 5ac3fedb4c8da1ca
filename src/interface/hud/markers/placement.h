// Where a mark goes whose subject lies beyond the screen or the minimap.
#pragma once
#include <optional>

#include "base/space.h"

struct EdgePlace {
  Vector2 pixel;
  std::optional<float>
      arrow;  // degrees anticlockwise from the right; none while its subject is on the screen
};

// The projected point has its depth as z. The margin is a share of the width.
EdgePlace GetScreenPos(Vector3 projected, Vector2 screen, float margin);

// From the middle of a round map that is turned so that this heading points up.
Vector2 GetClampedAnchoredPosition(Vector3 position, Vector3 playerPosition, float minimapRotation,
                                   float minimapScale, float radius);
