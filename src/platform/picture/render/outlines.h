// Lines round shapes, over the finished picture.
#pragma once
#include "picture/render/last_pass.h"
#include "picture/render/shape_pass.h"

class Outlines {
 public:
  void Draw(const View& view, std::span<const ShapePass::Outlined> shapes, GLuint frame, ivec2 frameSize);

 private:
  std::optional<ColorTarget> mask;
};
