// Patterns that robots wear instead of their paint.
#include "picture/surfaces/tiles.h"

#include <functional>
#include <unordered_map>

#include "base/parallel.h"
#include "picture/recipes/noise.h"
#include "picture/surfaces/stamp.h"

namespace {

// What the steps of a recipe paint on, one after another. Both lists are indexed by y * CamoSize +
// x.
struct Canvas {
  std::vector<vec3> color;
  std::vector<float> light = std::vector<float>(CamoSize * CamoSize, 0);
};

using Pattern = std::function<CamoMark(vec2)>;  // for places from 0 to 1

ivec2 CellsOf(const RecipeLine& step) {
  return ivec2(step.Pair("n"));
}

// For patterns that shift every second row by half a cell. With 5 rows, row 4 and the row 0 that
// follows it in the next tile would both be unshifted.
ivec2 EvenRows(const RecipeLine& step) {
  const ivec2 cells = CellsOf(step);
  if (cells.y % 2) step.Fail("needs an even number of rows, or it does not tile");
  return cells;
}

// Shifts places by noise, so that straight lines get wavy.
std::function<float(vec2, int)> Waves(const RecipeLine& step, int seed) {
  const float strength = step.Number("wave");
  const int cells = step.Whole("wavefreq");
  return [=](vec2 p, int which) {
    // Centred on zero, so that lines sway to both sides. The second argument gives independent
    // shifts for x and y from one step.
    return strength > 0 ? (LayeredNoise(p * float(cells), 3, cells, seed + which) - .5f) * strength : 0;
  };
}

std::function<float(vec2)> Spots(const RecipeLine& step, int seed) {
  const int across = step.Whole("freq"), layers = step.Whole("oct");
  // Stretch changes the rows alone: 8 across with a stretch of .5 gives 8 by 4. There is at least
  // one row.
  const ivec2 cells(across, std::max(1, int(across * step.Number("stretch"))));
  return [=](vec2 p) { return LayeredNoise(p * vec2(cells), layers, cells, seed, .55f); };
}

Pattern Blotch(const RecipeLine& step, int seed) {
  const float at = step.Number("at"), soft = step.Number("soft");
  return [=, spots = Spots(step, seed)](vec2 p) {
    const float height = spots(p);
    // Cover fades in around the threshold, while the colour climbs from there on and reaches its
    // end early: with at = .5, a height of about .81 already gives 1.
    return CamoMark{smoothstep(at - soft, at + soft, height),
                    clamp((height - at) / (1 - at) * 1.6f, 0.f, 1.f)};
  };
}

Pattern Cracks(const RecipeLine& step, int seed) {
  const int cells = step.Whole("freq"), layers = step.Whole("oct");
  const float width = step.Number("width");
  return [=](vec2 p) {
    // The cracks run where the noise crosses .5, which gives long winding lines.
    const float away = std::fabs(LayeredNoise(p * float(cells), layers, cells, seed) - .5f);
    // The edges are given high first, so that cover falls with the distance: full up to .35 of the
    // width, none from the width on. Other patterns here do the same.
    return CamoMark{smoothstep(width, width * .35f, away), 1 - away / width};
  };
}

// Scatters one point into each cell and gives every place to its nearest point. Either the areas
// are filled, each with its own colour, or just the borders between them are drawn.
Pattern Cells(const RecipeLine& step, int seed) {
  const ivec2 cells = CellsOf(step);
  const float width = step.Number("width");
  const bool fill = step.Is("fill");
  return [=, waves = Waves(step, seed)](vec2 p) {
    // Waves are a share of the tile, hence the factor that turns them into cells.
    const vec2 place = p * vec2(cells) + vec2(waves(p, 0), waves(p, 9)) * float(cells.x);
    const ivec2 cell = floor(place);
    float nearest = 9, second = 9;
    int number = 0;
    for (int v = cell.y - 1; v <= cell.y + 1; v++)
      for (int u = cell.x - 1; u <= cell.x + 1; u++) {
        // Points are drawn by wrapped cell but placed by the unwrapped one, so that a cell cut by
        // the edge of the tile goes on at the other side.
        const int x = Wrapped(u, cells.x), y = Wrapped(v, cells.y);
        const float away =
            distance(place, vec2(u, v) + vec2(Hashed(x, y, seed), Hashed(x, y, seed + 9)) * .8f + .1f);
        // Must come before nearest changes. With .5 and .8 so far, a new .3 makes the old .5 the
        // second; a new .6 would become the second itself.
        second = std::min(second, std::max(nearest, away));
        if (away >= nearest) continue;
        nearest = away;
        number = x * 37 + y;
      }
    // On a border two points are equally far, so the difference is zero there and grows inwards.
    return fill ? CamoMark{1, Hashed(number, seed, 7)}
                : CamoMark{smoothstep(width, width * .5f, second - nearest), nearest};
  };
}

Pattern Blocks(const RecipeLine& step, int seed) {
  const bool bond = step.Is("bond");
  const ivec2 cells = bond ? EvenRows(step) : CellsOf(step);
  const float width = step.Number("width");
  return [=](vec2 p) {
    vec2 place = p * vec2(cells);
    const int row = int(place.y);
    if (bond) place.x += .5f * (row & 1);
    // Divided by the cells to get back to shares of the tile, so that joints are equally wide both
    // ways even if blocks are not square.
    const vec2 inside = place - floor(place), toEdge = min(inside, 1.f - inside) / vec2(cells);
    // Joints get no cover and keep what was painted before. The small addition avoids 0 / 0 at an
    // edge if the width is 0.
    return CamoMark{smoothstep(width * .8f, width * 1.1f, std::min(toEdge.x, toEdge.y) + 1e-4f),
                    Hashed(Wrapped(int(place.x), cells.x), row, seed + 5)};
  };
}

Pattern Triangles(const RecipeLine& step, int seed) {
  const ivec2 cells = EvenRows(step);
  const float width = step.Number("width");
  const bool lines = step.Is("lines");
  return [=](vec2 p) {
    const vec2 place = p * vec2(cells);
    const int row = int(place.y);
    const float x = place.x + .5f * (row & 1), y = place.y - row;
    // At height y such a triangle is 1 - y wide; this is what remains from the place to its side,
    // and negative outside of it.
    const float fromUpper = .5f * (1 - y) - std::fabs(x - std::floor(x) - .5f);  // those that point up
    const bool isUpper = fromUpper > 0;
    const float fromLower = .5f * y - std::fabs(x + .5f - std::floor(x + .5f) - .5f);
    // Even numbers point up, odd ones down. With 8 columns, the half triangle at the right edge
    // gets 17, which wraps to 1, the number of its other half at the left edge.
    const int number = isUpper ? int(x) * 2 : int(x + .5f) * 2 + 1;
    if (lines) return CamoMark{smoothstep(width, width * .5f, (isUpper ? fromUpper : fromLower) * .9f), 0};
    return CamoMark{1, Hashed(Wrapped(number, cells.x * 2), row, seed)};
  };
}

// How far a place lies between two stripes, 0 to 1.
std::function<float(vec2)> Across(const RecipeLine& step, int seed) {
  const vec2 count(CellsOf(step));
  // Turns waves from a share of the tile into stripes. At least 1, so that few stripes sway as
  // well.
  const float scale = std::max({1.f, std::fabs(count.x), std::fabs(count.y)});
  return [=, waves = Waves(step, seed)](vec2 p) {
    // The counts are whole, so from one edge of the tile to the other a whole number of stripes
    // passes and the seam does not show. A negative count slants them the other way.
    const float place = dot(p, count) + waves(p, 0) * scale;
    return place - std::floor(place);
  };
}

Pattern Stripes(const RecipeLine& step, int seed) {
  const float at = step.Number("at"), soft = step.Number("soft");
  return [=, across = Across(step, seed)](vec2 p) {
    const float place = across(p);
    // At is the covered share of a stripe: .4 covers from .3 to .7, before softening. The colour
    // runs across the stripe.
    return CamoMark{smoothstep(at + soft, at - soft, std::fabs(place - .5f) * 2), place};
  };
}

Pattern Ramp(const RecipeLine& step, int seed) {
  return [across = Across(step, seed)](vec2 p) { return CamoMark{1, across(p)}; };
}

Pattern Stamp(const RecipeLine& step, int seed) {
  const StampShape shape = FindStamp(step.Text("shape"));
  if (!shape) step.Fail("unknown shape '" + step.Text("shape") + "'");
  const ivec2 cells = CellsOf(step);
  const vec2 sizes = step.Pair("size");
  const float turn = step.Number("turn"), jitter = step.Number("jitter"), share = step.Number("share");
  return [=](vec2 p) {
    const vec2 place = p * vec2(cells);
    const ivec2 cell = floor(place);
    CamoMark best;
    // Neighbours are asked as well, since jitter and size let a stamp reach over the border of its
    // cell.
    for (int v = cell.y - 1; v <= cell.y + 1; v++)
      for (int u = cell.x - 1; u <= cell.x + 1; u++) {
        const int x = Wrapped(u, cells.x), y = Wrapped(v, cells.y);
        if (Hashed(x, y, seed + 3) > share) continue;
        const vec2 middle =
            vec2(u, v) + .5f + (vec2(Hashed(x, y, seed), Hashed(x, y, seed + 9)) - .5f) * jitter;
        // Scaled by the smaller count, so that stamps keep their proportions in cells that are not
        // square: with 4 by 8 cells, one cell is 1 wide and .5 high.
        const vec2 offset = (place - middle) / vec2(cells) * float(std::min(cells.x, cells.y));
        const vec2 own = Rotated(offset, radians((Hashed(x, y, seed + 5) - .5f) * turn)) /
                         mix(sizes.x, sizes.y, Hashed(x, y, seed + 7));
        if (std::max(std::fabs(own.x), std::fabs(own.y)) > 1.3f) continue;
        const CamoMark mark = shape(own, x * 7 + y);
        // The strongest cover wins, so overlapping stamps do not blend.
        if (mark.cover > best.cover) best = mark;
      }
    return best;
  };
}

// Rows run in parallel, so paint may write to nothing but its own index. Places are the centres of
// pixels.
template <class Paint>  // paint(index, place)
void ForEachCamoPixel(const Paint& paint) {
  InParallel(
      CamoSize,
      [&](int y) {
        for (int x = 0; x < CamoSize; x++) paint(y * CamoSize + x, (vec2(x, y) + .5f) / float(CamoSize));
      },
      16);
}

std::vector<vec3> ColorsOf(const RecipeLine& step) {
  const auto numbers = step.List("color");
  if (numbers.empty() || numbers.size() % 3) step.Fail("color needs r,g,b;...");
  std::vector<vec3> colors;
  for (size_t i = 0; i < numbers.size(); i += 3)
    colors.push_back({numbers[i], numbers[i + 1], numbers[i + 2]});
  return colors;
}

vec3 ColorAt(const std::vector<vec3>& colors, float place, bool stepped) {
  // Just below 1, since 1 itself would pick a colour behind the last one when stepped.
  place = clamp(place, 0.f, .99999f);
  if (stepped) return colors[size_t(place * colors.size())];
  place *= float(colors.size() - 1);
  const size_t lower = size_t(place);
  // With three colours, .75 lies halfway between the second and the third. The limit on the upper
  // index matters for a single colour.
  return mix(colors[lower], colors[std::min(lower + 1, colors.size() - 1)], place - lower);
}

void Paint(Canvas& canvas, const RecipeLine& step, const Pattern& pattern) {
  const auto colors = ColorsOf(step);
  const bool stepped = step.Is("step"), along = step.Is("along"), toLight = step.Text("to") == "light";
  // A step aimed at the light leaves the colour alone, unless it names one itself.
  const bool toColor = !toLight || step.Gives("color");
  const float cover = step.Number("cover");
  ForEachCamoPixel([&](int i, vec2 place) {
    const CamoMark mark = pattern(place);
    const float share = mark.cover * cover;
    // Light from several steps does not add up; the strongest counts. With "along", the last step
    // that covers enough replaces it by its own course, from .08 up, which keeps it apart from
    // places without light.
    if (toLight && !along) canvas.light[i] = std::max(canvas.light[i], share);
    if (toLight && along && share > .35f) canvas.light[i] = .08f + .92f * mark.color;
    if (toColor) canvas.color[i] = mix(canvas.color[i], ColorAt(colors, mark.color, stepped), share);
  });
}

void Grain(Canvas& canvas, const RecipeLine& step, int seed) {
  const float strength = step.Number("amp");
  const auto spots = Spots(step, seed);
  // Noise of .5 changes nothing. With amp at .2, noise of .75 brightens by a tenth.
  ForEachCamoPixel(
      [&](int i, vec2 p) { canvas.color[i] *= std::max(0.f, 1 + (spots(p) - .5f) * 2 * strength); });
}

void Phase(Canvas& canvas, const RecipeLine& step, int seed) {
  const int cells = step.Whole("freq"), layers = step.Whole("oct");
  // Replaces all light of the steps before.
  ForEachCamoPixel(
      [&](int i, vec2 p) { canvas.light[i] = LayeredNoise(p * float(cells), layers, cells, seed, .45f); });
}

void Scratches(Canvas& canvas, const RecipeLine& step, int seed) {
  const vec3 color = ColorsOf(step)[0];
  const int count = step.Whole("n"), width = std::max(1, int(step.Number("width") * CamoSize));
  for (int i = 0; i < count; i++) {
    const vec2 start = vec2(Hashed(i, seed), Hashed(i, seed, 1)) * float(CamoSize);
    const float lot = Hashed(i, seed, 2), length = (.2f + Hashed(i, seed, 3)) * step.Number("len") * CamoSize;
    // A given turn still varies a little from scratch to scratch; without one they run in all
    // directions.
    const float angle = step.Gives("turn") ? radians(step.Number("turn") + (lot - .5f) * 30) : lot * FullTurn;
    // Half a pixel at a time, so that slanted lines get no gaps. Pixels may be met more than once
    // and then take more of the colour.
    for (float way = 0; way < length; way += .5f)
      for (int side = 0; side < width; side++) {
        const int x = Wrapped(int(start.x + std::cos(angle) * way), CamoSize);
        const int y = Wrapped(int(start.y + std::sin(angle) * way + side), CamoSize);
        vec3& pixel = canvas.color[y * CamoSize + x];
        pixel = mix(pixel, color, step.Number("cover") * (1 - way / length * .7f));
      }
  }
}

void Draw(Canvas& canvas, const RecipeLine& recipe) {
  static const std::unordered_map<std::string, Pattern (*)(const RecipeLine&, int)> patterns = {
      {"blotch", Blotch},       {"cracks", Cracks},   {"cells", Cells}, {"blocks", Blocks},
      {"triangles", Triangles}, {"stripes", Stripes}, {"ramp", Ramp},   {"stamp", Stamp}};
  static const std::unordered_map<std::string, void (*)(Canvas&, const RecipeLine&, int)> others = {
      {"grain", Grain}, {"phase", Phase}, {"scratches", Scratches}};
  int number = 0;
  for (auto& step : recipe.body) {
    // The count goes on even where a step gives its own seed, so that doing so leaves the others
    // unchanged. A step put in between does shift the seeds of those after it.
    const int seed = int(step.Number("seed", float(++number)));
    if (auto pattern = patterns.find(step.operation); pattern != patterns.end())
      Paint(canvas, step, pattern->second(step, seed));
    else
      others.at(step.operation)(canvas, step, seed);
  }
}

}  // namespace

std::vector<uint8_t> DrawCamo(const RecipeLine& recipe) {
  Canvas canvas{std::vector<vec3>(CamoSize * CamoSize, recipe.Triple("color"))};
  Draw(canvas, recipe);
  std::vector<uint8_t> pixels;
  for (int i = 0; i < CamoSize * CamoSize; i++) {
    // The root, since dark colours need the finer steps.
    for (int k = 0; k < 3; k++) pixels.push_back(ToByte(std::sqrt(std::max(0.f, canvas.color[i][k]))));
    // Fourth byte of the pixel; unlike the colours it is stored without the root.
    pixels.push_back(ToByte(canvas.light[i]));
  }
  return pixels;
}
