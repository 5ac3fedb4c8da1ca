#include "environment/scene_object_updater.h"

#include <doctest/doctest.h>

#include "chat/player_chat.h"
#include "environment/destructible_object.h"
#include "environment/destructible_objects.h"
#include "network/web/web.h"
#include "objects/scene.h"
#include "physics/cast.h"
#include "physics/collider.h"
#include "picture/camera.h"
#include "picture/display.h"
#include "picture/visual.h"
#include "robot/player.h"
#include "support/pictures.h"
#include "support/test_match.h"

TEST_CASE("a mark that the backend adds lies on the ground until it is taken away again") {
  OfflineMatch match({.map = "NEWMARS"});
  const TestDisplay display(64, 64);
  SceneObject& eye = Scenes::Active().Add("Eye");
  eye.Add<Camera>([](Camera& camera) {
    camera.depth = 1000;
    camera.fieldOfView = 10;
  });
  eye.MoveTo({{30, 80, 0}, About(Right, 90)});
  const auto brightnessWith = [&](const std::string& objects) {
    SceneObjectUpdater::Instance->UpdateScene(Text(R"({"objects": [)", objects, "]}"));
    match.Run(0.5f);
    return int(Display::Read().At(32, 32).r);
  };
  const int bare = brightnessWith("");
  CHECK(brightnessWith(R"({"name": "Burn", "prefab": "props/burn", "pos": {"x": 30}})") < bare - 20);
  CHECK(brightnessWith("") == doctest::Approx(bare).epsilon(0.05));
}

TEST_CASE("the master's order puts up what the backend adds to the map, and a damaged reply takes nothing") {
  OfflineMatch match({.map = "NEWMARS"});
  std::string answer, askedFor;
  Web::standIn = [&](const WebRequest& request) {
    if (!request.address.ends_with("get_scene_objects.php")) return WebAnswer{"", "", 200};
    askedFor = request.Field("map");
    return WebAnswer{answer, "", 200};
  };
  const auto order = [&](const std::string& objects) {
    answer = objects;
    match.Run(10);  // a second order in less is ignored
    Player::LocalPlayer->Object().Find<PlayerChat>()->RpcUpdateServerData();
    match.AwaitAnswers();
    match.Run(0.2f);
    return Scenes::AllOf<ObjectInScene>().size();
  };
  const char* place = R"("pos": {"x": 30, "y": 90, "z": 0}, "rot": {"x": 0, "y": 90, "z": 0},
                         "localScale": {"x": 2, "y": 2, "z": 2})";
  const std::string hole = Text(R"({"name": "Hole", "prefab": "bullet_hole", )", place, "}");
  const std::string block = Text(
      R"({"name": "Block", "mats": ["Matte", "none", "Glow"], "meshName": "props/crate", "meshCollider": true,
               "boxCollider": {"x": 3, "y": 3, "z": 3}, )",
      place, "}");
  const std::string bare = Text(R"({"name": "Bare", "boxCollider": {"x": 3, "y": 3, "z": 3}, )", place, "}");
  const std::string unknown = Text(R"({"name": "None", "prefab": "no_such_thing", )", place, "}");

  CHECK(order(Text(R"({"objects": [)", Join({hole, block, bare, unknown}, ","), "]}")) == 3);
  CHECK(askedFor == "NEWMARS");
  const auto named = [](const char* name) { return Scenes::Active().Roots().front()->At(Text("/", name)); };
  CHECK(Distance(named("Hole")->Position(), {30, 90, 0}) < 0.01f);
  CHECK(named("Hole")->localScale == Vector3{2, 2, 2});
  CHECK(named("Block")->AllBelow<Collider>().size() == 2);
  const auto layers = named("Block")->AllBelow<MeshVisual>();
  CHECK(std::ranges::count_if(layers, [](const auto* one) { return one->mesh && one->material; }) == 2);
  CHECK_FALSE(named("Bare")->Find<Collider>());
  const auto hit = CastRay({{30, 120, 0}, -Up}, 50);
  REQUIRE(hit);
  CHECK(hit->point.y == doctest::Approx(93).epsilon(0.001));

  const std::string crate = Text(R"({"name": "Crate", "prefab": "props/crate", )", place, "}");
  const size_t own = DestructibleObjects::Instance->GetDestructibleObjectsArray().size();
  for (const int crates : {2, 3}) {
    if (SceneObject* old = named("Crate")) old->Find<DestructibleObject>()->GotHit(1000);
    CHECK(order(Text(R"({"objects": [)", Join(std::vector<std::string>(crates, crate), ","), "]}")) ==
          size_t(crates));
    CHECK(DestructibleObjects::Instance->GetDestructibleObjectsArray().size() == own + crates);
  }
  CHECK(order("<html>busy</html>") == 3);
  const std::string endless = Text(R"({"objects": [)", Join(std::vector<std::string>(1001, "{}"), ","), "]}");
  for (const char* damaged :
       {R"({"objects": [{"name": "Cut")", R"({"objects": 3})", R"({"objects": [3]})",
        R"({"objects": [{"pos": "there"}]})", R"({"objects": [{"pos": {"x": 1e30}}]})", endless.c_str()}) {
    SceneObjectUpdater::Instance->UpdateScene(damaged);
    match.Run(0.1f);
    CHECK_MESSAGE(Scenes::AllOf<ObjectInScene>().size() == 3, std::string_view(damaged).substr(0, 40));
  }
  CHECK(order(R"({"objects": []})") == 0);
}
