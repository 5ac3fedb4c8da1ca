// Leaves whole kinds of things out of the picture, so that a developer sees what each costs to draw.
#pragma once

class RendererTest {
 public:
  enum class Priority { None = -3, Terrain, SceneOpaque, SceneAlpha, OtherPlayer, LocalPlayer, Effect };

  static inline Priority CurrentPriority = Priority::Effect;  // the last kind that is drawn
  static bool Draws(Priority priority) { return priority <= CurrentPriority; }
};
