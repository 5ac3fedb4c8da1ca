// What draws a map's ground. The land beyond it, what stands
// on it and its shadows are the same for all: see MapPass.
#pragma once
#include <limits>
#include <memory>

#include "picture/render/view.h"

class GroundRenderer {
 public:
  virtual ~GroundRenderer() = default;

  // How far the ground is drawn below its true height at most, for each metre from the eye.
  virtual float SagIn(const View& view) const = 0;
  // Before anything is drawn: fits what it keeps on the card to the view, with at most so many new tiles.
  static constexpr int AllTiles = std::numeric_limits<int>::max(), AllSeenTiles = AllTiles - 1;
  virtual void Prepare(const View& view, int mostTiles) = 0;
  virtual void WarmUpPreparing() const = 0;
  virtual void Refresh() = 0;                                 // paints anew what it keeps on the card
  virtual void Draw(const View& view, SceneDepth depth) = 0;  // the foreground first
  virtual void DrawCasters(const SunView& sun) const = 0;     // with the program in use
};
