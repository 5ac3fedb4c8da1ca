// Bumps, shade and a mask for wear and dust.
#include "picture/surfaces/tiles.h"

#include <unordered_map>

#include "base/parallel.h"
#include "picture/recipes/noise.h"

namespace {

constexpr int size = SurfaceSize;
using Sheet = std::vector<float>;

struct Relief {
  Sheet height = Sheet(size * size, 0), shade = Sheet(size * size, .5f), mask = Sheet(size * size, .5f);
};

struct Brush {  // what the operations share
  Relief& relief;
  const RecipeLine& recipe;
  Sheet& target;
  float strength;
  int seed;
  bool onHeight;
};

template <class Paint>  // paint(index, x, y) with x and y from 0 to 1
void ForEachPixel(const Paint& paint) {
  InParallel(
      size,
      [&](int y) {
        for (int x = 0; x < size; x++) paint(y * size + x, x / float(size), y / float(size));
      },
      16);
}

void Noise(const Brush& brush) {
  const int cells = brush.recipe.Whole("freq"), layers = brush.recipe.Whole("oct");
  const float contrast = brush.recipe.Number("sharp"), stretch = brush.recipe.Number("stretch");
  ForEachPixel([&](int i, float x, float y) {
    const float noise = LayeredNoise(vec2(x, y * stretch) * float(cells), layers, cells, brush.seed, .55f);
    brush.target[i] += (clamp((noise - .5f) * contrast + .5f, 0.f, 1.f) - .5f) * brush.strength;
  });
}

void Ridges(const Brush& brush) {
  const int cells = brush.recipe.Whole("freq"), layers = brush.recipe.Whole("oct");
  const float sharp = brush.recipe.Number("sharp");
  ForEachPixel([&](int i, float x, float y) {
    const float noise = LayeredNoise(vec2(x, y) * float(cells), layers, cells, brush.seed);
    brush.target[i] += std::pow(1 - std::fabs(noise * 2 - 1), sharp) * brush.strength;
  });
}

struct Plate {
  float x, y, width, height;
};

// Splits the tile again and again, at uneven places on a grid of twelfths.
std::vector<Plate> CutPlates(float smallest, int seed) {
  std::vector<Plate> open{{0, 0, 1, 1}}, plates;
  for (int count = 1; !open.empty(); count++) {
    const Plate plate = open.back();
    open.pop_back();
    const bool across = plate.width > plate.height * 1.1f   ? true
                        : plate.height > plate.width * 1.1f ? false
                                                            : Hashed(count, seed) < .5f;
    const float length = across ? plate.width : plate.height;
    if (length <= smallest * 2 || (length <= smallest * 3.4f && Hashed(count, seed, 3) >= .8f)) {
      plates.push_back(plate);
      continue;
    }
    const float cut = std::floor(mix(.33f, .67f, Hashed(count, seed, 1)) * 12 + .5f) / 12;
    Plate first = plate, second = plate;
    if (across) {
      first.width *= cut;
      second.x += first.width;
      second.width -= first.width;
    } else {
      first.height *= cut;
      second.y += first.height;
      second.height -= first.height;
    }
    open.push_back(first);
    open.push_back(second);
  }
  return plates;
}

void Panels(const Brush& brush) {
  const float gap = brush.recipe.Number("gap"), uneven = brush.recipe.Number("shade");
  const bool bolted = brush.recipe.Number("bolts") > 0;
  const float dirt = brush.recipe.Number("dirt"), dirtReach = gap * 9;
  Relief& relief = brush.relief;
  int number = 0;
  for (const Plate& plate : CutPlates(brush.recipe.Number("min"), brush.seed)) {
    number++;
    const float shade = (Hashed(number, brush.seed, 5) - .5f) * 2 * uneven;
    const float height = (Hashed(number, brush.seed, 8) - .5f) * .12f;
    const int right = std::min(size, int((plate.x + plate.width) * size + .5f));
    const int top = std::min(size, int((plate.y + plate.height) * size + .5f));
    for (int y = int(plate.y * size); y < top; y++)
      for (int x = int(plate.x * size); x < right; x++) {
        const int i = y * size + x;
        const float u = (x + .5f) / size, v = (y + .5f) / size;
        const vec2 toEdge(std::min(u - plate.x, plate.x + plate.width - u),
                          std::min(v - plate.y, plate.y + plate.height - v));
        const float edge = std::min(toEdge.x, toEdge.y);
        relief.shade[i] += shade;
        relief.height[i] += height;
        if (edge < gap) {
          relief.height[i] -= brush.strength * (1 - edge / gap * .6f);
          relief.shade[i] -= .26f;
          relief.mask[i] += .1f;
        } else {
          if (edge < gap * 2.4f) relief.mask[i] += .22f;  // paint wears off along the gaps
          relief.shade[i] -= dirt * (1 - smoothstep(gap, dirtReach, edge));
        }
        if (!bolted || plate.width <= .1f || plate.height <= .1f) continue;
        const float bolt = length(toEdge - .025f);
        if (bolt < .0075f) {
          relief.height[i] += brush.strength * .6f * (1 - bolt / .0075f);
          relief.shade[i] += .05f;
        } else if (bolt < .011f) {
          relief.shade[i] -= .12f;
        }
      }
  }
}

void Grooves(const Brush& brush) {
  const int count = brush.recipe.Whole("n");
  const float width = brush.recipe.Number("width"), shade = brush.recipe.Number("shade");
  const bool vertical = brush.recipe.Is("vertical");
  ForEachPixel([&](int i, float x, float y) {
    const float place = (vertical ? x : y) * count;
    const float depth = smoothstep(0.f, .12f, std::fabs(place - std::floor(place) - .5f) * 2 - width) - 1;
    brush.target[i] += depth * brush.strength;
    if (brush.onHeight) brush.relief.shade[i] += depth * shade;
  });
}

// Calls visit(cell x, cell y, offset to the cell's point) for the nine cells round a place.
template <class Visit>
void ForCellsAround(vec2 place, int count, int seed, float spread, const Visit& visit) {
  const ivec2 cell = floor(place);
  for (int v = -1; v <= 1; v++)
    for (int u = -1; u <= 1; u++) {
      const int x = Wrapped(cell.x + u, count), y = Wrapped(cell.y + v, count);
      const vec2 point = vec2(cell.x + u, cell.y + v) +
                         vec2(Hashed(x, y, seed), Hashed(x, y, seed + 9)) * spread + (1 - spread) * .5f;
      visit(x, y, place - point);
    }
}

void Cells(const Brush& brush) {
  const int count = brush.recipe.Whole("n");
  const float width = brush.recipe.Number("width"), dome = brush.recipe.Number("dome");
  const float shade = brush.recipe.Number("shade"), vary = brush.recipe.Number("vary");
  ForEachPixel([&](int i, float x, float y) {
    float nearest = 9, second = 9;
    int cell = 0;
    ForCellsAround(vec2(x, y) * float(count), count, brush.seed, .8f, [&](int cx, int cy, vec2 offset) {
      const float way = length(offset);
      second = std::min(second, std::max(nearest, way));
      if (way >= nearest) return;
      nearest = way;
      cell = cx * 37 + cy;
    });
    const float edge = smoothstep(0.f, width, second - nearest) - 1;
    brush.target[i] += edge * brush.strength + dome * (1 - nearest);
    if (brush.onHeight) brush.relief.shade[i] += edge * shade + (Hashed(cell, brush.seed) - .5f) * vary;
  });
}

void Stones(const Brush& brush) {
  const int count = brush.recipe.Whole("n");
  const float radius = brush.recipe.Number("r"), empty = brush.recipe.Number("empty");
  const float shade = brush.recipe.Number("shade");
  Relief& relief = brush.relief;
  ForEachPixel([&](int i, float x, float y) {
    ForCellsAround(vec2(x, y) * float(count), count, brush.seed, 1, [&](int cx, int cy, vec2 offset) {
      const float lot = Hashed(cx, cy, brush.seed + 3);
      if (lot < empty) return;
      offset.x *= 1 + .5f * lot;
      const float own = radius * (.3f + .7f * lot), place = length(offset) / own;
      if (place < 1) {
        relief.height[i] += std::sqrt(1 - place * place) * own * brush.strength;
        relief.shade[i] += (Hashed(cx, cy, brush.seed + 5) - .4f) * shade * smoothstep(1.f, .8f, place);
        relief.mask[i] = mix(relief.mask[i], .9f, .6f);
      } else if (place < 1.25f) {
        relief.shade[i] -= .08f * (1.25f - place) * 4;
      }
    });
  });
}

void Scratches(const Brush& brush) {
  const int count = brush.recipe.Whole("n");
  for (int i = 0; i < count; i++) {
    const vec2 start(Hashed(i, brush.seed) * size, Hashed(i, brush.seed, 1) * size);
    const float angle = Hashed(i, brush.seed, 2) * FullTurn;
    const float length = (.2f + Hashed(i, brush.seed, 3)) * brush.recipe.Number("len") * size;
    for (float way = 0; way < length; way += .5f) {
      const int x = Wrapped(int(start.x + std::cos(angle) * way), size);
      const int y = Wrapped(int(start.y + std::sin(angle) * way), size);
      brush.target[y * size + x] += brush.strength * (1 - way / length);
    }
  }
}

void Ripples(const Brush& brush) {
  const float count = brush.recipe.Number("freq"), warp = brush.recipe.Number("warp");
  ForEachPixel([&](int i, float x, float y) {
    float place = (y + LayeredNoise(vec2(x, y) * 4.f, 3, 4, brush.seed) * warp) * count;
    place -= std::floor(place);
    const float height = place < .7f ? place / .7f : (1 - place) / .3f;  // steep in the lee of the wind
    const float here = smoothstep(.35f, .65f, LayeredNoise(vec2(x, y) * 3.f, 2, 3, brush.seed + 7));
    brush.relief.height[i] += height * brush.strength * here;
    brush.relief.shade[i] += (height - .5f) * .06f * here;
  });
}

// A numeral of seven bars, cut off at two corners like a stencil.
bool IsInDigit(int digit, vec2 p) {
  static const int bars[10] = {0x3f, 0x06, 0x5b, 0x4f, 0x66, 0x6d, 0x7d, 0x07, 0x7f, 0x6f};
  static const vec2 ends[7][2] = {{{.2f, .88f}, {.8f, .88f}}, {{.8f, .88f}, {.8f, .5f}},
                                  {{.8f, .5f}, {.8f, .12f}},  {{.8f, .12f}, {.2f, .12f}},
                                  {{.2f, .12f}, {.2f, .5f}},  {{.2f, .5f}, {.2f, .88f}},
                                  {{.2f, .5f}, {.8f, .5f}}};
  if ((p.x < .2f && p.y > .9f) || (p.x > .8f && p.y < .1f)) return false;
  for (int k = 0; k < 7; k++) {
    if (!(bars[digit] >> k & 1)) continue;
    const vec2 away = abs(p - (ends[k][0] + ends[k][1]) * .5f), half = abs(ends[k][1] - ends[k][0]) * .5f;
    const bool level = half.x > half.y;
    if (away.x < (level ? half.x - .0315f : .085f) && away.y < (level ? .085f : half.y - .0315f)) return true;
  }
  return false;
}

bool IsInMark(int cell, vec2 p) {
  const vec2 c = p - .5f;
  const float r = length(c);
  switch (cell) {
    case 10:  // warning stripes
      return std::fmod(p.x + p.y + 4, .5f) < .25f;
    case 11: {  // chevrons
      const float t = c.y + std::fabs(c.x) * .8f;
      return std::fabs(c.x) < .42f && ((t > 0 && t < .2f) || (t > -.35f && t < -.18f));
    }
    case 12:  // arrow
      return (std::fabs(c.x) < .12f && p.y < .55f && p.y > .08f) ||
             (p.y >= .5f && p.y < .95f && std::fabs(c.x) < (.95f - p.y) * .85f);
    case 13:  // alien eye
      return (r > .3f && r < .42f && c.y < .6f * std::fabs(c.x) + .1f) || r < .12f;
    case 14:  // claws
      for (int k = -1; k <= 1; k++)
        if (std::fabs(c.x - k * .24f + .48f * c.y * c.y * k) < .09f * (1 - std::fabs(c.y) * 2.1f))
          return true;
      return false;
    case 15:  // bars
      return std::fmod(p.y, .25f) < .12f && p.x > .1f && p.x < .9f;
    default:
      return IsInDigit(cell, p);
  }
}

void Digits(const Brush& brush) {
  ForEachPixel([&](int i, float x, float y) {
    const int cell = int(y * 4) * 4 + int(x * 4);
    brush.relief.mask[i] = IsInMark(cell, vec2(x * 4 - std::floor(x * 4), y * 4 - std::floor(y * 4)));
  });
}

void Draw(Relief& relief, const RecipeLine& recipe) {
  static const std::unordered_map<std::string, void (*)(const Brush&)> operations = {
      {"noise", Noise},         {"ridges", Ridges},   {"panels", Panels},
      {"grooves", Grooves},     {"cells", Cells},     {"stones", Stones},
      {"scratches", Scratches}, {"ripples", Ripples}, {"digits", Digits}};
  int number = 0;
  for (auto& step : recipe.body) {
    number++;
    const std::string to = step.Text("to");
    if (to != "h" && to != "shade" && to != "mask") step.Fail("to=" + to + " is not h, shade or mask");
    Sheet& target = to == "h" ? relief.height : to == "shade" ? relief.shade : relief.mask;
    const int seed = int(step.Number("seed", float(number * 7 + int(recipe.Name().size()))));
    operations.at(step.operation)({relief, step, target, step.Number("amp"), seed, to == "h"});
  }
}

std::vector<uint8_t> Packed(const Relief& relief, float depth) {
  std::vector<uint8_t> pixels(size * size * 4);
  auto height = [&](int x, int y) { return relief.height[Wrapped(y, size) * size + Wrapped(x, size)]; };
  for (int y = 0; y < size; y++)
    for (int x = 0; x < size; x++) {
      const vec2 slope =
          vec2(height(x + 1, y) - height(x - 1, y), height(x, y + 1) - height(x, y - 1)) * depth * 14.f;
      const vec3 normal = normalize(vec3(-slope, 1));
      uint8_t* pixel = &pixels[(y * size + x) * 4];
      pixel[0] = ToByte(normal.x * .5f + .5f);
      pixel[1] = ToByte(normal.y * .5f + .5f);
      pixel[2] = ToByte(relief.shade[y * size + x]);
      pixel[3] = ToByte(relief.mask[y * size + x]);
    }
  return pixels;
}

}  // namespace

std::vector<uint8_t> DrawSurface(const RecipeLine& recipe) {
  Relief relief;
  Draw(relief, recipe);
  return Packed(relief, recipe.Number("depth"));
}
