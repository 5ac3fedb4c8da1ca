/*
 * Works out once what a camera's passes share, and wraps the indexed draws so that the Renderer's
 * counts of calls and triangles grow with them.
 */
#include "picture/render/view.h"

#include "picture/maps/horizon.h"
#include "picture/render/renderer.h"

constexpr float UsualHeight = 720;

// If half the picture's height is .5 m at 1 m, a bias of 1 gives 720; DetailAt makes that 72 at 10
// m.
View::View(const WorldPass& pass, const Lamps& lamps, const Shadows& shadows)
    : WorldPass(pass),
      lamps(lamps),
      shadows(shadows),
      eye(AsVec(viewpoint.pose.position)),
      toScreen(ToScreenOf(viewpoint)),
      detail(quality.detailBias * UsualHeight / 2 / viewpoint.HalfHeightAt(1)) {}

bool View::IsBehindHills(const Ball& ball) const {
  return horizon && horizon->Hides(ball.middle + vec3(0, ball.radius, 0), ball.radius);
}

void DrawTriangles(size_t firstIndex, size_t indexCount, size_t copies) {
  if (indexCount == 0) return;
  DrawIndexed(firstIndex, indexCount, copies);
  Renderer::calls++;
  Renderer::triangles += int(indexCount / 3 * copies);
}

void DrawShortTriangles(size_t firstIndex, size_t indexCount, size_t copies) {
  DrawShortIndexed(firstIndex, indexCount, copies);
  Renderer::calls++;
  Renderer::triangles += int(indexCount / 3 * copies);
}

// However many stretches there are, they count as one call.
void DrawShortTriangles(std::span<const ShortStretch> stretches) {
  DrawShortIndexed(stretches);
  Renderer::calls++;
  for (const ShortStretch& stretch : stretches) Renderer::triangles += int(stretch.count / 3);
}
