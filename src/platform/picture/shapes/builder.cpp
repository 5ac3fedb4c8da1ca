/*
 * Walks the statements of a recipe and turns them into one list of triangles for a single level of
 * detail. Builder::Run hands each drawn statement to its method with a State of its own;
 * primitives fill `solid`, and Add places it in `shape` and notes its range, while groups, copies
 * and uses call Run again. State goes down by value, so a nested body can't disturb its
 * surroundings, but `shape` and `hidden` are shared by the whole walk, which makes the order of
 * statements count. TrimShape comes afterwards and uses up the ranges of the solids.
 */
#include "picture/shapes/builder.h"

#include <set>
#include <unordered_map>

#include "base/text.h"
#include "picture/shapes/coarsen.h"
#include "picture/shapes/wreck.h"

namespace {

// At the near grain of .0025 a bevel must measure at least .0105 to stay; with a grain of 0 the
// near level keeps them whatever their size.
constexpr float LeastBevel = 4.2f;  // in grains
constexpr float SmallLid = .12f;    // metres of radius

class Builder {
 public:
  Builder(const RecipeBook& recipes, Detail detail, float finest)
      : book(recipes), level(detail), grain(finest) {
    shape.materials = {"paint"};  // until a zone says otherwise
  }

  // Copied for each statement. `zone` and `smooth` lines change the copy that Run holds, and so
  // last until the end of their body.
  struct State {
    mat4 pose{1};
    int material = 0;
    float smooth = 50;
    float grain = 0;  // in the measure of the pose
    int piece = -1;   // the outermost joint that it hangs in
  };
  void Run(const std::vector<RecipeLine>& body, State state);

  BuiltShape shape;

 private:
  using Step = void (Builder::*)(const RecipeLine&, const State&);
  static const std::unordered_map<std::string, Step> steps;

  void Box(const RecipeLine&, const State&);
  void Extrude(const RecipeLine&, const State&);
  void Cylinder(const RecipeLine&, const State&);
  void Lathe(const RecipeLine&, const State&);
  void Ball(const RecipeLine&, const State&);
  void Loft(const RecipeLine&, const State&);
  void Tube(const RecipeLine&, const State&);
  void Rock(const RecipeLine&, const State&);
  void Vent(const RecipeLine&, const State&);
  void Bolts(const RecipeLine&, const State&);
  void Decal(const RecipeLine&, const State&);
  void Number(const RecipeLine&, const State&);
  void Anchor(const RecipeLine&, const State&);
  void Use(const RecipeLine&, const State&);
  void Wreck(const RecipeLine&, const State&);
  void Group(const RecipeLine&, const State&);
  void Mirror(const RecipeLine&, const State&);
  void Repeat(const RecipeLine&, const State&);
  void Ring(const RecipeLine&, const State&);

  int MaterialOf(const std::string& name);
  int Segments(const RecipeLine& statement) const;
  // Halves with each level: 8 steps become 4 and then 2, but at least one is left.
  int Steps(int finest) const { return std::max(1, finest >> level); }
  // With a grain, the recipe's own count is only an upper limit. The radius is in the measure of
  // the pose, so it has to be compared with the grain of the State, not with the builder's.
  int Sides(const RecipeLine& statement, const State& state, float radius) const {
    return grain > 0 ? std::min(Segments(statement), SidesFor(radius, state.grain)) : Segments(statement);
  }
  // Measured against the full `seg` of the recipe, not the count for this level, so that each
  // level comes out as wide as the finest.
  float Widening(const RecipeLine& statement, int sides) const {
    return grain > 0 ? WideningFor(sides, statement.Whole("seg")) : 1;
  }
  float Bevel(float wanted) const { return level == NearDetail && wanted >= LeastBevel * grain ? wanted : 0; }
  float Bevel(const RecipeLine& statement) const { return Bevel(statement.Number("bevel")); }
  void AddTurned(const RecipeLine& statement, const State& state, std::vector<OutlinePoint> profile,
                 float star = 1);
  void Add(const State& state, const mat4& pose, bool open = false);

  const RecipeBook& book;
  const Detail level;
  const float grain;
  // The Add... functions fill it and FinishSolid empties it, so each primitive needs its own call
  // of Add before the next one starts.
  ShapeTriangles solid;          // the one in work
  // Names are only added, and outlast the `use` that hid them.
  std::set<std::string> hidden;  // anchors on which nothing is hung
};

// Run looks operations up with at(), which throws for a name that isn't here. `zone` and `smooth`
// are missing because Run deals with them before the lookup.
const std::unordered_map<std::string, Builder::Step> Builder::steps = {
    {"box", &Builder::Box},       {"extrude", &Builder::Extrude}, {"cyl", &Builder::Cylinder},
    {"lathe", &Builder::Lathe},   {"ball", &Builder::Ball},       {"loft", &Builder::Loft},
    {"tube", &Builder::Tube},     {"rock", &Builder::Rock},       {"vent", &Builder::Vent},
    {"bolts", &Builder::Bolts},   {"decal", &Builder::Decal},     {"number", &Builder::Number},
    {"anchor", &Builder::Anchor}, {"use", &Builder::Use},         {"group", &Builder::Group},
    {"mirror", &Builder::Mirror}, {"repeat", &Builder::Repeat},   {"ring", &Builder::Ring},
    {"wreck", &Builder::Wreck}};

int AxisNumber(const RecipeLine& statement) {
  return statement.OneOf("axis", {"x", "y", "z"});
}

// Lathes are made round y; this lays them along another axis.
mat4 AlongAxis(const RecipeLine& statement) {
  const int axis = AxisNumber(statement);
  return axis == 0 ? Turned(mat4(1), vec3(0, 0, -90)) : axis == 2 ? Turned(mat4(1), vec3(90, 0, 0)) : mat4(1);
}

// A point is scaled first, then turned, then moved, so `at` counts in the measure of the parent
// and isn't scaled by the statement's own `scale`. A single number in `rot` is a turn about y.
mat4 OwnPose(const RecipeLine& statement) {
  mat4 pose = glm::translate(mat4(1), statement.Triple("at"));
  const auto turn = statement.List("rot");
  pose = Turned(pose, turn.size() == 1 ? vec3(0, turn[0], 0) : statement.Triple("rot"));
  return glm::scale(pose, statement.Triple("scale"));
}

void Builder::Run(const std::vector<RecipeLine>& body, State state) {
  for (auto& statement : body) {
    // Levels count upwards as detail falls, so a statement holds for `from` <= level <= `lod`.
    // This comes before `zone` and `smooth` are read, so those can be limited to some levels too.
    if (level > statement.Whole("lod") || level < statement.Whole("from")) continue;
    if (statement.operation == "zone") {
      state.material = MaterialOf(statement.Name());
      continue;
    }
    if (statement.operation == "smooth") {
      const std::optional<float> angle = NumberIn<float>(statement.Name());
      if (!angle) statement.Fail("'" + statement.Name() + "' is not a number");
      state.smooth = *angle;
      continue;
    }
    // What a statement says of itself goes into a second copy: it reaches the statement and its
    // body, but not the ones after it.
    State own = state;
    if (statement.Gives("zone")) own.material = MaterialOf(statement.Text("zone"));
    own.smooth = statement.Number("smooth", state.smooth);
    own.pose = state.pose * OwnPose(statement);
    // The cube root of the determinant is the mean scale. A scale of 2 along each axis gives 8,
    // root 2, so a grain of .02 becomes .01 in the measure of the pose. Mirrored poses have a
    // negative determinant, hence fabs.
    own.grain = grain / std::cbrt(std::fabs(determinant(mat3(own.pose))));
    (this->*steps.at(statement.operation))(statement, own);
  }
}

// The list only grows, so a number once given stays valid. Triangles hold it in 8 bits, which
// leaves room for 256 names.
int Builder::MaterialOf(const std::string& name) {
  for (size_t i = 0; i < shape.materials.size(); i++)
    if (shape.materials[i] == name) return int(i);
  shape.materials.push_back(name);
  return int(shape.materials.size()) - 1;
}

int Builder::Segments(const RecipeLine& statement) const {
  const int given = statement.Whole("seg");
  if (given < 3) statement.Fail("seg needs to be 3 or more");
  // A `seg` of 16 gives 16, 9 and 6 sides from near to far. The floor of 5 doesn't raise a smaller
  // count: 4 stays 4 at each level.
  return level == NearDetail
             ? given
             : std::min(given, std::max(5, int(given * (level == MiddleDetail ? .6f : .38f))));
}

// The range runs from the first new triangle to one past the last. Its end is read only after
// FinishSolid, which drops slivers and so may add fewer triangles than `solid` held.
void Builder::Add(const State& state, const mat4& pose, bool open) {
  const size_t from = shape.triangles.size();
  FinishSolid(solid, pose, state.material, state.smooth, open, shape.triangles);
  for (size_t i = from; i < shape.triangles.size(); i++) shape.triangles[i].moves = state.piece >= 0;
  shape.solids.push_back({from, shape.triangles.size(), state.piece});
}

void Builder::AddTurned(const RecipeLine& statement, const State& state, std::vector<OutlinePoint> profile,
                        float star) {
  // Thinning comes first, so that the side count follows the widest point that is left.
  CoarsenProfile(profile, state.grain);
  const float radius = std::ranges::max(profile, {}, &OutlinePoint::radius).radius;
  const int sides = star < 1 ? Segments(statement) : Sides(statement, state, radius);
  // One factor for the whole profile: points on the axis stay at 0, and closed ends stay closed.
  for (OutlinePoint& point : profile) point.radius *= Widening(statement, sides);
  // The last argument is set only with a grain: at the coarser levels for any radius, at the near
  // level just for those under SmallLid.
  AddLathe(solid, profile, sides, star, grain > 0 && (level != NearDetail || radius < SmallLid));
  Add(state, state.pose * AlongAxis(statement));
}

void Builder::Box(const RecipeLine& statement, const State& state) {
  AddBox(solid, statement.Triple("size"), Bevel(statement), statement.Pair("taper"), statement.Pair("shift"));
  Add(state, state.pose);
}

void Builder::Extrude(const RecipeLine& statement, const State& state) {
  auto outline = statement.Points("pts");
  if (outline.size() < 3) statement.Fail("pts needs 3 points");
  CoarsenOutline(outline, state.grain);
  // `keep` passes the bevel on as given, at each level and for any grain.
  const float bevel = statement.Is("keep") ? statement.Number("bevel") : Bevel(statement);
  AddExtrusion(solid, outline, statement.Number("depth"), bevel, statement.Number("taper"),
               AxisNumber(statement));
  Add(state, state.pose);
}

void Builder::Cylinder(const RecipeLine& statement, const State& state) {
  const float r = statement.Number("r"), r2 = statement.Number("r2", r), half = statement.Number("h") / 2;
  // The limit of .8 keeps the flat of both ends above 0: with an r2 of .05 the bevel is at most
  // .04. A cone that ends in a point gets none.
  const float bevel = std::min(Bevel(statement), std::min(r, r2) * .8f), hole = statement.Number("hole");
  std::vector<OutlinePoint> outline = {{hole, -half}, {r, -half}, {r2, half}, {hole, half}};
  if (bevel > 0)
    outline = {{hole, -half},      {r - bevel, -half},       {r, -half + bevel, true},
               {r2, half - bevel}, {r2 - bevel, half, true}, {hole, half}};
  // A hole leaves both ends off the axis, so the first point is repeated to close the wall of the
  // hole. CoarsenProfile knows a ring by this too.
  if (hole > 0) outline.push_back(outline.front());
  AddTurned(statement, state, outline);
}

void Builder::Lathe(const RecipeLine& statement, const State& state) {
  std::vector<OutlinePoint> outline;
  for (auto& point : statement.Points("pts")) outline.push_back({point.x, point.y});
  if (outline.size() < 2) statement.Fail("pts needs 2 points: r,y;r,y;...");
  if (statement.Is("ring")) {
    outline.push_back(outline.front());
  } else {
    // Ends that lie off the axis get a lid, since LooksInwards needs a closed solid: 3,0;3,2
    // becomes 0,0;3,0;3,2;0,2.
    if (outline.front().radius > 0) outline.insert(outline.begin(), {0, outline.front().height});
    if (outline.back().radius > 0) outline.push_back({0, outline.back().height});
  }
  AddTurned(statement, state, outline, level == NearDetail ? statement.Number("star") : 1);
}

void Builder::Ball(const RecipeLine& statement, const State& state) {
  // `cut` is the height of the lowest row as a share of the radius: -1 gives the full ball, 0 the
  // upper half.
  const float r = statement.Number("r"), lowest = std::asin(clamp(statement.Number("cut"), -1.f, 1.f));
  // With 12 sides there are 6 rows, which in a full ball lie 30 degrees apart.
  const int sides = Sides(statement, state, r), rows = sides < 5 ? 2 : std::max(3, sides / 2);
  std::vector<OutlinePoint> outline;
  for (int i = 0; i <= rows; i++) {
    const float angle = mix(lowest, FullTurn / 4, float(i) / rows);
    // The pole is set to 0 outright, because the cosine of a quarter turn isn't exactly 0 in
    // floats and would leave a tiny hole.
    outline.push_back({i == rows ? 0 : std::max(0.f, std::cos(angle) * r), std::sin(angle) * r});
  }
  // A full ball ends in a point below, which is cleaned of rounding; a cut one gets a flat floor.
  if (outline[0].radius < 1e-5f)
    outline[0].radius = 0;
  else
    outline.insert(outline.begin(), {0, outline[0].height});
  AddTurned(statement, state, outline);
}

void Builder::Loft(const RecipeLine& statement, const State& state) {
  const auto numbers = statement.List("sec");
  if (numbers.size() < 10 || numbers.size() % 5)
    statement.Fail("sec needs z,y,width,height,p;... at least twice");
  std::vector<LoftSection> sections;
  for (size_t i = 0; i < numbers.size(); i += 5)
    sections.push_back({numbers[i], numbers[i + 1], numbers[i + 2], numbers[i + 3], numbers[i + 4]});
  float radius = 0;
  // The widest or highest section decides the side count for the whole loft.
  for (const LoftSection& one : sections) radius = std::max({radius, one.width / 2, one.height / 2});
  const int sides = statement.Is("keep") ? statement.Whole("seg") : Sides(statement, state, radius);
  AddLoft(solid, sections, sides, Steps(statement.Whole("sub")), state.grain);
  Add(state, state.pose);
}

void Builder::Tube(const RecipeLine& statement, const State& state) {
  const auto numbers = statement.List("pts");
  std::vector<vec3> points;
  // Numbers at the end that don't fill a triple are left out: 7 of them make two points.
  for (size_t i = 0; i + 2 < numbers.size(); i += 3)
    points.push_back({numbers[i], numbers[i + 1], numbers[i + 2]});
  if (points.size() < 2) statement.Fail("pts needs 2 points: x,y,z;x,y,z;...");
  const float r = statement.Number("r"), r2 = statement.Number("r2", r);
  const int fine = Sides(statement, state, (r + r2) / 2);
  // Other levels than these get at most 4 sides, unless `keep` asks for the full `seg`.
  const bool isFine = level == NearDetail || (grain > 0 && level == MiddleDetail);
  const int sides = statement.Is("keep") ? statement.Whole("seg") : isFine ? fine : std::min(4, fine);
  // A tube of two points is straight and needs no steps between; with more points the default of 4
  // falls to 2 and 1 at the coarser levels.
  AddTube(solid, points, r * Widening(statement, sides), r2 * Widening(statement, sides), sides,
          Steps(int(statement.Number("sub", points.size() > 2 ? 4 : 1))), statement.Number("flat"),
          state.grain);
  Add(state, state.pose);
}

void Builder::Rock(const RecipeLine& statement, const State& state) {
  // The last argument runs 3, 2, 1 from near to far.
  AddRock(solid, statement.Number("r"), statement.Whole("seed"), statement.Number("rough"),
          statement.Triple("squash"), 3 - level);
  Add(state, state.pose);
}

// A dark plate of half the depth with tilted slats before it; from afar the plate alone has to do.
void Builder::Vent(const RecipeLine& statement, const State& state) {
  const vec3 size = statement.Triple("size");
  const int count = statement.Whole("n");
  State plate = state;
  plate.material = MaterialOf("dark");
  AddBox(solid, size * vec3(1, 1, .5f), 0);
  Add(plate, state.pose);
  if (level == FarDetail) return;
  for (int i = 0; i < count; i++) {
    AddBox(solid, vec3(size.x, size.y / count * .45f, size.z), Bevel(.006f));
    // Centres the slats on the plate. For 4 slats on a height of .4 they lie at -.15, -.05, .05
    // and .15, each .045 high.
    const vec3 place(0, (i + .5f - count * .5f) * size.y / count, size.z * .3f);
    Add(state, state.pose * Turned(glm::translate(mat4(1), place), vec3(28, 0, 0)));
  }
}

void Builder::Bolts(const RecipeLine& statement, const State& state) {
  if (level != NearDetail) return;
  const int count = statement.Whole("n");
  const float r = statement.Number("r");
  for (int i = 0; i < count; i++) {
    // With a grain a bolt is a mere cone of three profile points, a little wider to make up for
    // the lost flat top.
    if (grain > 0)
      AddLathe(solid, {{0, 0}, {r * 1.1f, 0}, {0, r * .7f}}, 6, 1, true);
    else
      AddLathe(solid, {{0, 0}, {r, 0}, {r * .8f, r * .6f}, {0, r * .6f}}, 6);
    // The row is centred on the pose: 3 bolts lie at -1, 0 and 1 times `step`.
    Add(state, state.pose * glm::translate(mat4(1), statement.Triple("step") * (i - (count - 1) * .5f)));
  }
}

void Builder::Decal(const RecipeLine& statement, const State& state) {
  if (level == FarDetail) return;
  constexpr int Stripes = 10;  // they repeat along a band, which would otherwise stretch them flat
  const vec2 size = statement.Pair("size");
  const int cell = statement.Whole("cell");
  // Each piece is about twice as long as it is high: a band of 2 by .25 is cut into 4 pieces of
  // .5.
  const int count = cell == Stripes ? std::max(1, int(size.x / size.y / 2)) : 1;
  for (int i = 0; i < count; i++) {
    AddMark(solid, vec2(size.x / count, size.y), cell, statement.Is("dark"));
    const float place = size.x * ((i + .5f) / count - .5f);
    // Marks are open surfaces without a volume, so FinishSolid has to be told, and goes by the
    // mirroring of the pose instead.
    Add(state, state.pose * glm::translate(mat4(1), vec3(place, 0, 0)), true);
  }
}

void Builder::Number(const RecipeLine& statement, const State& state) {
  if (level == FarDetail) return;
  const std::string digits = statement.Text("text");
  const vec2 size = statement.Pair("size");
  // The first digit lies towards +x: "12" with a width of .2 puts them at .1 and -.1. A mirrored
  // pose would reverse the order, so there they are laid the other way; FinishSolid turns the
  // picture of each digit back.
  const float direction = determinant(mat3(state.pose)) < 0 ? 1.f : -1.f;
  for (size_t i = 0; i < digits.size(); i++) {
    // The character's distance from '0' is its cell, so the text has to consist of digits.
    AddMark(solid, size, digits[i] - '0', statement.Is("dark"));
    const float place = (float(i) - (float(digits.size()) - 1) * .5f) * size.x * direction;
    Add(state, state.pose * glm::translate(mat4(1), vec3(place, 0, 0)), true);
  }
}

void Builder::Anchor(const RecipeLine& statement, const State& state) {
  shape.anchors.push_back({statement.Name(), statement.Text("under"), state.pose, state.piece});
  // Hiding passes on to anchors that hang under a hidden one. This works in one pass only if the
  // upper anchor is stated before the lower.
  if (hidden.count(statement.Text("under"))) hidden.insert(statement.Name());
}

void Builder::Use(const RecipeLine& statement, const State& state) {
  const RecipeLine& used = book.Find(statement, "def", statement.Name());
  if ((shape.isWreck && used.Is("breaks")) || hidden.count(statement.Text("on"))) return;
  // Must come before the body runs, so that its anchors and uses already find the names hidden.
  for (auto& anchor : statement.Names("hide")) hidden.insert(anchor);
  State own = state;
  int carrier = -1;
  if (statement.Gives("on")) {
    // Searched from the back, so of several anchors with one name the latest counts. Where a
    // definition is used twice, what follows hangs on the second copy.
    const auto anchor = std::ranges::find(shape.anchors.rbegin(), shape.anchors.rend(), statement.Text("on"),
                                          &BuiltShape::Anchor::name);
    if (anchor == shape.anchors.rend()) statement.Fail("unknown anchor '" + statement.Text("on") + "'");
    // Poses of anchors count from the root of the shape, so this replaces the pose from the
    // surroundings instead of adding to it. Run works out the grain anew for each statement of the
    // body.
    own.pose = anchor->pose * OwnPose(statement);
    carrier = anchor->piece;
  }
  // A joint inside a joint moves with the outer one and makes no piece of its own. The parent is
  // the piece of the anchor, which was made earlier, so parents stand before their children in the
  // list.
  if (statement.Is("joint") && state.piece < 0) {
    own.piece = int(shape.pieces.size());
    shape.pieces.push_back({used.Name(), statement.Text("on"), own.pose, carrier});
  }
  Run(used.body, own);
}

// Made of the living shape without bevels: at most as fine as its middle level.
void Builder::Wreck(const RecipeLine& statement, const State& state) {
  // A builder of its own, because the parts must be battered in their own space, with their own
  // material numbers, before they join this shape.
  Builder living(book, std::max(level, MiddleDetail), grain);
  // Set before the run, since Use reads it to leave out what breaks off.
  living.shape.isWreck = shape.isWreck = true;
  living.hidden = hidden;
  living.Run(book.Find(statement, "def", statement.Name()).body, {});
  // The pieces of the living shape aren't taken over, so its anchors can't refer to them and
  // become fixed.
  for (auto& anchor : living.shape.anchors)
    shape.anchors.push_back({anchor.name, anchor.under, state.pose * anchor.pose, -1});

  auto materialOf = [&](const char* name) {
    return MaterialOf(book.Find(statement, "material", name).Name());
  };
  // Leads from the living shape's material numbers to those of this shape. Must be applied before
  // the triangles are copied into parts.
  std::vector<int> numbers;
  for (auto& name : living.shape.materials)
    numbers.push_back(GoesOutInWreck(book.Find(statement, "material", name)) ? materialOf("dead")
                                                                             : MaterialOf(name));
  for (auto& triangle : living.shape.triangles) triangle.material = uint8_t(numbers[triangle.material]);
  std::vector<ShapeTriangles> parts;
  for (auto& one : living.shape.solids)
    parts.emplace_back(living.shape.triangles.begin() + one.from, living.shape.triangles.begin() + one.to);
  Batter(parts, {statement, materialOf("char"), materialOf("ember"), level != FarDetail});

  // The inverse transpose keeps normals at right angles to their faces under an uneven scale.
  const mat3 turned = transpose(inverse(mat3(state.pose)));
  for (auto& battered : parts) {
    // Ranges are counted afresh from what Batter leaves in each part.
    const size_t from = shape.triangles.size();
    for (auto& triangle : battered) {
      for (auto& corner : triangle.corner) corner = vec3(state.pose * vec4(corner, 1));
      for (auto& normal : triangle.normal) normal = normalize(turned * normal);
      shape.triangles.push_back(triangle);
    }
    shape.solids.push_back({from, shape.triangles.size(), state.piece});
  }
}

void Builder::Group(const RecipeLine& statement, const State& state) {
  Run(statement.body, state);
}

// The flipped pose has a negative determinant, by which FinishSolid and Number notice the
// mirroring. Anchors in the body are made twice under one name, and a later `use` finds the
// mirrored one.
void Builder::Mirror(const RecipeLine& statement, const State& state) {
  Run(statement.body, state);
  State other = state;
  other.pose = glm::scale(state.pose, statement.Is("z") ? vec3(1, 1, -1) : vec3(-1, 1, 1));
  Run(statement.body, other);
}

void Builder::Repeat(const RecipeLine& statement, const State& state) {
  State next = state;
  for (int i = 0; i < statement.Whole("n"); i++) {
    Run(statement.body, next);
    // Each step starts from the copy before, so turns and growth add up: with a step of 1 and a
    // `grow` of .5, without turns, copies lie at 0, 1 and 1.5.
    next.pose = Turned(glm::translate(next.pose, statement.Triple("step")), statement.Triple("turn"));
    next.pose = glm::scale(next.pose, vec3(statement.Number("grow")));
  }
}

void Builder::Ring(const RecipeLine& statement, const State& state) {
  int count = statement.Whole("n");
  // 16 copies become 8 and 4. The angle below divides by the lowered count, so they still spread
  // over the whole arc.
  if (statement.Is("thin") && level != NearDetail) count = std::max(4, count >> level);
  State next = state;
  for (int i = 0; i < count; i++) {
    // Divided by the count, not by one less: 8 copies on 360 degrees lie 45 apart, and the last,
    // at 315, doesn't fall on the first.
    const float angle = radians(i * statement.Number("arc") / count);
    next.pose = glm::rotate(state.pose, angle, AxisOf(AxisNumber(statement)));
    Run(statement.body, next);
  }
}

}  // namespace

BuiltShape BuildShape(const RecipeBook& book, const RecipeLine& recipe, Detail level, float grain) {
  Builder builder(book, level, grain);
  builder.Run(recipe.body, {});
  return std::move(builder.shape);
}

void TrimShape(const RecipeBook& book, const RecipeLine& recipe, float grain, BuiltShape& shape) {
  // In the order of the shape's materials, so that the number in a triangle also finds its traits.
  std::vector<MaterialTraits> traits;
  for (const std::string& name : shape.materials)
    traits.push_back(TraitsOf(book.Find(recipe, "material", name)));
  shape.triangles = Trimmed(shape.triangles, shape.solids, traits, grain);
  // The ranges belong to the list before trimming, so whatever needs single solids has to run
  // earlier.
  shape.solids.clear();
}

MaterialTraits TraitsOf(const RecipeLine& material) {
  return {.isSeeThrough = material.Number("cover") < 1, .glows = material.Number("glow") > 0};
}

// Lamps and glass are black there.
bool GoesOutInWreck(const RecipeLine& material) {
  // A roughness of .05 goes dark with a `metal` of 0, but polished metal stays as it is.
  return material.Number("glow") > 0 || (material.Number("rough") < .1f && material.Number("metal") == 0);
}
