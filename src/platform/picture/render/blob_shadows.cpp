/*
 * Gathers a flat spot of darkness for each figure that shows, and for its feet, into one list of
 * triangles, then draws them all in one call that darkens the picture already there. Draw empties
 * the list and passes each figure to Add, which finds the floor below it and decides on its spots.
 * AddGrid lays each spot on that floor as a small grid of cells. The grid is scratch space for one
 * spot, while corners grows until the call that draws it.
 */
#include "picture/render/blob_shadows.h"

#include <algorithm>

#include "picture/gl/program.h"
#include "picture/landscape.h"
#include "picture/render/running.h"
#include "picture/render/solid_below.h"
#include "picture/visual.h"

constexpr float GoneAtHeight = 2, CastFromHeight = 40, Lift = .03f;  // metres
constexpr float Spread = .66f;                                       // half the spot, in sizes of the figure
constexpr float DarkAbove = 4, FineAbove = 40;                       // in the measure of View::DetailOf
// A walker's body is far from the ground: a full spot under it would make it hover.
constexpr float UnderWalker = .4f;
constexpr float SolesSpread = 1.5f, LeastSoleSpread = .35f,
                SoleGoneAtHeight = .7f;  // metres; the feet share the first

// The search starts half a metre above the place, so that a surface slightly higher than the foot
// is still found. Without a solidBelow to ask there is no answer, and callers fall back on the
// land.
static std::optional<float> TopBelow(vec3 place) {
  constexpr float Above = .5f;
  return solidBelow ? solidBelow(Own(place) + Up * Above) : std::nullopt;
}

// Past the edge of a thing the search may find nothing, or something lower, and then the height
// drops. AddGrid tells the edge by that drop.
float BlobShadows::Floor::HeightAt(vec3 place, float withoutMap) const {
  if (isThing)
    if (const std::optional<float> height = TopBelow(place)) return *height;
  return map ? map->HeightAt(Own(place)) : withoutMap;
}

// Something solid counts as a thing only if its top is more than .25 above the land: over land at
// 10, a top at 10.2 is still ground and one at 10.3 is a thing. Without a map, HeightAt gives back
// the caller's own height, so the spots lie flat at the foot.
BlobShadows::Floor BlobShadows::FloorUnder(vec3 foot, const Landscape* map) {
  constexpr float LowestThing = .25f;
  if (!map) return {map};
  const std::optional<float> height = TopBelow(foot);
  return {map, height && *height > map->HeightAt(Own(foot)) + LowestThing};
}

void BlobShadows::Add(const View& view, const Figure& figure, const Landscape* map) {
  const mat4 pose = MatrixOf(figure.Object());
  const vec3 foot(pose * vec4(0, figure.foot, 0, 1)), right(pose[0]), ahead(pose[2]);
  Spot body{foot, right * figure.size.x * Spread, ahead * figure.size.z * Spread};
  if (view.DetailOf(body.Reach()) < DarkAbove) return;
  const Floor floor = FloorUnder(foot, map);
  // Falls evenly with the distance from the floor, up or down: half a metre off with a goneAt of 2
  // leaves .75. Beyond goneAt it is negative, so callers must test it before they draw.
  const auto darknessUnder = [&](vec3 place, float goneAt) {
    return (1 - std::abs(place.y - floor.HeightAt(place, foot.y)) / goneAt) *
           std::min(figure.coat.opacity, 1.f);
  };
  body.darkness = darknessUnder(foot, GoneAtHeight);
  // More cells let a spot follow the ground up close and end nearer to the edge of a thing. They
  // cost nine times the corners: 216 instead of 24.
  if (floor.isThing || view.DetailOf(body.Reach()) > FineAbove) body.cells = 6;
  // This comes before the return below because a cast spot lasts up to 40 metres of height, where
  // the body's own is gone at 2. It also takes its copy before a walker's body is made fainter.
  if (!view.quality.DynamicShadows) {
    Spot cast = body;
    cast.darkness = darknessUnder(foot, CastFromHeight);
    AddCast(view, figure, cast, floor);
  }
  if (body.darkness <= 0 || !view.Sees(body.Reach())) return;

  if (std::ranges::any_of(figure.soles, [](const SceneObject* sole) { return sole; }))
    body.darkness *= UnderWalker;
  AddGrid(body, floor);
  for (const SceneObject* sole : figure.soles) {
    if (!sole) continue;
    const vec3 place(MatrixOf(*sole)[3]);
    const float darkness = darknessUnder(place, SoleGoneAtHeight);
    // Two feet get .75 each; six would get .25, so the least of .35 holds.
    const float spread = std::max(SolesSpread / float(figure.soles.size()), LeastSoleSpread);
    // The spot lies at the height of the figure's foot, but its darkness goes by the sole's own
    // height. A foot lifted by .35 keeps half of it, and one lifted by .7 has none.
    if (darkness > 0) AddGrid({{place.x, foot.y, place.z}, right * spread, ahead * spread, darkness}, floor);
  }
}

// Stands in for the shadow where moving things cast none: it leans away from the sun, though less than one
// would, which a spot of this shape couldn't pass for.
void BlobShadows::AddCast(const View& view, const Figure& figure, Spot spot, const Floor& floor) {
  constexpr float Longest = .55f, Widening = 1.1f, Darkness = .85f, LowestSun = .25f;
  const vec3 towardsSun = AsVec(view.lighting.towardsSun);
  const vec2 way = -vec2(towardsSun.x, towardsSun.z) / std::max(towardsSun.y, LowestSun);
  const float above = std::max(spot.middle.y - floor.HeightAt(spot.middle, spot.middle.y), 0.f);
  // The figure's own part of the shift grows with the slant of the light up to .55 of its height.
  // With a way of length .75, a figure 2 metres tall shifts its spot by .75; with one of length 4
  // it shifts by 1.1. The inner max also keeps a sun right overhead from dividing by zero. The
  // height above the floor counts in full.
  const vec2 shift = way * (above + figure.size.y * std::min(.5f, Longest / std::max(length(way), Longest)));
  spot.middle += vec3(shift.x, -above, shift.y);
  spot.across *= Widening;
  spot.along *= Widening;
  spot.darkness *= Darkness;
  spot.isShadow = true;
  if (spot.darkness > 0 && view.Sees(spot.Reach())) AddGrid(spot, floor);
}

// It follows the ground, and ends at the edge of a thing.
void BlobShadows::AddGrid(const Spot& spot, const Floor& floor) {
  constexpr float Edge = .5f;  // how much lower it is beyond one
  const int across = spot.cells + 1;
  grid.clear();
  for (int z = 0; z < across; z++)
    for (int x = 0; x < across; x++) {
      // Runs from -1 to 1 each way: with two cells the corners are at -1, 0 and 1.
      const vec2 at = vec2(x, z) * (2.f / float(spot.cells)) - 1.f;
      const vec3 place = spot.middle + spot.across * at.x + spot.along * at.y;
      const float height = floor.HeightAt(place, spot.middle.y);
      // Such a corner stays at the height of the spot and gets no darkness, so the spot fades out
      // there instead of hanging down to the land below.
      const bool isBeyond = floor.isThing && height < place.y - Edge;
      grid.push_back({{place.x, (isBeyond ? place.y : height) + Lift, place.z},
                      {at, isBeyond ? 0 : spot.darkness, spot.isShadow}});
    }
  for (int z = 0; z < spot.cells; z++)
    for (int x = 0; x < spot.cells; x++) {
      const Corner *a = &grid[z * across + x], *b = a + across;
      // Two triangles for a cell, where b is the row after a.
      corners.insert(corners.end(), {a[0], a[1], b[1], a[0], b[1], b[0]});
    }
}

void BlobShadows::Draw(const View& view, const Landscape* map) {
  corners.clear();
  for (const Figure* figure : Running<Figure>::All())
    if (figure->darkensGround && RendererTest::Draws(figure->priority) && view.Shows(figure->Object()))
      Add(view, *figure, map);
  // While warming up it goes on even with nothing to draw, so that the program is loaded before
  // the first spot needs it.
  if (corners.empty() && !view.warmsUp) return;
  static const Program& program = Program::Named("spot", "spot");
  Refill(buffer, corners);
  glUseProgram(program);
  // Multiplies what is there by one minus the spot's colour: .3 leaves .7 of it. The order of the
  // spots therefore doesn't matter, and where they overlap it gets darker.
  glBlendFunc(GL_ZERO, GL_ONE_MINUS_SRC_COLOR);
  glBindVertexArray(array);
  DrawCorners(corners.size());
}
