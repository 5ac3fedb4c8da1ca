/*
 * Measures finished models to find faults that the eye would catch only by chance. Closed shapes
 * are judged by sums over their triangles, while lean ones, which lack hidden faces, are drawn
 * into a tiny depth picture that shows where one looks inside. Other tests count triangles against
 * budgets, put models together again from their pieces and check the light stored in their
 * corners. Most of them go through all model names, so a new model is tested without being listed
 * here.
 */
#include <doctest/doctest.h>

#include <algorithm>

#include "picture/finishes.h"
#include "picture/model.h"
#include "picture/shapes/shade.h"
#include "support/test_game.h"

namespace {
// The sums are left undivided: the volume is six times and the area twice the real one. The tests
// only use the sign of the first and compare the second with the gap, which is doubled as well.
struct Measures {
  double volume = 0, area = 0;
  Vector3 gap;  // the areas of a closed skin cancel out, however its edges are split
};

Measures Measure(const ModelMesh& mesh) {
  Measures result;
  for (size_t i = 0; i < mesh.indices.size(); i += 3) {
    // Triangles whose first corner has a cell are left out of all three sums.
    if (mesh.vertices[mesh.indices[i]].cell) continue;
    const Vector3 a = mesh.vertices[mesh.indices[i]].place, b = mesh.vertices[mesh.indices[i + 1]].place,
                  c = mesh.vertices[mesh.indices[i + 2]].place;
    const Vector3 facing = Cross(b - a, c - a);
    // Adds the signed block between the origin and the triangle. For a closed skin the parts
    // outside cancel, so where the origin lies doesn't matter, and faces turned inwards make the
    // sum negative.
    result.volume += Dot(a, facing);
    result.area += Length(facing);
    result.gap += facing;
  }
  return result;
}

// Lean shapes have lost their hidden faces, so they only need to look closed. Seen along a direction: the
// share of the shape in which one looks at a face from within.
float ShareSeenFromWithin(const Model& model, Detail detail, Rotation view) {
  constexpr int Side = 40;
  // The diagonal of the bounds fills the picture, so the shape fits however it is turned: a
  // diagonal of 8 metres gives 5 pixels to the metre.
  const float perMetre = Side / Length(model.bounds.Size());
  const ModelSkin skin = model.Skin(detail);
  struct Seen {
    // A depth left at this value marks a pixel that no triangle covers.
    float depth = 1e9f;
    bool isWithin = false;
  };
  std::vector<Seen> picture(Side * Side);
  for (size_t i = 0; i < skin.indices.size(); i += 3) {
    Vector3 at[3];
    Box box;
    for (int k = 0; k < 3; k++) {
      at[k] = view * (skin.corners[skin.indices[i + k]] - model.bounds.Middle()) * perMetre +
              Vector3{Side, Side, 0} * .5f;
      box.Grow(at[k]);
    }
    // The sign tells which way the triangle faces after turning; positive means that its inner
    // side is seen.
    const float area = Cross(at[1] - at[0], at[2] - at[0]).z;
    for (int y = std::max(0, int(box.low.y) + 1); y < Side && y <= box.high.y; y++)
      for (int x = std::max(0, int(box.low.x) + 1); x < Side && x <= box.high.x; x++) {
        const Vector3 point{float(x), float(y), 0};
        // Dividing by the signed area makes the weights positive inside the triangle whichever way
        // it faces. A triangle seen edge on has area 0, and its weights then fail the test below.
        const float u = Cross(at[1] - point, at[2] - point).z / area,
                    v = Cross(at[2] - point, at[0] - point).z / area;
        const float depth = u * at[0].z + v * at[1].z + (1 - u - v) * at[2].z;
        Seen& seen = picture[y * Side + x];
        // The smaller depth is nearer, so in the end each pixel knows only the side of its front
        // face.
        if (u >= 0 && v >= 0 && u + v <= 1 && depth < seen.depth) seen = {depth, area > 0};
      }
  }
  const auto covered = std::ranges::count_if(picture, [](const Seen& seen) { return seen.depth < 1e9f; });
  // A model that covers no pixel gives 0 instead of a division by zero.
  return float(std::ranges::count_if(picture, &Seen::isWithin)) / std::max(1.f, float(covered));
}

// Tells by the start of the name whether hidden faces may be gone. A wreck of such a part counts
// as closed at near detail, but as lean at the other two.
bool IsLean(const std::string& name, Detail detail) {
  const auto starts = {"body_", "turret_", "weapon_",     "addon_",   "accessory_", "movement_",
                       "mv_",   "tank_",   "helicopter_", "vehicle_", "thruster_",  "camo_"};
  return !(name.ends_with("_wreck") && detail == NearDetail) &&
         std::ranges::any_of(starts, [&](const char* start) { return name.starts_with(start); });
}

size_t TrianglesOf(const std::string& name, Detail detail) {
  return Assets::Find<Model>(name)->levels[detail].indices.size() / 3;
}
}  // namespace

TEST_CASE("Every shape wears known materials, and all but the lean ones are closed and face outwards") {
  TestGame game;
  REQUIRE(!Model::Names().empty());
  for (const std::string& name : Model::Names()) {
    CAPTURE(name);
    const Asset<Model> model = Assets::Find<Model>(name);
    REQUIRE(model);
    for (const std::string& material : model->materials)
      CHECK(Finishes::IndexIn(Finishes::All()->materials, material) >= 0);
    for (const ModelPiece& piece : model->pieces) CHECK(Assets::Find<Model>(piece.model));
    for (const Detail detail : {NearDetail, MiddleDetail, FarDetail}) {
      const ModelMesh& mesh = model->levels[detail];
      const Measures measures = Measure(mesh);
      // A level without measured triangles has nothing to check, and its gap of 0 could not be
      // less than 0.
      if (measures.area == 0) continue;
      if (!IsLean(name, detail)) {
        // The limit goes with the area, so that rounding weighs the same in small and in large
        // shapes.
        CHECK(Length(measures.gap) < measures.area * 1e-3);
        CHECK(measures.volume > 0);
      }
      CHECK(std::ranges::all_of(
          mesh.vertices, [](const MeshVertex& one) { return std::fabs(Length(one.normal) - 1) < .01f; }));
    }
  }
}

TEST_CASE("Neither a door nor a plate that leaves only a rim darkens the whole wall behind it") {
  const auto plate = [](vec2 low, vec2 high, float z) {
    // Both triangles run counterclockwise when seen from positive z, in line with the normals set
    // below.
    ShapeTriangle lower{{{low, z}, {high.x, low.y, z}, {high, z}}},
        upper{{{low, z}, {high, z}, {low.x, high.y, z}}};
    for (ShapeTriangle* half : {&lower, &upper}) std::ranges::fill(half->normal, vec3(0, 0, 1));
    return ShapeTriangles{lower, upper};
  };
  // A small door, and a plate that leaves .2 of the wall free all round; both hang .05 in front of
  // it.
  for (const ShapeTriangles& before :
       {plate({4, .2f}, {4.8f, 1}, .05f), plate({-5.8f, .2f}, {5.8f, 3.8f}, .05f)}) {
    ShapeTriangles shape = plate({-6, 0}, {6, 4}, 0);
    shape.insert(shape.end(), before.begin(), before.end());
    AddBroadShade(shape, {.reach = 4, .longestEdge = 0});
    // The wall went in first, so its two triangles are still the first two.
    for (int half : {0, 1})
      for (const float light : shape[half].light) CHECK(light > .4f);
  }
}

TEST_CASE("Numerals and stripes lie in the layer in which shaders look for them") {
  TestGame game;
  CHECK(Finishes::All()->surfaces.front().name == "digits");
}

TEST_CASE("No hole is seen where a part of a robot has lost its hidden faces") {
  // From afar, plates on a hull go without their rims.
  constexpr float MostOpen[DetailCount] = {.01f, .1f, .1f};
  TestGame game;
  for (const std::string& name : Model::Names()) {
    const Asset<Model> model = Assets::Find<Model>(name);
    for (const Detail detail : {NearDetail, MiddleDetail, FarDetail}) {
      if (!IsLean(name, detail)) continue;
      float open = 0;
      // The average of four views, two from above and two from below, from different sides.
      for (const Vector3 angles : {Vector3{31, 37, 0}, {-33, 52, 0}, {29, 214, 0}, {-38, 229, 0}})
        open += ShareSeenFromWithin(*model, detail, Euler(angles)) / 4;
      INFO(name, " at level ", detail);
      CHECK(open < MostOpen[detail]);
    }
  }
}

TEST_CASE("Parts of robots keep to their triangle budget") {
  struct Budget {
    std::string start;
    size_t most[DetailCount];
    size_t middleOfWreck;
  };
  // Near, middle and far, then the middle level of a wreck: a body may have 650 triangles there,
  // but its wreck 1500. Parts with other name starts have no budget.
  const Budget budgets[] = {{"body_", {2200, 650, 440}, 1500},     {"turret_", {1100, 400, 160}, 800},
                            {"movement_", {1800, 900, 360}, 1800}, {"weapon_", {900, 260, 130}, 600},
                            {"addon_", {900, 260, 130}, 600},      {"accessory_", {900, 600, 160}, 600}};
  TestGame game;
  for (const std::string& name : Model::Names())
    for (const Budget& budget : budgets)
      for (const Detail detail : {NearDetail, MiddleDetail, FarDetail}) {
        CAPTURE(name);
        CAPTURE(detail);
        const size_t most =
            detail == MiddleDetail && name.ends_with("_wreck") ? budget.middleOfWreck : budget.most[detail];
        if (name.starts_with(budget.start)) CHECK(TrianglesOf(name, detail) <= most);
      }
}

TEST_CASE("The fixed part and the pieces at their places make up the whole") {
  TestGame game;
  for (const std::string name : {"movement_legs", "addon_claw", "weapon_minigun", "addon_extra_turret"}) {
    CAPTURE(name);
    const Asset<Model> whole = Assets::Find<Model>(name);
    REQUIRE(!whole->pieces.empty());
    Box box = Assets::Find<Model>(whole->fixedPart)->bounds;
    size_t triangles = TrianglesOf(whole->fixedPart, FarDetail);
    for (const ModelPiece& piece : whole->pieces) {
      // Corners are moved one by one, since a turned piece's bounds are not the turned bounds of
      // the piece.
      for (const Vector3 corner : Assets::Find<Model>(piece.model)->Skin(NearDetail).corners)
        box.Grow(piece.place * corner);
      triangles += TrianglesOf(piece.model, FarDetail);
    }
    CHECK(Distance(box.low, whole->bounds.low) < .01f);
    CHECK(Distance(box.high, whole->bounds.high) < .01f);
    CHECK(triangles == TrianglesOf(name, FarDetail));
  }
}

TEST_CASE("A shin hangs on its own thigh") {
  TestGame game;
  const Asset<Model> legs = Assets::Find<Model>("movement_legs");
  std::vector<int> parents;
  for (const ModelPiece& piece : legs->pieces) parents.push_back(piece.parent);
  // A parent is the index of an earlier piece, and -1 hangs on the body. Pieces 0 to 3 form one
  // chain and 4 to 7 the other, so a shin that took the wrong thigh would show here.
  CHECK(parents == std::vector{-1, 0, 1, 2, -1, 4, 5, 6, -1});
  CHECK(Distance(legs->Anchor("knee")->place.pose.position, {.7f, .96f, -.56f}) < .001f);
  CHECK(legs->Anchor("knee")->piece == 4);
  CHECK_FALSE(legs->Anchor("elbow"));
}

TEST_CASE("A deck whose corners lie under its rails is lit at every level") {
  const TestGame game;
  for (const ModelMesh& level : Assets::Find<Model>("bridge")->levels) {
    float light = 0, corners = 0;
    for (const MeshVertex& vertex : level.vertices)
      if (std::abs(vertex.place.y) < .01f && vertex.normal.y > .9f) {
        light += vertex.light / 255.f;
        corners++;
      }
    // If no corner of the deck were found, 0 / 0 would give NaN, and the check would fail rather
    // than pass unseen.
    CHECK(light / corners > .6f);
  }
}
