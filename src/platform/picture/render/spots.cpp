/*
 * Lays a dark spot on the ground beneath each shown figure that darkens it. Draw has Add collect
 * the corners of all spots and then draws them in one call. A spot is a small grid whose corners
 * take their height from the map, so it bends with the ground.
 */
#include "picture/render/spots.h"

#include "picture/gl/program.h"
#include "picture/landscape.h"
#include "picture/render/running.h"
#include "picture/visual.h"

constexpr float GoneAtHeight = 2, Lift = .03f;   // metres
constexpr float Spread = .66f;                   // half the spot, in sizes of the figure
constexpr float DrawnAbove = 4, FineAbove = 40;  // in the measure of View::DetailOf

// A grid that follows the ground.
void Spots::Add(const View& view, const Figure& figure, const Landscape* map) {
  const mat4 pose = MatrixOf(figure.Object());
  const vec3 foot(pose * vec4(0, figure.foot, 0, 1));
  const auto groundAt = [&](vec3 place) { return map ? map->HeightAt(Own(place)) : foot.y; };
  const vec3 across = vec3(pose[0]) * figure.size.x * Spread, along = vec3(pose[2]) * figure.size.z * Spread;
  const Ball ball{foot, length(across + along)};
  // Fades with the distance of the foot from the ground, above or below: .5 metres at full opacity
  // give 1 - .5 / 2 = .75, and 2 metres give nothing. Without a map the foot counts as on the
  // ground.
  const float darkness =
      (1 - std::abs(foot.y - groundAt(foot)) / GoneAtHeight) * std::min(figure.coat.opacity, 1.f);
  if (darkness <= 0 || !view.Sees(ball) || view.DetailOf(ball) < DrawnAbove) return;

  const int cells = view.DetailOf(ball) > FineAbove ? 6 : 2;
  const auto corner = [&](int x, int z) {
    const vec2 at = vec2(x, z) * (2.f / float(cells)) - 1.f;
    const vec3 place = foot + across * at.x + along * at.y;
    return Corner{{place.x, groundAt(place) + Lift, place.z}, {at, darkness}};
  };
  for (int z = 0; z < cells; z++)
    for (int x = 0; x < cells; x++) {
      const Corner a = corner(x, z), c = corner(x + 1, z + 1);
      corners.insert(corners.end(), {a, corner(x + 1, z), c, a, c, corner(x, z + 1)});
    }
}

void Spots::Draw(const View& view, const Landscape* map) {
  corners.clear();
  for (const Figure* figure : Running<Figure>::All())
    if (figure->darkensGround && view.Shows(figure->Object())) Add(view, *figure, map);
  // While warming up it goes on without corners, so that the program is asked for early.
  if (corners.empty() && !view.warmsUp) return;
  static const Program& program = Program::Named("spot", "spot");
  Refill(buffer, corners);
  glUseProgram(program);
  glBlendFunc(GL_ZERO, GL_ONE_MINUS_SRC_COLOR);
  glBindVertexArray(array);
  DrawCorners(corners.size());
}
