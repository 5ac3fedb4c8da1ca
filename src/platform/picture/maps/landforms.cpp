// What map recipes do to the ground, each operation for itself.
#include "picture/maps/terrain.h"
#include "picture/recipes/noise.h"

namespace {

// The bounds start inside out, so the first point sets both. Operations widen them by their own
// reach to limit the cells they visit.
struct Path {  // points of a statement: a spot or a line
  explicit Path(const RecipeLine& statement)
      : points(statement.Points(statement.Gives("pts") ? "pts" : "at")) {
    if (points.empty()) statement.Fail("needs pts=x,z;... or at=x,z");
    for (auto& point : points) {
      low = min(low, point);
      high = max(high, point);
    }
  }
  float DistanceTo(vec2 place) const {
    // A single point has no segments, so it needs a distance of its own; otherwise the loop below
    // finds the nearest segment.
    float nearest = points.size() == 1 ? distance(place, points[0]) : 1e9f;
    for (size_t i = 0; i + 1 < points.size(); i++)
      nearest = std::min(nearest, DistanceToSegment(place, points[i], points[i + 1]));
    return nearest;
  }
  std::vector<vec2> points;
  vec2 low{1e9f}, high{-1e9f};
};

// Two noises that push a place about, so that no outline stays straight; each from -.5 to .5.
vec2 Wobble(vec2 place, float fineness, int seed) {
  // The second noise has another offset and seed. With the same noise twice, each push would go
  // along the diagonal.
  return {LayeredNoise(place * fineness, 3, 0, seed) - .5f,
          LayeredNoise(place * fineness + 7.f, 3, 0, seed + 1) - .5f};
}

const vec2 Everywhere(1e5f);

}  // namespace

void Terrain::Hill(const RecipeLine& statement) {
  const Path path(statement);
  const int own = statement.seed;
  const float r = statement.Number("r"), h = statement.Number("h"), cliff = statement.Number("cliff");
  // The wobble moves a place by up to .45 r on each axis, so the outline can reach 1.45 r; the box
  // of 1.5 r holds it.
  ForCells(statement, path.low - r * 1.5f, path.high + r * 1.5f, [&](int i, vec2 place) {
    float share = 1 - path.DistanceTo(place + Wobble(place, .03f, own) * r * .9f) / r;
    if (share <= 0) return;
    // 72% of the height is gained within the outer `cliff` share, the rest all the way to the
    // middle. With cliff .3, halfway in gives .72 + .28 * .5 = .86.
    share = smoothstep(0.f, cliff, share) * .72f + .28f * smoothstep(0.f, 1.f, share);
    share *= 1 + .35f * (RidgedNoise(place * .03f, 3, own) - .5f);
    // Added to what is there, so hills that overlap pile up, while rock keeps the larger value.
    height[i] += share * h;
    rock[i] = std::max(rock[i], std::min(1.f, share * 1.5f));
  });
}

void Terrain::Table(const RecipeLine& statement) {
  const Path path(statement);
  const int own = statement.seed;
  const float r = statement.Number("r", statement.Number("width") * .5f), cliff = statement.Number("cliff");
  const float h = statement.Number("h"), wobble = statement.Number("wobble") * cliff * 1.6f;
  const float rough = statement.Number("rough"), turn = radians(statement.Number("rot"));
  const bool isRectangle = statement.Gives("size");
  const vec2 half = statement.Pair("size") * .5f;
  const float reach = r + cliff + wobble + length(half) * 2;
  ForCells(statement, path.low - reach, path.high + reach, [&](int i, vec2 place) {
    const vec2 bent = place + Wobble(place, .05f, own) * wobble * 1.2f;
    // Distance from the edge of the flat top. A rectangle uses the first point only, and its own
    // turned axes; other tables follow the whole path.
    const float away = isRectangle ? length(max(abs(Rotated(bent - path.points[0], turn)) - half, vec2(0)))
                                   : path.DistanceTo(bent) - r;
    if (away >= cliff) return;
    const float share = 1 - smoothstep(0.f, 1.f, away / cliff);
    // Pulls the ground towards h instead of adding to it, so high ground is cut down as well. With
    // cliff 4, a cell 1 m out has share .84: ground at 10 goes to about 18.4 for h = 20, before
    // roughness.
    height[i] = mix(height[i], h + (LayeredNoise(place * .04f, 3, 0, own + 3) - .5f) * rough, share);
    // Only the walls turn to rock; the flat top keeps what it had.
    if (share < .98f) rock[i] = std::max(rock[i], share);
    Mark(statement, i, share);
  });
}

void Terrain::Needles(const RecipeLine& statement) {
  const int own = statement.seed;
  const float cliff = statement.Number("cliff");
  int number = 0;
  for (const vec2 middle : statement.Points("at")) {
    const float r = statement.Number("r") * (.75f + .5f * Hashed(number, own, 3));
    const float h = statement.Number("h") * (.7f + .5f * Hashed(number, own, 5));
    // Two numbers for each needle, so that each draws its own radius and height from the same
    // seed.
    number += 2;
    ForCells(statement, middle - r * 1.6f, middle + r * 1.6f, [&](int i, vec2 place) {
      float share = 1 - distance(place + Wobble(place, .045f, own) * r * .8f, middle) / r;
      if (share <= 0) return;
      share = smoothstep(0.f, cliff, share) * .80f + .20f * smoothstep(0.f, 1.f, share);
      share *= 1 + .28f * (RidgedNoise(place * .04f, 3, own) - .5f);
      // Goes towards h but never lowers the ground: where it is already higher than the needle, it
      // stays.
      height[i] = std::max(height[i], height[i] * (1 - share) + share * h);
      rock[i] = std::max(rock[i], std::min(1.f, share * 2));
    });
  }
}

void Terrain::Crater(const RecipeLine& statement) {
  const vec2 middle = statement.Pair("at");
  const int own = statement.seed;
  const float r = statement.Number("r"), depth = statement.Number("depth", r * .22f);
  const float rim = statement.Number("rim", r * .07f);
  ForCells(statement, middle - r * 2.2f, middle + r * 2.2f, [&](int i, vec2 place) {
    // Measured in radii from here on, so 1 is the crest of the rim whatever the size.
    float way = distance(place, middle) / r;
    if (way > 2.2f) return;
    way += .16f * (LayeredNoise(place * (1.6f / r) + 5.f, 4, 0, own) - .5f);
    // Without the cap two lines down, the middle would sink to 1.25 times the depth. At half the
    // radius it is still .75 * 1.25 = .94, so the cap of .82 leaves a flat floor there.
    const float bowl = way < 1 ? (way * way - 1) * depth * (smoothstep(1.05f, .5f, way) + .25f) : 0;
    // The rim falls off about twice as fast inwards as outwards: at 1.34 radii it still has 37% of
    // its height.
    const float fromRim = (way - 1) / (way < 1 ? .16f : .34f);
    height[i] += std::max(bowl, -depth * .82f) + rim * ExactExp(-fromRim * fromRim);
  });
}

void Terrain::Dunes(const RecipeLine& statement) {
  const int own = statement.seed;
  const float step = statement.Number("step"), h = statement.Number("h"),
              angle = radians(statement.Number("dir"));
  const vec2 wind(ExactCosine(angle), ExactSine(angle));
  ForCells(statement, -Everywhere, Everywhere, [&](int i, vec2 place) {
    // Dunes come in patches; where this noise is below .35 the ground stays as it was.
    const float here = smoothstep(.35f, .6f, Noise(place * .006f, 2, own + 4));
    // The place along `dir`, counted in dunes and bent by noise so that the crests are not
    // straight. Only the fraction is kept, which is the place within one dune.
    float wave = dot(place, wind) / step + (Noise(place * .008f, 3, own) - .5f) * 2.2f;
    wave -= std::floor(wave);
    // Climbs over 68% of the length and falls over the other 32%: with step 50 that is 34 m up and
    // 16 m down.
    height[i] += smoothstep(0.f, 1.f, wave < .68f ? wave / .68f : (1 - wave) / .32f) * h * here;
  });
}

void Terrain::Terraces(const RecipeLine& statement) {
  const float step = statement.Number("step"), amount = statement.Number("amount"),
              above = statement.Number("above");
  ForCells(statement, -Everywhere, Everywhere, [&](int i, vec2 place) {
    // The wave is added before the steps are cut and taken off afterwards, so it shifts where the
    // edges run and not how high the ground is on the whole.
    const float wave = (Noise(place * .02f, 2, 5) - .5f) * step, level = (height[i] + wave) / step;
    // All the climb lies in the middle half of a step. With step 4 and no wave, height 9 goes to
    // 8, 10 stays, and 11 goes to 12.
    const float stepped =
        (std::floor(level) + smoothstep(.25f, .75f, level - std::floor(level))) * step - wave;
    // Fades in over the 6 m above `above`, so lower ground keeps its shape.
    height[i] = mix(height[i], stepped, amount * smoothstep(above, above + 6.f, height[i]));
  });
}

// On a steep wall the grid shows as ribs and saw teeth. They are only worn down, so no road is buried.
void Terrain::Weather(const RecipeLine& statement) {
  const float steep = statement.Number("steep");
  for (int round = 0; round < statement.Whole("rounds"); round++) {
    // Each round reads from a copy, or cells already worn would change the result for their
    // neighbours.
    const TerrainField before = height;
    for (int y = 1; y < count - 1; y++)
      for (int i = y * count + 1; i < (y + 1) * count - 1; i++) {
        const auto row = [&](int middle) {
          return before[middle - 1] + 2 * before[middle] + before[middle + 1];
        };
        // Weights 1 2 1, 2 4 2, 1 2 1, which add up to 16.
        const float mean = (row(i - count) + 2 * row(i) + row(i + count)) / 16;
        const float lowest = std::min({before[i - 1], before[i + 1], before[i - count], before[i + count]});
        // The drop to the lowest of four neighbours, for each metre. Wear begins at `steep` and is
        // full at twice that; road cells are spared by their share.
        const float share = smoothstep(steep, 2 * steep, (before[i] - lowest) / cell) * (1 - road[i]);
        height[i] = mix(before[i], std::min(before[i], mean), share);
      }
  }
}

void Terrain::Erode(const RecipeLine& statement) {
  // Taken from the map's seed and not the line's, so the same map gets the same drops, and a
  // second such line starts its drops at the same places.
  unsigned state = base.seed * 7919 + 1;
  auto random = [&] {
    state = state * 1664525u + 1013904223u;
    return float(state >> 8) / float(1 << 24);
  };
  for (int drop = statement.Whole("drops"); drop > 0; drop--) {
    const float y = random(), x = random();  // in this order: measured maps rely on their ground
    // Starts at least two cells from the border, so the four corners that a drop reads lie within
    // the grid.
    RunDrop(vec2(x, y) * float(count - 4) + 2.f, statement.Number("strength"));
  }
  // Only after the last drop, since later ones would dig new holes.
  FillHoles(statement.Number("holes"), statement.Whole("wide"));
}

// Many drops end in one place, and what they dig there no robot would leave again.
void Terrain::FillHoles(float deepest, int widest) {
  const int corner = widest > 1;  // of the rim: nobody as wide as such a hole gets out across one
  // Narrow holes first; wider ones then see ground that is already filled.
  for (int width = 1; width <= widest; width++)
    for (int y = 1; y < count - width; y++)
      for (int i = y * count + 1; i < (y + 1) * count - width; i++) {
        // The first cells of the rim's top and bottom rows. The rim is a square of width + 2 cells
        // around the hole, and the loop limits keep it on the grid.
        const int above = i - count - 1, below = i + width * count - 1;
        float rim = INFINITY;
        for (int step = corner; step < width + 2 - corner; step++)
          rim = std::min({rim, height[above + step], height[below + step], height[above + step * count],
                          height[above + step * count + width + 1]});
        for (int cell = 0; cell < width * width; cell++)
          if (float& inside = height[i + cell / width * count + cell % width]; inside < rim - deepest)
            inside = rim;
      }
}

// One drop runs downhill, takes soil where it is fast and drops it where it slows down.
void Terrain::RunDrop(vec2 place, float strength) {
  vec2 direction(0);
  float speed = 1, water = 1, soil = 0;
  for (int step = 0; step < 48; step++) {
    const ivec2 corner = ivec2(place);
    const vec2 f = place - vec2(corner);
    float* here = &height[size_t(corner.y) * count + corner.x];
    const float a = here[0], b = here[1], c = here[count], d = here[count + 1];
    // The slope within the cell, blended from its four corners by where the drop lies.
    const vec2 slope((b - a) * (1 - f.y) + (d - c) * f.y, (c - a) * (1 - f.x) + (d - b) * f.x);
    direction = direction * .1f - slope * .9f;
    // On flat ground there is no way to go, and a vector of no length can't be normalized.
    if (length(direction) < 1e-5f) return;
    direction = normalize(direction);
    const vec2 next = place + direction;
    // Keeps the next four corners within the grid, both for reading here and for digging in the
    // next round. Soil still carried is lost when a drop ends.
    if (std::min(next.x, next.y) < 2 || std::max(next.x, next.y) > count - 4) return;
    const ivec2 nextCorner = ivec2(next);
    const vec2 g = next - vec2(nextCorner);
    const float* there = &height[size_t(nextCorner.y) * count + nextCorner.x];
    const float climb = mix(mix(there[0], there[1], g.x), mix(there[count], there[count + 1], g.x), g.y) -
                        mix(mix(a, b, f.x), mix(c, d, f.x), f.y);
    // How much soil the drop can carry: more when it is steep, fast and full. The least fall of
    // .01 leaves it some even on level ground.
    const float room = std::max(-climb, .01f) * speed * water * 4;
    float change;
    // Positive change lays soil down. Uphill it fills the dip behind it, no higher than the climb;
    // overloaded, it drops 30% of the excess. Otherwise it digs, but no deeper than the fall: with
    // speed and water 1, a fall of .1 gives room .4, and strength .3 would take .12, so .1 is
    // taken.
    if (climb > 0)
      change = std::min(climb, soil);
    else if (soil > room)
      change = (soil - room) * .3f;
    else
      change = -std::min((room - soil) * strength, -climb);
    soil -= change;
    // The four shares add up to 1, so the corners together gain just what the drop loses.
    here[0] += change * (1 - f.x) * (1 - f.y);
    here[1] += change * f.x * (1 - f.y);
    here[count] += change * (1 - f.x) * f.y;
    here[count + 1] += change * f.x * f.y;
    speed = std::min(4.f, std::sqrt(std::max(0.f, speed * speed - climb * 2)));
    water *= .985f;
    place = next;
  }
}

// Twelve points for each stretch and then the last point: 3 points give 25. At the ends the
// outermost point stands in for the missing neighbour. Needs at least one point.
std::vector<vec2> SmoothLine(const std::vector<vec2>& points) {
  constexpr int steps = 12;
  const int last = int(points.size()) - 1;
  std::vector<vec2> line;
  for (int i = 0; i < last; i++)
    for (int step = 0; step < steps; step++)
      line.push_back(OnCurve(points[std::max(0, i - 1)], points[i], points[i + 1],
                             points[std::min(last, i + 2)], step / float(steps)));
  line.push_back(points.back());
  return line;
}

// A road follows the ground, smoothed; a ramp climbs evenly from one end to the other.
void Terrain::Road(const RecipeLine& statement) {
  const Path path(statement);
  if (path.points.size() < 2) statement.Fail("pts needs 2 points");
  const bool isRamp = statement.operation == "ramp";
  const auto line = SmoothLine(path.points);
  TerrainField heights;
  for (auto& point : line) heights.push_back(At(height, point));
  if (isRamp) {
    // Metres travelled along the line up to each point. The ramp goes by these, as the points are
    // not evenly spaced.
    TerrainField way{0};
    for (size_t i = 1; i < line.size(); i++) way.push_back(way.back() + distance(line[i], line[i - 1]));
    const vec2 ends = statement.Pair("y", vec2(heights.front(), heights.back()));
    for (size_t i = 0; i < heights.size(); i++) {
      const float share = way[i] / way.back();
      // Mostly an even climb, eased a little at both ends: a quarter of the way along, it has
      // gained about 22%.
      heights[i] = mix(ends.x, ends.y, mix(share, smoothstep(0.f, 1.f, share), .35f));
    }
  } else {
    for (int round = statement.Whole("smooth"); round > 0; round--)
      for (size_t i = 1; i + 1 < heights.size(); i++)
        heights[i] = (heights[i - 1] + heights[i] * 2 + heights[i + 1]) / 4;
  }
  const float half = statement.Number("width") / 2, shoulder = statement.Number("shoulder");
  const float reach = half * 2 + shoulder + 30;
  const float untouchedFrom = half + std::max(shoulder, 2.5f) + 3;  // with the most that noise shifts an edge
  float longestStep = .01f;
  for (size_t k = 1; k < line.size(); k++)
    longestStep = std::max(longestStep, distance(line[k], line[k - 1]));
  const TerrainField before = height;
  ForCells(statement, path.low - reach, path.high + reach, [&](int i, vec2 place) {
    float nearest = untouchedFrom, level = 0;
    for (size_t k = 0; k + 1 < line.size(); k++) {
      float share;
      const float away = DistanceToSegment(place, line[k], line[k + 1], &share);
      if (away < nearest) {
        nearest = away;
        level = mix(heights[k], heights[k + 1], share);
      }
      // `nearest` is at most `away` here, so the difference can't be negative before the cast.
      // With away 50, nearest 10 and steps of 2 m, 19 stretches are skipped.
      k += size_t((away - nearest) / longestStep * .99f);  // so few steps can't bring the line nearer
    }
    if (nearest == untouchedFrom) return;
    const float uneven = (LayeredNoise(place * .07f, 2, 0, 3) - .5f) * (isRamp ? 1.5f : 5);
    const float share = 1 - smoothstep(half, half + shoulder, nearest + uneven);
    // The bed lies .25 below the level in its middle and rises to it at the edge: on a road 10
    // wide, the full depth holds up to 3 m from the line.
    if (share > 0) height[i] = mix(before[i], level - .25f * smoothstep(half, half * .6f, nearest), share);
    // A plain road shapes the ground but leaves no road mark.
    if (statement.Is("plain")) return;
    const float torn = (LayeredNoise(place * .15f, 3, 0, 8) - .5f) * 3;
    road[i] = std::max(road[i], 1 - smoothstep(half - 1.5f, half + 2.5f, nearest + torn));
  });
}

void Terrain::Kicker(const RecipeLine& statement) {
  const vec2 extent = statement.Pair("size");
  const float yaw = radians(statement.Number("yaw")), h = statement.Number("h");
  for (const vec2 middle : statement.Points("at"))
    ForCells(statement, middle - extent.y * 1.6f, middle + extent.y * 1.6f, [&](int i, vec2 place) {
      const vec2 away = place - middle;
      // 0 at the foot and 1 at the lip, along the direction of yaw.
      const float along = (away.x * ExactSine(yaw) + away.y * ExactCosine(yaw)) / extent.y + .5f;
      const float aside = std::fabs(away.x * ExactCosine(yaw) - away.y * ExactSine(yaw));
      if (along < 0 || along > 1.12f) return;
      // Starts flat and steepens: halfway along it has .325 of the height. Behind the lip it falls
      // to nothing within 12% of the length.
      float share = along <= 1 ? along * along * (1.6f - .6f * along) : 1 - (along - 1) / .12f;
      share *= 1 - smoothstep(extent.x * .5f, extent.x * .5f + 2.5f, aside);
      height[i] += share * h;
      road[i] = std::max(road[i], share > .05f ? .8f : 0.f);
    });
}

void Terrain::Flood(const RecipeLine& statement) {
  const float level = statement.Number("level"), shore = statement.Number("shore"), r = statement.Number("r");
  const vec2 middle = statement.Pair("at");
  ForCells(statement, -Everywhere, Everywhere, [&](int i, vec2 place) {
    if (distance(place, middle) > r) return;
    // 1 at the level and below, 0 from `shore` above it. With level 3 and shore 2, ground at 4
    // gets .5 and loses half its road and rock. Must be read before the height is raised.
    const float share = smoothstep(level + shore, level, height[i]);
    if (share <= 0) return;
    height[i] = std::max(height[i], level);
    Mark(statement, i, share);
    road[i] *= 1 - share;
    rock[i] *= 1 - share;
  });
}

void Terrain::Stain(const RecipeLine& statement) {
  const Path path(statement);
  const int own = statement.seed;
  const float r = statement.Number("r"), edge = statement.Number("edge", r * .6f);
  ForCells(statement, path.low - r - edge * 2, path.high + r + edge * 2, [&](int i, vec2 place) {
    // Changes marks only, not heights. With r = 10 the edge is 6 by default, so the mark is full
    // up to 7 and gone at 13, before noise shifts it by up to .8 of the edge.
    const float away = path.DistanceTo(place) + (LayeredNoise(place * .05f, 4, 0, own) - .5f) * edge * 1.6f;
    Mark(statement, i, 1 - smoothstep(r - edge * .5f, r + edge * .5f, away));
  });
}

void Terrain::Pad(const RecipeLine& statement) {
  const vec2 half = statement.Pair("size") * .5f;
  const float shoulder = statement.Number("shoulder"), turn = radians(statement.Number("rot"));
  const float reach = length(half) * 2 + shoulder + 6;
  for (const vec2 middle : statement.Points("at")) {
    // Without h, the pad lies at the ground's height in its middle, plus `up`. This is read before
    // the cells change, and after any earlier pad of the same line.
    const float h = statement.Number("h", At(height, middle) + statement.Number("up"));
    ForCells(statement, middle - reach, middle + reach, [&](int i, vec2 place) {
      const vec2 own = Rotated(place - middle, turn);
      // 0 all over the pad, so it is quite level; the shoulder begins at its edge. A round pad
      // takes half of the first size as its radius.
      const float away =
          statement.Is("round") ? std::max(0.f, length(own) - half.x) : length(max(abs(own) - half, vec2(0)));
      height[i] = mix(height[i], h, 1 - smoothstep(0.f, shoulder, away));
      if (statement.Is("bare")) return;
      if (!statement.Is("sand")) {
        // The pad mark has a hard edge and leaves out the shoulder, while sand below gets a torn
        // road mark instead.
        pad[i] = std::max(pad[i], away <= .01f ? 1.f : 0.f);
      } else {
        const float torn = (LayeredNoise(place * .15f, 3, 0, 8) - .5f) * 5;
        road[i] = std::max(road[i], .8f * (1 - smoothstep(0.f, 5.f, away + torn)));
      }
    });
  }
}
