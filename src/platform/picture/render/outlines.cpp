#include "picture/render/outlines.h"

#include "picture/gl/program.h"
#include "picture/render/units.h"

constexpr float WidthInHeights = .0035f, LeastWidth = 1.5f;  // the second in pixels

// The part of the picture, from 0 to 1, that can hold a line: the rest needn't be searched.
static Box PartCovered(const View& view, std::span<const ShapePass::Outlined> shapes) {
  Box part;
  for (const ShapePass::Outlined& shape : shapes)
    for (int corner = 0; corner < 8; corner++) {
      const vec3 way = vec3(corner & 1, corner >> 1 & 1, corner >> 2) * 2.f - 1.f;
      const vec4 at = view.toScreen * vec4(shape.ball.middle + way * shape.ball.radius, 1);
      if (at.w <= 0) return {{0, 0, 0}, {1, 1, 0}};
      part.Grow(Own(clamp(vec3(at) / at.w * .5f + .5f, 0.f, 1.f)));
    }
  return part;
}

static void DrawMask(const View& view, std::span<const ShapePass::Outlined> shapes) {
  static const Program& program = Program::Named("depth", "mask");
  const float clear[4] = {};
  glClearBufferfv(GL_COLOR, 0, clear);
  glUseProgram(program);
  glUniformMatrix4fv(0, 1, false, &view.toScreen[0][0]);
  for (const ShapePass::Outlined& shape : shapes) {
    const vec3 seen = AsSeen(shape.color);
    HandPose(shape.pose);
    glUniform4f(1, seen.r, seen.g, seen.b, 1);
    glBindVertexArray(shape.triangles.array);
    DrawTriangles(0, shape.triangles.solid.count);
  }
}

void Outlines::Draw(const View& view, std::span<const ShapePass::Outlined> shapes, GLuint frame,
                    ivec2 frameSize) {
  if (shapes.empty()) return;
  static const Program& program = Program::Named("screen", "outline");
  if (!mask) mask.emplace(frameSize);
  mask->Enter();
  DrawMask(view, shapes);

  const vec2 size(frameSize);
  const float width = std::max(size.y * WidthInHeights, LeastWidth);
  const Box part = PartCovered(view, shapes);
  const ivec2 from = vec2(AsVec(part.low)) * size - width - 1.f,
              to = vec2(AsVec(part.high)) * size + width + 2.f;
  DrawInto(frame, frameSize.x, frameSize.y);
  glEnable(GL_SCISSOR_TEST);
  glScissor(from.x, from.y, to.x - from.x, to.y - from.y);
  glEnable(GL_BLEND);
  glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  glUseProgram(program);
  glBindTextureUnit(SourceUnit, mask->picture);
  glUniform2f(0, width / size.x, width / size.y);
  DrawOverAll();
  glDisable(GL_BLEND);
  glDisable(GL_SCISSOR_TEST);
}
