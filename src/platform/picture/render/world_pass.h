// Where others draw into a camera's picture of the world.
#pragma once
#include <functional>

#include "base/event.h"
#include "objects/layers.h"
#include "picture/quality.h"
#include "picture/surroundings.h"
#include "picture/viewpoint.h"

struct WorldPass {
  Viewpoint viewpoint;  // its size is that of the target, after the render scale
  Frustum frustum;
  LayerMask layers;  // that the camera sees
  Lighting lighting;
  Quality quality;
  bool isOnScreen;                  // and not for a texture
  std::function<void()> copyDepth;  // see TellsDepth
  bool warmsUp = false;  // a warm-up, in which to draw in every way that may be needed later, if only nothing

  bool Shows(const SceneObject& object) const { return layers >> object.layer & 1; }
  // Whether what flies finds the distance of the solid things behind it, as "_DepthTavik", after copyDepth.
  bool TellsDepth() const { return quality.level != QualityLevel::Low && viewpoint.flatSize <= 0; }

  // First what lies on solid things, then what flies. Both find the values of shaders/shared.glsl bound, the
  // depth test on without writing, no culling, and blending on for colours that are multiplied with their
  // alpha already; the target's alpha holds the glow, and is left alone. Texture units 5 and 6 are free.
  static inline Event<const WorldPass&> drawingMarks, drawingEffects;
};
