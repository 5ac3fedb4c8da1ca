// The values that shaders/shared.glsl gives to every shader of the world.
#pragma once
#include "picture/render/view.h"

class FrameValues {
 public:
  void Publish(const View& view, const ShadowMap& standingShadows) const;

 private:
  GlBuffer buffer = MakeBuffer();
};
