// The small pictures that effects are made of.
#include "picture/surfaces/tiles.h"

#include <unordered_map>

#include "picture/recipes/noise.h"

namespace {

struct Spot {  // a place in a sprite, and the shape that is asked how much of it covers the place
  const RecipeLine& shape;
  vec2 place;  // -1 to 1
  int seed;
  // The angle is 0 at the top and grows to the right, from minus to plus half a turn.
  float radius, angle;
  float operator[](const char* key) const { return shape.Number(key); }
};

// Keeps falloffs from going below zero, where a power with a broken exponent would not be a
// number.
float Above(float value) {
  return std::max(0.f, value);
}

float Blob(const Spot& s) {
  const float noise = LayeredNoise(s.place * s["freq"] + 10.f + float(s.seed), 4, 0, s.seed * 11 + 3, .6f);
  const float soft = s["soft"] * .5f;
  // Noise shifts the radius and not the cover, so that the outline gets ragged while the inside
  // stays full.
  return smoothstep(s["r"] + soft, s["r"] - soft, s.radius + (noise - .5f) * s["rough"]);
}

float Glow(const Spot& s) {
  return std::pow(Above(1 - s.radius / s["r"]), s["power"]);
}

float Spikes(const Spot& s) {
  const float count = s["n"];
  const float noise =
      ValueNoise(vec2((s.angle + FullTurn / 2) / FullTurn * count, 3), int(count), s.seed + 5);
  // Each direction has its own reach, between min and 1. With min .3, sharp 2 and noise .5 it is
  // .3 + .7 * .25, about .48.
  const float reach = s["min"] + (1 - s["min"]) * std::pow(noise, s["sharp"]);
  return std::pow(Above(1 - s.radius / reach), s["power"]);
}

float Rays(const Spot& s) {
  // The sine is zero n times in a full turn, once for each ray. Times the radius it becomes
  // roughly a distance, so that rays do not widen outwards.
  const float aside = std::fabs(std::sin((s.angle + radians(s["turn"])) * s["n"] * .5f)) * s.radius;
  return std::pow(Above(1 - aside / s["width"]), 1.5f) * std::pow(Above(1 - s.radius / s["r"]), s["power"]);
}

float Ring(const Spot& s) {
  // One noise does two things: it bends the ring, and where it is high it thins it. With gaps at
  // 1, nothing is left from .6 on.
  const float noise = LayeredNoise(s.place * s["freq"] + 7.f, 3, 0, s.seed + 3);
  return smoothstep(s["width"], 0.f, std::fabs(s.radius - s["r"] + (noise - .5f) * s["rough"])) *
         (1 - s["gaps"] * smoothstep(.45f, .6f, noise));
}

float Line(const Spot& s) {
  const float y = s.place.y;
  // Taper narrows the lower end: at the bottom the width is down to 1 - taper, at the top it is
  // full.
  const float aside = std::fabs(s.place.x) / (s["width"] * (1 - s["taper"] * (.5f - .5f * y)));
  return std::pow(Above(1 - aside), s["power"]) * (1 - std::pow(std::fabs(y), s["ends"])) *
         mix(1.f, .5f + .5f * y, s["head"]);
}

float Bars(const Spot& s) {
  // The distance from the middle line slants both halves alike, which turns bars into chevrons.
  // Half of n suits the height of 2, so n bars fit.
  const float along = (s.place.y + std::fabs(s.place.x) * s["slant"]) * s["n"] * .5f, gap = s["gap"];
  return smoothstep(gap - .12f, gap + .12f, std::fabs(along - std::floor(along) - .5f) * 2);
}

float Cross(const Spot& s) {
  // The small exponent keeps the band almost full up to its sides; the high one below fades its
  // ends just before the border.
  return std::pow(Above(1 - std::fabs(s.place.y) / s["width"]), .25f) *
         (1 - std::pow(std::fabs(s.place.x), 30.f));
}

float Flame(const Spot& s) {
  const float up = (s.place.y + 1) * .5f;
  const float torn = LayeredNoise(vec2(s.place.x * 2, s.place.y * 3) + float(s.seed), 3, 0, s.seed) - .5f;
  // Widens quickly from nothing at the foot, is held back by the limit from a seventh of the
  // height on, and then narrows to the tip.
  const float width =
      s["width"] * std::min(1.f, std::sqrt(up * 7)) * std::pow(1 - up, s["point"]) * (1 + torn * s["rough"]);
  // Also keeps the division below away from zero at foot and tip.
  if (width < .01f) return 0;
  return std::pow(Above(1 - std::fabs(s.place.x) / width), s["power"]) * (1 - up * up * s["cool"]);
}

float Hexagons(const Spot& s) {
  const vec2 place = s.place * s["n"] * vec2(1.1547f, 1);
  float nearest = 1e9f, second = 1e9f;
  for (int j = -1; j <= 1; j++)
    for (int i = -1; i <= 1; i++) {
      const float row = std::floor(place.y) + j, column = std::floor(place.x) + i;
      // Every second row is shifted by half a column, which gives each middle six neighbours.
      const vec2 middle(column + (int(std::fabs(row)) & 1 ? .75f : .25f), row + .5f);
      const float away = length((middle - place) * vec2(1, .8660f));
      // Taken before nearest changes, since the old nearest may become the second. Where both are
      // equal lies a border.
      second = std::min(second, std::max(nearest, away));
      nearest = std::min(nearest, away);
    }
  return smoothstep(s["width"], 0.f, second - nearest) * s["edge"] + s["fill"];
}

float Drops(const Spot& s) {
  float cover = 0;
  for (int i = 0; i < int(s["n"]); i++) {
    // The root spreads drops evenly over the disc; without it they would crowd in the middle.
    const float angle = Hashed(i, s.seed, 1) * FullTurn, away = s["r"] * std::sqrt(Hashed(i, s.seed, 2));
    const float size = mix(s["min"], s["max"], Hashed(i, s.seed, 3) * (1.1f - away));
    const vec2 outwards(std::cos(angle), std::sin(angle)), offset = s.place - outwards * away;
    const float along = dot(offset, outwards), aside = length(offset - outwards * along);
    // Drops are drawn out away from the middle, the more the farther they are: at .5 by a factor
    // of 1.65.
    cover = std::max(cover, smoothstep(size, size * .6f, length(vec2(along / (1 + away * 1.3f), aside))));
  }
  return cover;
}

float Scratches(const Spot& s) {
  float cover = 0;
  for (int i = 0; i < int(s["n"]); i++) {
    const float start = (Hashed(i, s.seed, 1) - .5f) * s["wide"], length = .45f + .5f * Hashed(i, s.seed, 2);
    const float width = s["width"] * (.4f + Hashed(i, s.seed, 3)),
                middle = (Hashed(i, s.seed, 4) - .5f) * .3f;
    const float x = start + s.place.y * .15f * (Hashed(i, s.seed, 5) - .5f) +
                    (ValueNoise(vec2(s.place.y * 9, i), 0, s.seed) - .5f) * .03f;
    // 1 in the middle of the scratch and 0 from its ends on. It narrows the scratch and fades out
    // its tips.
    const float along = clamp(1 - std::fabs(s.place.y - middle) / length, 0.f, 1.f);
    cover =
        std::max(cover, smoothstep(width * std::sqrt(along), width * .3f * along, std::fabs(s.place.x - x)) *
                            smoothstep(0.f, .3f, along));
  }
  return cover;
}

float Zigzag(const Spot& s) {
  const float y = s.place.y;
  // The last factor is zero at top and bottom, so the bolt begins and ends on the middle line
  // however much it strays between.
  const float x = (ValueNoise(vec2(y * s["freq"] + s.seed, 2), 0, s.seed) - .5f) * s["jag"] * (1 - y * y);
  return std::pow(Above(1 - std::fabs(s.place.x - x) / s["width"]), 1.5f) * (1 - std::pow(std::fabs(y), 6.f));
}

// Cuts a splinter out of the plane with five straight sides. Each faces roughly a fifth of a turn
// further than the one before, at its own distance, and the minimum keeps just what lies within
// all of them.
float Shard(const Spot& s) {
  float cover = 1;
  for (int i = 0; i < 5; i++) {
    const float angle = i * FullTurn / 5 + Hashed(i, s.seed, 1) * .9f;
    const float outside =
        dot(s.place, vec2(std::cos(angle), std::sin(angle))) - (.25f + .55f * Hashed(i, s.seed, 2));
    cover = std::min(cover, smoothstep(.02f, -.03f, outside));
  }
  return cover;
}

float CoverOf(const RecipeLine& shape, vec2 place, int seed) {
  static const std::unordered_map<std::string, float (*)(const Spot&)> shapes = {
      {"blob", Blob},   {"glow", Glow},           {"spikes", Spikes}, {"rays", Rays},   {"ring", Ring},
      {"line", Line},   {"bars", Bars},           {"cross", Cross},   {"flame", Flame}, {"hex", Hexagons},
      {"drops", Drops}, {"scratches", Scratches}, {"zigzag", Zigzag}, {"shard", Shard}};
  // Throws on an unknown shape. The amount is not limited here, so a result may exceed 1 until it
  // is written as a byte.
  return shapes.at(shape.operation)({shape, place, seed, length(place), std::atan2(place.x, place.y)}) *
         shape.Number("amount");
}

}  // namespace

// Each pixel gets four bytes: two for the slope that catches light, one for noise and one for
// cover.
std::vector<uint8_t> DrawSprite(const RecipeLine& recipe) {
  const int seed = recipe.Whole("seed");
  constexpr int size = SpriteSize;
  std::vector<float> cloud(size * size);  // whose slopes catch the light
  std::vector<uint8_t> pixels(size * size * 4);
  auto placeOf = [](int x, int y) { return (vec2(x, y) + .5f) * (2.f / size) - 1.f; };
  // Filled completely first, since each pixel below reads its neighbours on all four sides.
  for (int y = 0; y < size; y++)
    for (int x = 0; x < size; x++)
      cloud[y * size + x] = LayeredNoise(placeOf(x, y) * 2.6f + 10.f, 3, 0, seed * 11 + 3, .3f);
  // Places beyond the border take the value at the border.
  auto at = [&](int x, int y) { return cloud[clamp(y, 0, size - 1) * size + clamp(x, 0, size - 1)]; };
  const float bump = recipe.Number("bump") * 5;
  for (int y = 0; y < size; y++)
    for (int x = 0; x < size; x++) {
      const vec2 place = placeOf(x, y);
      float cover = 0;
      int number = seed;
      for (auto& shape : recipe.body) {
        // Every shape gets a seed of its own, so that two of the same kind differ.
        const float own = CoverOf(shape, place, number += 7);
        // Shapes apply in order, starting from zero: .8 added, .3 cut and then times .5 leaves
        // .25. A "mul" in first place would leave nothing.
        cover = shape.Is("mul")   ? cover * own
                : shape.Is("cut") ? cover - own
                : shape.Is("max") ? std::max(cover, own)
                                  : cover + own;
      }
      // Fades out before the border, so that no shape ends in a hard edge. Tiles must go on there
      // and are spared.
      if (!recipe.Is("tile"))
        cover *= smoothstep(1.f, .93f, std::max(std::fabs(place.x), std::fabs(place.y)));
      // A dome that falls off from the middle, roughened by the differences between neighbours in
      // the cloud. Flat places become .5 in the bytes below, as slopes go both ways.
      const vec2 slope = place * .75f - vec2(at(x + 1, y) - at(x - 1, y), at(x, y + 1) - at(x, y - 1)) * bump;
      uint8_t* pixel = &pixels[(y * size + x) * 4];
      pixel[0] = ToByte(slope.x * .5f + .5f);
      pixel[1] = ToByte(slope.y * .5f + .5f);
      pixel[2] = ToByte(LayeredNoise(place * 3.f + 4.f, 4, 0, seed + 50));
      pixel[3] = ToByte(cover);
    }
  return pixels;
}
