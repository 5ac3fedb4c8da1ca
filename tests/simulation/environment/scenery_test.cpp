#include <doctest/doctest.h>

#include "core/editor_only.h"
#include "environment/map_scene.h"
#include "environment/material_optimizer.h"
#include "environment/play_mode_helper.h"
#include "environment/scene_lut.h"
#include "objects/scene.h"
#include "physics/cast.h"
#include "physics/collider.h"
#include "picture/camera.h"
#include "picture/display.h"
#include "picture/ground.h"
#include "picture/visual.h"
#include "robot/player.h"
#include "support/pictures.h"
#include "support/test_match.h"
#include "tuning/game_settings.h"
#include "tuning/map_settings.h"

TEST_CASE("a lift takes a robot up to the roofs, and comes back") {
  OfflineMatch match({.map = "MarsBase"});
  Player& own = SpawnIn(match);
  const SceneObject* lift = nullptr;
  for (const auto& root : Scenes::Active().Roots())
    if (root->name == "Roof lift") lift = root.get();
  REQUIRE(lift);
  const auto height = [&] { return lift->Position().y; };
  REQUIRE(match.RunUntil([&] { return height() < 0.1f; }, 20));
  PutAt(own, {lift->Position() + Up * 1.2f});
  REQUIRE(match.RunUntil([&] { return height() > 4.3f; }, 20));
  match.Run(0.5f);
  CHECK(own.Object().Position().y > 4.4f);
  CHECK(Length(OnPlane(own.Object().Position() - lift->Position(), Up)) < 2);
  CHECK(match.RunUntil([&] { return height() < 0.1f; }, 20));
}

TEST_CASE("turbines turn at speeds of their own, and a star faces who looks at it") {
  TestGame game;
  game.Put(
      "scenes/Hill",
      R"({"objects": [{"name": "Calm", "from": "Turbine", "turns": 0.5}, {"name": "Windy", "from": "Turbine"},
    {"name": "Eye", "position": [0, 0, -50], "Camera": {}}, {"name": "Star", "position": [90, 0, -50], "SunStarGlowLookAt": {}}]})");
  game.Load("Hill");
  game.Run(1);
  SceneObject& calm = *Scenes::Active().Roots().front();
  const auto turned = [&](const char* name) { return Angle(calm.At(name)->local.rotation, Rotation()); };
  CHECK(turned("/Windy/Rotor") == doctest::Approx(360 / 7.f).epsilon(0.05));
  CHECK(turned("/Calm/Rotor") == doctest::Approx(180 / 7.f).epsilon(0.05));
  CHECK(Distance(calm.At("/Star")->Ahead(), -Right) < 0.001f);
}

TEST_CASE("scenery that never moves becomes one mesh for each look, where it stood") {
  TestGame game;
  game.Put(
      "scenes/Row",
      R"({"objects": [{"name": "Row", "position": [9, 0, 0], "scale": [2, 2, 2], "TavikStaticBatch": {}, "children": [
    {"position": [0, 0, 0], "MeshVisual": {"mesh": "Quad", "material": "Glow"}},
    {"position": [5, 0, 0], "MeshVisual": {"mesh": "Quad", "material": "Glow"}},
    {"position": [7, 0, 0], "MeshVisual": {"mesh": "Quad", "material": "Glow", "values": {"color": "#ff0000"}}}]}]})");
  game.Load("Row");
  game.Run(game.frameTime * 2);
  std::vector<Vector3> middles;
  for (const MeshVisual* visual : Scenes::AllOf<MeshVisual>())
    if (visual->IsEnabled()) middles.push_back(visual->Object().ToWorld(visual->mesh->Bounds().Middle()));
  REQUIRE(middles.size() == 2);
  CHECK(Distance(middles[0], {14, 0, 0}) < 0.001f);
  CHECK(Distance(middles[1], {23, 0, 0}) < 0.001f);
}

TEST_CASE("the figures that show a map's scale are one mesh, which comes and goes with their switch") {
  OfflineMatch match({.map = "NEWMARS"});
  SceneObject& figures = Scenes::AllOf<EditorOnly>(Which::InactiveToo).front()->Object();
  const auto shown = [&] {
    return std::ranges::count_if(figures.AllBelow<MeshVisual>(),
                                 [](const MeshVisual* visual) { return visual->IsEnabled(); });
  };
  for (int turn = 0; turn < 2; turn++) {
    CHECK(shown() == 0);
    figures.SetActive(true);
    match.Run(0.1f);
    CHECK(shown() == 1);
    figures.SetActive(false);
  }
  CHECK(shown() == 0);
}

TEST_CASE("renderers that ask for the same look come to share its material") {
  TestGame game;
  const Asset<Material> glow = Assets::Find<Material>("Glow");
  const MaterialOptimizer::Properties red{{"color", Color{1, 0, 0}}}, blue{{"color", Color{0, 0, 1}}};
  std::vector<Ref<MeshVisual>> renderers;
  for (const auto& look : {red, red, blue}) {
    renderers.push_back(Scenes::Active().Add("Spot").Add<MeshVisual>());
    MaterialOptimizer::SetMaterialOnRendererDelayed(*renderers.back(), glow, look, {});
    CHECK(renderers.back()->material == glow);
  }
  game.Run(0.2f);
  CHECK(renderers[0]->material != glow);
  CHECK(renderers[0]->material == renderers[1]->material);
  CHECK(renderers[0]->material != renderers[2]->material);
}

TEST_CASE("a blast door keeps a robot out, lifts who stands on it, and lets others in once it is open") {
  OfflineMatch match({.map = "MarsBase"});
  Player& own = SpawnIn(match);
  const SceneObject* door = nullptr;
  for (const auto& root : Scenes::Active().Roots())
    if (root->name == "Blast door") door = root.get();
  REQUIRE(door);
  const auto isOpen = [&] { return door->Position().y < 0.2f; };
  const auto isClosed = [&] { return door->Position().y > 5; };
  const auto blocks = [&] {
    const Vector3 before = OnPlane(door->ToWorld({3, 0, 5}), Up) + Up * 2;
    return CastRay({before, -door->Ahead()}, 10).has_value();
  };
  REQUIRE(match.RunUntil(isClosed, 30));
  match.Run(0.1f);
  CHECK(blocks());
  REQUIRE(match.RunUntil(isOpen, 30));
  match.Run(0.1f);
  CHECK(!blocks());
  PutAt(own, {door->Position() + Up * 1.2f});
  REQUIRE(match.RunUntil(isClosed, 30));
  match.Run(2);
  CHECK(own.IsAlive());
  CHECK(Distance(own.Object().Position(), door->Position()) < 12);
}

TEST_CASE("walls of light shimmer while somebody plays, and else look the same at any time") {
  TestGame game;
  const TestDisplay display(96, 54);
  game.Put("scenes/Wall", R"({"objects": [{"Camera": {"background": "#000000"}}, {"PlayModeHelper": {}},
    {"position": [0, 0, 5], "scale": [8, 8, 1], "MeshVisual": {"mesh": "Quad", "material": "Fence", "values": {"stripes": 1}}}]})");
  game.Load("Wall");
  for (const bool isPlaying : {false, true}) {
    PlayModeHelper::isPlaying = isPlaying;
    game.Run(0.1f);
    const Snapshot first = Display::Read();
    game.Run(0.9f);
    CHECK((ShareThatDiffers(Display::Read(), first) > 0.02f) == isPlaying);
  }
}

TEST_CASE("the field's edge shows near it only, and the operator's fog holds at once") {
  TestGame game;
  const TestDisplay display(64, 36);
  StartMatch(game, {.map = "NEWMARS"});
  const auto shownWalls = [] {
    int shown = 0;
    for (const auto& root : Scenes::Active().Roots())
      for (const MeshVisual* visual : root->AllBelow<MeshVisual>())
        shown += visual->IsEnabled() && visual->Object().Find<BoxCollider>();
    return shown;
  };
  game.Run(0.5f);
  CHECK(shownWalls() == 0);
  Player& own = SpawnIn(game);
  game.Run(0.5f);
  CHECK(shownWalls() == 0);
  // Also high up, and to a pilot who has come down elsewhere and returns.
  const float edge = MapScene::Current()->Limits().high.x;
  for (const auto& [inward, height] : {std::pair(12, 1), {12, 400}, {200, 1}, {12, 1}}) {
    CAPTURE(height);
    const Vector3 place{edge - float(inward), 0, 0};
    PutAt(own, {place + Up * (Ground::At(place)->height + float(height))});
    game.Run(0.5f);
    CHECK(shownWalls() == (inward == 12));
  }

  MapInfo& row = *std::ranges::find(GameSettings::Maps().allMapInfo.mapInfo, "NEWMARS", &MapInfo::sceneName);
  row.fogFakeColorDistance = 50;
  row.fogHeightFactor = 0.5f;
  SceneLUT::Instance->heightFogMultiplier = 0.5f;
  game.Run(0.1f);
  CHECK(Camera::Main()->Light().haze == doctest::Approx(1 / 50.f));
  CHECK(Camera::Main()->Light().fog.mist.x == doctest::Approx(0.25f));
}
