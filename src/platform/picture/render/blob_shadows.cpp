#include "picture/render/blob_shadows.h"

#include <algorithm>

#include "picture/gl/program.h"
#include "picture/landscape.h"
#include "picture/render/running.h"
#include "picture/visual.h"

constexpr float GoneAtHeight = 2, Lift = .03f;  // metres
constexpr float Spread = .66f;                  // half the spot, in sizes of the figure
constexpr float DarkAbove = 4, FineAbove = 40;  // in the measure of View::DetailOf
// A walker's body is far from the ground: a full spot under it would make it hover.
constexpr float UnderWalker = .4f;
constexpr float SolesSpread = 1.5f, LeastSoleSpread = .35f,
                SoleGoneAtHeight = .7f;  // metres; the feet share the first

static float GroundAt(vec3 place, const Landscape* map, float withoutMap) {
  return map ? map->HeightAt(Own(place)) : withoutMap;
}

void BlobShadows::Add(const View& view, const Figure& figure, const Landscape* map) {
  const mat4 pose = MatrixOf(figure.Object());
  const vec3 foot(pose * vec4(0, figure.foot, 0, 1)), right(pose[0]), ahead(pose[2]);
  const auto darknessUnder = [&](vec3 place, float goneAt) {
    return (1 - std::abs(place.y - GroundAt(place, map, foot.y)) / goneAt) *
           std::min(figure.coat.opacity, 1.f);
  };
  Spot body{foot, right * figure.size.x * Spread, ahead * figure.size.z * Spread,
            darknessUnder(foot, GoneAtHeight), 2};
  const Ball ball{foot, length(body.across + body.along)};
  if (body.darkness <= 0 || !view.Sees(ball) || view.DetailOf(ball) < DarkAbove) return;

  if (view.DetailOf(ball) > FineAbove) body.cells = 6;
  if (std::ranges::any_of(figure.soles, [](const SceneObject* sole) { return sole; }))
    body.darkness *= UnderWalker;
  AddGrid(body, map);
  for (const SceneObject* sole : figure.soles) {
    if (!sole) continue;
    const vec3 place(MatrixOf(*sole)[3]);
    const float darkness = darknessUnder(place, SoleGoneAtHeight);
    const float spread = std::max(SolesSpread / float(figure.soles.size()), LeastSoleSpread);
    if (darkness > 0) AddGrid({{place.x, foot.y, place.z}, right * spread, ahead * spread, darkness, 2}, map);
  }
}

// It follows the ground.
void BlobShadows::AddGrid(const Spot& spot, const Landscape* map) {
  const auto corner = [&](int x, int z) {
    const vec2 at = vec2(x, z) * (2.f / float(spot.cells)) - 1.f;
    const vec3 place = spot.middle + spot.across * at.x + spot.along * at.y;
    return Corner{{place.x, GroundAt(place, map, spot.middle.y) + Lift, place.z}, {at, spot.darkness}};
  };
  for (int z = 0; z < spot.cells; z++)
    for (int x = 0; x < spot.cells; x++) {
      const Corner a = corner(x, z), c = corner(x + 1, z + 1);
      corners.insert(corners.end(), {a, corner(x + 1, z), c, a, c, corner(x, z + 1)});
    }
}

void BlobShadows::Draw(const View& view, const Landscape* map) {
  corners.clear();
  for (const Figure* figure : Running<Figure>::All())
    if (figure->darkensGround && RendererTest::Draws(figure->priority) && view.Shows(figure->Object()))
      Add(view, *figure, map);
  if (corners.empty() && !view.warmsUp) return;
  static const Program& program = Program::Named("spot", "spot");
  Refill(buffer, corners);
  glUseProgram(program);
  glBlendFunc(GL_ZERO, GL_ONE_MINUS_SRC_COLOR);
  glBindVertexArray(array);
  DrawCorners(corners.size());
}
