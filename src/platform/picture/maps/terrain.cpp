/*
 * Builds the ground by running the recipe's statements one after another on a grid of heights and
 * cover fields, and answers height questions anywhere on and around it. Build reads `map` first,
 * since it sets the size of the fields, then calls a landform for each operation it knows.
 * FarHeight computes land from the settings of `base` without the grid; it fills the grid at
 * first, and HeightAt falls back on it from the edge outwards. MeetTheFarLand comes last and joins
 * the two.
 */
#include "picture/maps/terrain.h"

#include <unordered_map>

#include "base/parallel.h"
#include "picture/recipes/noise.h"

void Terrain::Build(const std::vector<RecipeLine>& recipe) {
  using enum TerrainMaxTextures;
  // In the same order as the words given to OneOf below: "6" is number 1 and so picks Six.
  constexpr TerrainMaxTextures TextureCounts[] = {Four, Six, Eight, Ten, Twelve, Sixteen};
  static const std::unordered_map<std::string, Landform> landforms = {
      {"ground", &Terrain::SetColors}, {"base", &Terrain::Base},     {"ridge", &Terrain::Hill},
      {"mesa", &Terrain::Hill},        {"table", &Terrain::Table},   {"canyon", &Terrain::Table},
      {"needles", &Terrain::Needles},  {"crater", &Terrain::Crater}, {"dunes", &Terrain::Dunes},
      {"terrace", &Terrain::Terraces}, {"erode", &Terrain::Erode},   {"road", &Terrain::Road},
      {"weather", &Terrain::Weather},  {"ramp", &Terrain::Road},     {"kicker", &Terrain::Kicker},
      {"flood", &Terrain::Flood},      {"stain", &Terrain::Stain},   {"pad", &Terrain::Pad},
      {"spline", &Terrain::Spline}};
  for (auto& statement : recipe)
    if (statement.operation == "map") {
      size = statement.Number("size");
      cell = statement.Number("cell");
      if (cell <= 0 || size < 32 * cell || size > 4096 * cell)
        statement.Fail("size needs to be 32 to 4096 times cell");
      // One more height than cells, so that both edges have one: 600 m in cells of 1 m need 601.
      count = int(size / cell) + 1;
      maxTextures = TextureCounts[statement.OneOf("textures", {"4", "6", "8", "10", "12", "16"})];
    }
  height.assign(size_t(count) * count, 0);
  // Copied while the heights are still zero, so each field starts empty and with the right length.
  road = rock = pad = gloss = glow = height;
  stain.assign(height.size(), vec4(0));
  // Statements run in recipe order, each on what the earlier ones left. Operations that are not in
  // the table, such as `put` or `scatter`, are passed over.
  for (auto& statement : recipe)
    if (auto found = landforms.find(statement.operation); found != landforms.end())
      (this->*found->second)(statement);
  // Known only after the landforms have run, as they are what writes gloss and glow. A cover's
  // number has to be below the number of textures, so Flooded needs more textures than its own
  // number.
  const bool isFlooded = std::max(std::ranges::max(gloss), std::ranges::max(glow)) > 0;
  for (auto& statement : recipe)
    if (statement.operation == "map" && isFlooded && int(maxTextures) <= int(GroundCover::Flooded))
      statement.Fail("so few textures leave no room for ice, water or lava");
  MeetTheFarLand();
}

float Terrain::Noise(vec2 place, int layers, int noiseSeed) const {
  const float here = LayeredNoise(place, layers, 0, noiseSeed);
  if (!base.mirrored) return here;
  // A place and its opposite give the same mean, which makes the noise symmetric. Averaging also
  // flattens it, so it is spread again around .5: .8 and .6 give .7, then .77.
  return .5f + ((here + LayeredNoise(-place, layers, 0, noiseSeed)) * .5f - .5f) * 1.35f;
}

float Terrain::Ridges(vec2 place, int layers, int noiseSeed) const {
  const float here = RidgedNoise(place, layers, noiseSeed);
  // The higher of the two keeps crests sharp where a mean would blur them. The factor makes up for
  // the maximum being higher on the whole.
  return base.mirrored ? std::max(here, RidgedNoise(-place, layers, noiseSeed)) * .92f : here;
}

// Mesas instead of dunes: slopes gather into steps of so many metres.
static float Stepped(float height, float step, float from, float to, float wave) {
  // With steps of 26, from .30 and to .62, heights of 50 and 58 both end at 52; between steps the
  // ground rises steeply. The wave shifts where a step falls and is taken off again at the end.
  const float place = (height + wave) / step, whole = std::floor(place);
  return (whole + smoothstep(from, to, place - whole)) * step - wave;
}

float Terrain::FarHeight(vec2 place) const {
  const vec2 u = abs(place) / size;  // a square with round corners
  // Zero where an axis meets the edge, negative inside. At the corners of a 600 m map it is about
  // 78 m.
  const float fromEdge = size * ExactCubeRoot(u.x * u.x * u.x + u.y * u.y * u.y) - size / 2;
  vec2 bent = place;
  // Bends the patterns so they look less regular. The shift differs between a place and its
  // opposite, so a mirrored map has to do without.
  if (!base.mirrored)
    bent +=
        vec2(LayeredNoise(place * .01f, 2, 0, 90) - .5f, LayeredNoise(place * .01f + 9.f, 2, 0, 91) - .5f) *
        30.f;
  float result = (Noise(bent * .006f, 4, base.seed) - .5f) * base.hills * 2;
  // With the default inner of 62, the mountains set in 62 m inside the edge and are full 125 m
  // outside it; the noise moves this border by up to 40 m either way.
  const float mountains = smoothstep(-base.inner, 187.f - base.inner,
                                     fromEdge + (Noise(place * .011f, 3, base.seed + 50) - .5f) * 80);
  if (mountains > 0) {
    const float peak = Ridges(bent * .0058f, 5, base.seed + 20) * base.border * 2.5f + 10 + base.rise;
    const float wave = (Noise(bent * .004f, 2, 5) - .5f) * 40;
    result += mountains * mix(peak, Stepped(peak, 26, .30f, .62f, wave), .80f);
  }
  // Begins a whole map size from the middle, while the corners are at .71 of it. The noise here is
  // not mirrored, but it can't reach the map itself.
  const float distant = smoothstep(size, size + 1100.f, length(place));
  if (distant > 0) {
    const float peak =
        RidgedNoise(place * .0012f, 5, base.seed + 33) * 380 * std::min(1.3f, base.border / 46);
    result += distant * mix(peak, Stepped(peak, 85, .3f, .65f, 0), .75f);
  }
  return result;
}

float Terrain::HeightAt(vec2 place) const {
  return std::max(std::fabs(place.x), std::fabs(place.y)) >= size / 2 ? FarHeight(place) : At(height, place);
}

mat4 Terrain::PoseAt(vec2 place, float yaw, float scale, float above, float tilt) const {
  constexpr float reach = 1.2f;
  vec3 up(0, 1, 0);
  if (tilt > 0) {
    // The normal from heights 1.2 m to each side: ground that rises by 1 m towards +x gives (-1,
    // 2.4, 0), which leans back towards -x. A tilt of 1 follows it fully.
    const vec3 slope(HeightAt(place - vec2(reach, 0)) - HeightAt(place + vec2(reach, 0)), 2 * reach,
                     HeightAt(place - vec2(0, reach)) - HeightAt(place + vec2(0, reach)));
    up = normalize(mix(up, normalize(slope), tilt));
  }
  const vec3 right = normalize(cross(up, vec3(ExactSine(radians(yaw)), 0, ExactCosine(radians(yaw)))));
  return mat4(vec4(right * scale, 0), vec4(up * scale, 0), vec4(cross(right, up) * scale, 0),
              vec4(place.x, HeightAt(place) + above, place.y, 1));
}

// The twin's box is the first one turned about the middle, and its places are turned back, so a
// landform computes in the frame of its statement. Where both boxes overlap, a cell is changed
// twice. Rows run in parallel, so `change` may write to its own index but not to its neighbours.
void Terrain::ForCells(const RecipeLine& statement, vec2 low, vec2 high,
                       const std::function<void(int, vec2)>& change) {
  for (float side : {1.f, -1.f}) {
    if (side < 0 && !statement.Is("twin")) break;
    const vec2 from = (side > 0 ? low : -high) + size / 2, to = (side > 0 ? high : -low) + size / 2;
    const ivec2 first = max(ivec2(0), ivec2(glm::clamp(from / cell, vec2(0), vec2(1e6f))));
    // The lower bound of -1 leaves a box outside the grid without cells instead of drawing it onto
    // the first row or column. The upper one keeps huge numbers within what an int can hold.
    const ivec2 last = min(ivec2(count - 1), ivec2(ceil(glm::clamp(to / cell, vec2(-1), vec2(1e6f)))));
    if (last.y < first.y) continue;
    InParallel(
        last.y - first.y + 1,
        [&](int row) {
          const int y = first.y + row;
          for (int x = first.x; x <= last.x; x++) change(y * count + x, PlaceOf(x, y) * side);
        },
        8);
  }
}

// Colour, gloss and glow of a statement, where it gives them.
void Terrain::Mark(const RecipeLine& statement, int index, float share) {
  if (statement.Gives("color")) {
    const float amount = share * statement.Number("amount");
    const vec4 old = stain[index];
    // Lays the new colour over the old. An amount of .5 over a share of .5 covers .75, and the new
    // colour makes up .5 / .75 = .67 of the mix.
    const float both = amount + old.w * (1 - amount);
    stain[index] = vec4(mix(vec3(old), statement.Triple("color"), amount / std::max(1e-4f, both)), both);
  }
  if (statement.Gives("gloss")) gloss[index] = mix(gloss[index], statement.Number("gloss"), share);
  if (statement.Gives("glow")) glow[index] = mix(glow[index], statement.Number("glow"), share);
}

void Terrain::MeetTheFarLand() {
  InParallel(
      count,
      [&](int y) {
        for (int x = 0; x < count; x++) {
          const vec2 place = PlaceOf(x, y);
          // Over the last 12 m the share grows to 1, so the edge has exactly the height that
          // HeightAt gives outside, and nothing built there leaves a step.
          const float share =
              smoothstep(size / 2 - 12, size / 2, std::max(std::fabs(place.x), std::fabs(place.y)));
          float& here = height[size_t(y) * count + x];
          if (share > 0) here = mix(here, FarHeight(place), share);
        }
      },
      8);
}

void Terrain::SetColors(const RecipeLine& statement) {
  // A short list replaces the first colours and leaves the rest: seven numbers for sand set two,
  // and the seventh is dropped.
  auto set = [&](const char* key, vec3* colors, size_t number) {
    const auto list = statement.List(key);
    for (size_t i = 0; i < number && i * 3 + 2 < list.size(); i++)
      colors[i] = vec3(list[i * 3], list[i * 3 + 1], list[i * 3 + 2]);
  };
  set("sand", colors.sand, 4);
  set("rock", colors.rock, 2);
  set("road", colors.road, 2);
  set("pad", &colors.pad, 1);
}

void Terrain::Base(const RecipeLine& statement) {
  // The settings have to be in place before the loop, because FarHeight reads them. The loop
  // overwrites all heights, so landforms that stand before `base` in the recipe lose theirs.
  base.seed = statement.Whole("seed");
  base.hills = statement.Number("amp");
  base.border = statement.Number("border");
  base.rise = statement.Number("rise");
  base.inner = statement.Number("inner");
  base.mirrored = statement.Is("twin");
  InParallel(
      count,
      [&](int y) {
        for (int x = 0; x < count; x++) height[size_t(y) * count + x] = FarHeight(PlaceOf(x, y));
      },
      8);
}
