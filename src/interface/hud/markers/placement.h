// Where a mark goes whose subject lies beyond the screen or the minimap, or whose place is taken.
#pragma once
#include <optional>
#include <span>
#include <vector>

#include "base/space.h"
#include "widgets/geometry.h"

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

// Pushes dots apart until they are a gap from each other, and keeps them on the round map.
void SpreadOnMinimap(std::span<Vector2> dots, float gap, float radius);

// What is still free of a screen. Whoever comes first keeps their place.
class FreeRoom {
 public:
  void Clear(const Rectangle& wholeScreen);
  void Take(const Rectangle& box) { taken.push_back(box); }
  bool IsFree(const Rectangle& box) const { return !InTheWayOf(box); }
  Vector2 ShiftOntoScreen(const Rectangle& box) const;
  // The shortest way to a free place on the screen. Of two that are much alike it takes the one
  // that is like the way before, so that a mark doesn't hop from side to side.
  Vector2 ShiftToFreePlace(const Rectangle& box, Vector2 before = {}, float sidewaysCost = 1) const;

 private:
  struct Search;
  Rectangle screen;
  std::vector<Rectangle> taken;

  const Rectangle* InTheWayOf(const Rectangle& box) const;
};

inline Rectangle Shifted(const Rectangle& box, Vector2 by) {
  return {box.low + by, box.high + by};
}
