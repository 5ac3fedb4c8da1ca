// The values that shaders/shared.glsl gives to every shader of the world.
#pragma once
#include "picture/render/view.h"

class FrameValues {
 public:
  void Publish(const View& view) const;
  void TakeExposureFrom(GLuint source) const;  // a buffer; instead of what was published

 private:
  GlBuffer buffer = MakeBuffer(), fog = MakeBuffer();
};
