#include <doctest/doctest.h>

#include "picture/finishes.h"
#include "picture/model.h"
#include "support/test_game.h"

namespace {
struct Measures {
  double volume = 0, area = 0;
  Vector3 gap;  // the areas of a closed skin cancel out, however its edges are split
};

Measures Measure(const ModelMesh& mesh) {
  Measures result;
  for (size_t i = 0; i < mesh.indices.size(); i += 3) {
    if (mesh.vertices[mesh.indices[i]].cell) continue;
    const Vector3 a = mesh.vertices[mesh.indices[i]].place, b = mesh.vertices[mesh.indices[i + 1]].place,
                  c = mesh.vertices[mesh.indices[i + 2]].place;
    const Vector3 facing = Cross(b - a, c - a);
    result.volume += Dot(a, facing);
    result.area += Length(facing);
    result.gap += facing;
  }
  return result;
}

size_t TrianglesOf(const std::string& name, Detail detail) {
  return Assets::Find<Model>(name)->levels[detail].indices.size() / 3;
}
}  // namespace

TEST_CASE("Every shape is closed, faces outwards and wears known materials") {
  TestGame game;
  REQUIRE(!Model::Names().empty());
  for (const std::string& name : Model::Names()) {
    CAPTURE(name);
    const Asset<Model> model = Assets::Find<Model>(name);
    REQUIRE(model);
    for (const std::string& material : model->materials)
      CHECK(Finishes::IndexIn(Finishes::All()->materials, material) >= 0);
    for (const ModelPiece& piece : model->pieces) CHECK(Assets::Find<Model>(piece.model));
    for (const ModelMesh& mesh : model->levels) {
      const Measures measures = Measure(mesh);
      if (measures.area == 0) continue;
      CHECK(Length(measures.gap) < measures.area * 1e-3);
      CHECK(measures.volume > 0);
      CHECK(std::ranges::all_of(
          mesh.vertices, [](const MeshVertex& one) { return std::fabs(Length(one.normal) - 1) < .01f; }));
    }
  }
}

TEST_CASE("Parts of robots keep to their triangle budget") {
  struct Budget {
    std::string start;
    size_t most[DetailCount];
  };
  const Budget budgets[] = {{"body_", {2500, 1500, 500}},     {"turret_", {1200, 800, 240}},
                            {"movement_", {1800, 1800, 480}}, {"weapon_", {900, 600, 140}},
                            {"addon_", {900, 600, 160}},      {"accessory_", {900, 600, 160}}};
  TestGame game;
  for (const std::string& name : Model::Names())
    for (const Budget& budget : budgets)
      for (const Detail detail : {NearDetail, MiddleDetail, FarDetail}) {
        CAPTURE(name);
        CAPTURE(detail);
        if (name.starts_with(budget.start)) CHECK(TrianglesOf(name, detail) <= budget.most[detail]);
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
  CHECK(parents == std::vector{-1, 0, 1, -1, 3, 4, -1});
  CHECK(Distance(legs->Anchor("knee")->place.pose.position, {.7f, .96f, -.56f}) < .001f);
  CHECK(legs->Anchor("knee")->piece == 3);
  CHECK_FALSE(legs->Anchor("elbow"));
}
