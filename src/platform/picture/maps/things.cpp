/*
 * Turns the `put`, `row`, `span` and `scatter` statements of a recipe into a list of things with
 * their poses. PlaceThings makes a Placer for each statement, and a second one for a twin, whose
 * side of -1 turns its places about the middle of the map. Each way of placing works out poses
 * from the terrain and hands them to Add. Heights are read at that moment, so the terrain has to
 * be built before.
 */
#include "picture/maps/things.h"

#include "picture/recipes/noise.h"
#include "picture/recipes/own_types.h"

namespace {

// Holds references to all it is given, so it must not outlive them; PlaceThings keeps one for a
// single statement and side.
class Placer {
 public:
  Placer(const Terrain& ground, const RecipeLine& line, bool isTwin, std::vector<MapThing>& list)
      : terrain(ground), statement(line), side(isTwin ? -1.f : 1.f), things(list) {}

  void Put() {
    // Negating a place is half a turn about the middle, so the thing has to turn by 180 degrees as
    // well.
    const float yaw = statement.Number("yaw") + (side < 0 ? 180 : 0);
    for (const vec2 place : statement.Points("at")) {
      mat4 pose = terrain.PoseAt(place * side, yaw, statement.Number("scale"), statement.Number("y"),
                                 statement.Number("tilt"));
      // An absolute height, which replaces both the ground's and `y`.
      if (statement.Gives("top")) pose[3].y = statement.Number("top");
      const vec2 lean = statement.Pair("lean");
      // Applied on the right of the pose, so the thing leans about its own axes, whichever way it
      // faces.
      pose = glm::rotate(pose, radians(lean.x), vec3(1, 0, 0));
      Add(statement.Name(), glm::rotate(pose, radians(lean.y), vec3(0, 0, 1)));
    }
  }

  void Row() {
    ForEachStretch([&](vec2 from, vec2 to, int count) {
      // 0 towards +y and 90 towards +x. The twin needs no extra half turn, as its ends are already
      // turned.
      const float yaw = degrees(std::atan2(to.x - from.x, to.y - from.y)) + statement.Number("turn");
      // Each piece stands in the middle of its part: three of them at 1/6, 1/2 and 5/6.
      for (int i = 0; i < count; i++)
        Add(statement.Name(), terrain.PoseAt(mix(from, to, (i + .5f) / count), yaw, statement.Number("scale"),
                                             statement.Number("y"), statement.Number("tilt")));
    });
  }

  // Modules from bank to bank, stretched a little so that they fit.
  void Span() {
    ForEachStretch([&](vec2 from, vec2 to, int count) {
      // The ends stand on the ground unless heights are given, and what lies between them doesn't
      // matter.
      const vec2 top =
          statement.Pair("top", vec2(terrain.HeightAt(from), terrain.HeightAt(to)) + statement.Number("y"));
      const vec3 a(from.x, top.x, from.y), b(to.x, top.y, to.y);
      const vec3 along = normalize(b - a), right = normalize(cross(vec3(0, 1, 0), along));
      // Over 25 m with a step of 4 there are 6 modules, each stretched to 1.04. The distance
      // includes the slope.
      const float stretch = distance(a, b) / count / statement.Number("step");
      for (int i = 0; i < count; i++)
        Add(statement.Name(), mat4(vec4(right, 0), vec4(cross(along, right), 0), vec4(along * stretch, 0),
                                   vec4(mix(a, b, (i + .5f) / count), 1)));
    });
  }

  // Many small ones and few large ones, the large ones towards the middle.
  void Scatter() {
    const auto names = statement.Names("what");
    if (names.empty()) statement.Fail("needs what=NAME,NAME...");
    const float r = statement.Number("r"), focus = statement.Number("focus");
    const vec2 size = statement.Pair("size");
    int seed = statement.seed;
    for (const vec2 middle : statement.Points("at")) {
      for (int i = 0; i < statement.Whole("n"); i++) {
        // A focus above 1 draws places inward: with r=10, a hash of .5 lands at 5 for focus 1 and
        // at 2.5 for focus 2. The numbers depend on i and seed alone, so both twins get the same
        // pattern.
        const float angle = Hashed(i, seed, 1) * FullTurn, away = r * ExactPower(Hashed(i, seed, 2), focus);
        const vec2 place = (middle + vec2(ExactCosine(angle), ExactSine(angle)) * away) * side;
        // A taken place is given up, not tried elsewhere, so `n` is an upper limit. The others
        // stay where they are.
        if (!IsFree(place)) continue;
        // The power makes large ones rare: a hash of .5 goes only .18 of the way from small to
        // large. At the rim the size is halved.
        const float scale = mix(size.x, size.y, ExactPower(Hashed(i, seed, 3), 2.5f)) * (1 - .5f * away / r);
        // The .999 keeps a hash of 1 from pointing past the last name.
        const size_t which = size_t(Hashed(i, seed, 4) * .999f * float(names.size()));
        Add(names[which], terrain.PoseAt(place, Hashed(i, seed, 5) * 360, scale, -.22f * scale, .6f),
            scale > statement.Number("solid"));
      }
      // Gives the next middle another pattern.
      seed += 262;
    }
  }

 private:
  template <class Place>
  void ForEachStretch(const Place& place) {
    // Fewer than two points give no stretch. A stretch shorter than a step still gets one piece.
    const auto points = statement.Points("pts");
    for (size_t i = 0; i + 1 < points.size(); i++) {
      const float length = distance(points[i], points[i + 1]);
      place(points[i] * side, points[i + 1] * side,
            std::max(1, int(length / statement.Number("step") + .5f)));
    }
  }

  bool IsOnWall(vec2 place) const {
    constexpr float Steepest = 1.1f;  // on which a stone would stay
    const auto rise = [&](vec2 step) {
      return terrain.HeightAt(place + step) - terrain.HeightAt(place - step);
    };
    // The heights are taken 2 m apart, so half the difference is the rise per metre; 1.1 is about
    // 48 degrees.
    return length(vec2(rise({1, 0}), rise({0, 1}))) / 2 > Steepest;
  }

  bool IsFree(vec2 place) const {
    // Allows places up to 12% of the size beyond the edge, 72 m on a 600 m map. Out there the
    // fields below repeat their values at the rim, since Terrain::At clamps.
    if (std::max(std::fabs(place.x), std::fabs(place.y)) > terrain.size * .62f) return false;
    return !IsOnWall(place) && (statement.Is("anywhere") || terrain.At(terrain.road, place) <= .25f) &&
           terrain.At(terrain.pad, place) <= .1f &&
           (statement.Is("afloat") || terrain.At(terrain.gloss, place) <= .3f) &&
           terrain.At(terrain.glow, place) <= .2f;
  }

  void Add(const std::string& shape, const mat4& pose, bool isBig = true) {
    things.push_back({shape, statement.Text("paint"), Own(pose), isBig && !statement.Is("soft")});
  }

  const Terrain& terrain;
  const RecipeLine& statement;
  const float side;
  std::vector<MapThing>& things;
};

}  // namespace

std::vector<MapThing> PlaceThings(const Terrain& terrain, const std::vector<RecipeLine>& recipe) {
  std::vector<MapThing> things;
  for (auto& statement : recipe)
    for (bool isTwin : {false, true}) {
      // The plain side comes first, and without `twin` it is the only one.
      if (isTwin && !statement.Is("twin")) break;
      Placer placer(terrain, statement, isTwin, things);
      if (statement.operation == "put")
        placer.Put();
      else if (statement.operation == "row")
        placer.Row();
      else if (statement.operation == "span")
        placer.Span();
      else if (statement.operation == "scatter")
        placer.Scatter();
    }
  return things;
}
