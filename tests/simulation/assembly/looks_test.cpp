#include <doctest/doctest.h>

#include "catalogue/body.h"
#include "catalogue/player_customizables.h"
#include "objects/scene.h"
#include "picture/model.h"
#include "player/team_score.h"
#include "support/part_looks.h"
#include "support/test_robots.h"

TEST_CASE("the showroom's robots, and every body with what it comes with, keep to the triangle budget") {
  TestGame game;
  game.Load("showroom");
  for (const PlayerCustomizable* body : PlayerCustomizables::All(CustomizationType::Body))
    PlaceRobot({.bodyType = BodyType(body->customizationID)});
  game.Run(game.frameTime);
  REQUIRE(Scenes::AllOf<Player>().size() == 20 + 17);
  for (Player* robot : Scenes::AllOf<Player>())
    for (const Detail detail : {NearDetail, MiddleDetail, FarDetail}) {
      INFO(robot->body->objectPrefab, " at level ", detail);
      CHECK(TrianglesOf(*robot, detail) <= TriangleBudget[detail]);
    }
}

TEST_CASE("no two parts of a kind look the same at 40 m") {
  struct Row {
    LookKind kind;
    int team;
    size_t count;
    int fewestPixels;
  };
  const Row rows[] = {{LookKind::Weapons, HumanTeam, 36, 70},     {LookKind::Weapons, AlienTeam, 36, 70},
                      {LookKind::Addons, HumanTeam, 29, 60},      {LookKind::Bodies, HumanTeam, 17, 300},
                      {LookKind::Movements, HumanTeam, 17, 200},  {LookKind::Turrets, HumanTeam, 9, 110},
                      {LookKind::Accessories, HumanTeam, 20, 25}, {LookKind::Camos, HumanTeam, 28, 180}};
  PartLooks studio;
  for (const Row& row : rows) {
    const std::vector<PartLook> looks = studio.Of(row.kind, row.team);
    REQUIRE(looks.size() == row.count);
    const LookPair nearest = MostAlikeFirst(looks).front();
    INFO(nearest.one, " and ", nearest.other);
    CHECK(nearest.pixels >= row.fewestPixels);
  }
}

TEST_CASE("nothing of a body stands in the way of a turning barrel") {
  constexpr float BelowBarrel = 0.17f, Reach = 2;
  TestGame game;
  for (const PlayerCustomizable* body : PlayerCustomizables::All(CustomizationType::Body)) {
    const Asset<Model> model = Assets::Find<Model>(body->objectPrefab);
    const Vector3 turret = model->Anchor("turret")->place.pose.position;
    float highest = 0;
    for (const Vector3 corner : model->Skin(NearDetail).corners)
      if (std::hypot(corner.x - turret.x, corner.z - turret.z) < Reach)
        highest = std::max(highest, corner.y - turret.y);
    INFO(body->objectPrefab);
    CHECK(highest < BelowBarrel);
  }
}
