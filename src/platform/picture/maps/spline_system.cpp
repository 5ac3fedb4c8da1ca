/*
 * Lays ribbons along the lines of `road` and `spline` statements, and bends the ground to those
 * splines that ask for `level`. The constructor of SplineSystem resamples its points about every
 * four metres and smooths them once; GenerateMesh and SetTerrainHeights then work from these
 * samples alone. Terrain::Spline runs as one step while the terrain is built. MakeDecals copies
 * heights from the terrain into its ribbons, so it has to come after the last change to the
 * ground.
 */
#include "picture/maps/spline_system.h"

#include "base/text.h"
#include "picture/recipes/noise.h"
#include "picture/recipes/own_types.h"

namespace {
constexpr float SegmentsInMetre = .25f, LeastLength = 1e-5f;
constexpr size_t QuadsInRibbon = 20;

// A way too short to have a direction gives zero instead of a division by almost nothing. In
// PairAt this narrows the ribbon to a point where two samples coincide.
vec3 Unit(vec3 way) {
  const float far = length(way);
  return far > LeastLength ? way / far : vec3(0);
}

vec2 Flat(vec3 place) {
  return {place.x, place.z};
}

std::vector<vec3> OnGround(const Terrain& terrain, const std::vector<vec2>& places) {
  std::vector<vec3> points;
  for (const vec2 place : places) points.emplace_back(place.x, terrain.HeightAt(place), place.y);
  return points;
}
}  // namespace

std::vector<vec3> SmoothPoints(const std::vector<vec3>& points, int windowSize) {
  std::vector<vec3> smooth;
  const int count = int(points.size());
  for (int i = 0; i < count; i++) {
    // At the ends the window is cut short rather than padded, which draws the ends inward: 0, 4, 8
    // with a window of 1 become 2, 4, 6.
    const int first = std::max(0, i - windowSize), last = std::min(count - 1, i + windowSize);
    vec3 sum(0);
    for (int k = first; k <= last; k++) sum += points[k];
    smooth.push_back(sum / float(last - first + 1));
  }
  return smooth;
}

SplineSystem::SplineSystem(std::vector<vec3> points, const RecipeLine& statement)
    : points(std::move(points)),
      width(statement.Number("width")),
      widthRandomness(statement.Number("uneven")),
      smoothing(statement.Whole("smooth")),
      seed(statement.seed),
      terrainHeightEdge(statement.Number("edge")),
      terrainHeightLerpDistance(statement.Number("blend")) {
  // The parameter of the same name has been moved from by now, hence `this->`.
  for (size_t i = 1; i < this->points.size(); i++)
    PathLength += distance(this->points[i - 1], this->points[i]);
  // A path of 40 m gets 10 segments and thus 11 samples. One of 2 m or less rounds to no segment:
  // it has no samples, draws no ribbon and levels nothing. So there are either no samples or at
  // least two, which PairAt relies on.
  const int segments = int(std::nearbyint(PathLength * SegmentsInMetre));
  std::vector<vec3> samples;
  for (int i = 0; i <= segments && segments > 0; i++)
    samples.push_back(GetPositionAtDistanceAlongPath(float(i) / float(segments) * PathLength));
  smoothPoints = SmoothPoints(samples, smoothing);
}

// Walks the segments until the one that holds the distance. Segments without length are skipped,
// as they would divide by zero. A distance beyond the end, be it by rounding alone, gives the last
// point, and no points at all give the origin.
vec3 SplineSystem::GetPositionAtDistanceAlongPath(float distance) const {
  float before = 0;
  for (size_t i = 1; i < points.size(); i++) {
    const float length = glm::distance(points[i - 1], points[i]);
    if (before + length >= distance && length > 0)
      return mix(points[i - 1], points[i], clamp((distance - before) / length, 0.f, 1.f));
    before += length;
  }
  return points.empty() ? vec3(0) : points.back();
}

std::array<GroundDecal::Vertex, 2> SplineSystem::PairAt(int sample, float along, float ahead) const {
  // The direction comes from the sample before; the first has none and borrows the segment that
  // follows it.
  const int from = std::max(sample - 1, 0);
  const vec3 side = Unit(cross(vec3(0, 1, 0), Unit(smoothPoints[from + 1] - smoothPoints[from])));
  // The unevenness is hashed from sample and seed, so the same statement gets the same edges each
  // time.
  const float own = width + (Hashed(sample, seed) * 2 - 1) * widthRandomness;
  return {{{Own(smoothPoints[sample] + side * own / 2.f), {along, 0, ahead}},
           {Own(smoothPoints[sample] - side * own / 2.f), {along, 1, ahead}}}};
}

std::vector<GroundDecal::Ribbon> SplineSystem::GenerateMesh() const {
  std::vector<GroundDecal::Ribbon> ribbons;
  float along = 0, whole = 0;
  // The full length is needed before the first corner is made, because each corner carries both
  // the distance behind it and the distance ahead.
  for (size_t i = 1; i < smoothPoints.size(); i++) whole += distance(smoothPoints[i - 1], smoothPoints[i]);
  for (size_t i = 0; i < smoothPoints.size(); i++) {
    if (i > 0) along += distance(smoothPoints[i - 1], smoothPoints[i]);
    const std::array<GroundDecal::Vertex, 2> pair = PairAt(int(i), along, whole - along);
    // The running ribbon gets the pair before a new one starts with it, so neighbours share an
    // edge and leave no gap. 45 samples make ribbons of 20, 20 and 4 quads; with 41 the last
    // sample starts no third one, which would have no quad.
    if (!ribbons.empty()) ribbons.back().insert(ribbons.back().end(), pair.begin(), pair.end());
    // The next one begins where this one ends.
    if (i % QuadsInRibbon == 0 && i + 1 < smoothPoints.size()) ribbons.emplace_back(pair.begin(), pair.end());
  }
  return ribbons;
}

// Level with the path beside its nearest point, and further out less and less.
void SplineSystem::SetTerrainHeights(Terrain& terrain) const {
  // With width 8, edge 1 and blend 5, the ground is level up to 5 m from the path, half adapted at
  // 7.5 m and untouched from 10 m on.
  const float flat = terrainHeightEdge + width / 2, reach = flat + terrainHeightLerpDistance;
  for (int y = 0; y < terrain.count; y++)
    for (int x = 0; x < terrain.count; x++) {
      const vec2 place = vec2(x, y) * terrain.cell - terrain.size / 2;
      // Starting at the reach rules out segments that are too far away and marks cells that none
      // comes near.
      float nearest = reach, level = 0;
      for (size_t i = 0; i + 1 < smoothPoints.size(); i++) {
        float share;
        const float away = DistanceToSegment(place, Flat(smoothPoints[i]), Flat(smoothPoints[i + 1]), &share);
        if (away >= nearest) continue;
        nearest = away;
        level = mix(smoothPoints[i].y, smoothPoints[i + 1].y, share);
      }
      if (nearest >= reach) continue;
      float& height = terrain.height[size_t(y) * terrain.count + x];
      // With a blend of 0 the cells that get here lie within `flat`, so the division gives minus
      // infinity and the clamp turns it into 0: fully level.
      height = mix(level, height, clamp((nearest - flat) / terrainHeightLerpDistance, 0.f, 1.f));
    }
}

// Its points, and on mirrored maps those of its twin.
static std::vector<std::vector<vec2>> LinesOf(const RecipeLine& statement, const std::vector<vec2>& line) {
  std::vector<std::vector<vec2>> lines{line};
  if (statement.Is("twin"))
    for (vec2& place : lines.emplace_back(line)) place *= -1;
  return lines;
}

void Terrain::Spline(const RecipeLine& statement) {
  if (!statement.Is("level")) return;
  // Heights are read when the statement's turn comes, so landforms further down the recipe are not
  // yet in them. The twin is read after the first line has levelled its ground and sees that
  // change where the two meet.
  for (const std::vector<vec2>& line : LinesOf(statement, statement.Points("pts")))
    SplineSystem(OnGround(*this, line), statement).SetTerrainHeights(*this);
}

// Writes a `spline` statement as text and reads it back, so road paint takes the same way as a
// spline from the recipe. A width of 10 gives uneven=.7 and tile=10, while narrow paint keeps a
// tile of 7. Twin and seed are not in the text and are copied afterwards.
static RecipeLine AlongRoad(const RecipeLine& road, const char* surface, float width, vec3 color,
                            bool tints = false) {
  RecipeLine paint =
      ReadRecipeLines("", Text("spline ", surface, " smooth=1 uneven=", width * .07f,
                               " tile=", std::max(width, 7.f), " amount=.75 width=", width,
                               " color=", color.x, ",", color.y, ",", color.z, tints ? " tint" : ""))[0];
  if (road.Is("twin")) paint.words.push_back("twin");
  paint.seed = road.seed;
  return paint;
}

// A line that runs beside another, to its right.
static std::vector<vec2> Beside(const std::vector<vec2>& line, float metres) {
  std::vector<vec2> beside;
  for (size_t i = 0; i < line.size(); i++) {
    // The direction runs from the point before to the point after, and at the ends to the one
    // neighbour there is. The two have to differ, since a zero vector can't be normalized.
    // Negative metres lead to the left.
    const vec2 way = normalize(line[std::min(i + 1, line.size() - 1)] - line[i > 0 ? i - 1 : 0]);
    beside.push_back(line[i] + vec2(way.y, -way.x) * metres);
  }
  return beside;
}

static void AddDecal(const Terrain& terrain, const RecipeLine& statement, const std::vector<vec2>& line,
                     std::vector<GroundDecal>& decals) {
  constexpr float EndShare = .2f;  // of the width
  // Each twin becomes a decal of its own, with heights from the ground it lies on.
  for (const std::vector<vec2>& places : LinesOf(statement, line))
    decals.push_back({statement.Name(), Own(statement.Triple("color")), statement.Number("amount"),
                      statement.Number("bump"), statement.Number("tile"), statement.Is("tint"),
                      statement.Number("width") * EndShare,
                      SplineSystem(OnGround(terrain, places), statement).GenerateMesh()});
}

// Wheels have worn every road but those with lines, and thrown grit to both sides of the busy ones.
static void PaintRoad(const Terrain& terrain, const RecipeLine& road, std::vector<GroundDecal>& decals) {
  constexpr float WornShare = .42f, Darker = .8f, GritShare = 1.45f;
  constexpr float LineWidth = .45f, LineShare = .45f;
  constexpr vec3 LineColor(.62f, .56f, .44f);
  const std::vector<vec2> line = SmoothLine(road.Points("pts"));
  const float width = road.Number("width");
  // With the default reds of .30 and .42, `worn` below comes to .24 / .72 = .33. Its lower bound
  // keeps a black road from dividing by zero.
  const vec3* colors = terrain.colors.road;
  // As a tint, since a road may cross other ground.
  const vec3 worn = colors[0] * Darker / max(colors[0] + colors[1], vec3(.001f));
  const vec3 grit = (colors[1] + terrain.colors.sand[3]) * .6f;
  // On a road 10 m wide the verge is 14.5 m, so it shows 2.25 m past either edge.
  if (road.Is("busy")) AddDecal(terrain, AlongRoad(road, "verge", width * GritShare, grit), line, decals);
  if (!road.Is("lined"))
    return AddDecal(terrain, AlongRoad(road, "ruts", width * WornShare, worn, true), line, decals);
  // The lines run at 45% of the width from the middle, on a 10 m road half a metre inside its
  // edges.
  for (const float side : {-LineShare, LineShare})
    AddDecal(terrain, AlongRoad(road, "line", LineWidth, LineColor), Beside(line, width * side), decals);
}

std::vector<GroundDecal> MakeDecals(const Terrain& terrain, const std::vector<RecipeLine>& recipe) {
  std::vector<GroundDecal> decals;
  for (const RecipeLine& statement : recipe) {
    // Road points are smoothed in PaintRoad, while those of a spline are used as they are written.
    if (statement.operation == "road" && !statement.Is("plain")) PaintRoad(terrain, statement, decals);
    if (statement.operation == "spline") AddDecal(terrain, statement, statement.Points("pts"), decals);
  }
  return decals;
}
