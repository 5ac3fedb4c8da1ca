#include "stage.h"

TEST_CASE("A template is placed whole before anything in it is created") {
  Stage stage;
  stage.Put("templates/Lamp", R"({"components": [{"Diary": {"page": "lamp:"}}], "position": [1, 0, 0]})");
  stage.Put("templates/Post", R"({
    "components": [{"Diary": {"page": "post:", "friendly": "Arm/Light"}}],
    "children": [{"name": "Arm", "position": [0, 3, 0], "children": [{"name": "Light", "from": "Lamp"}]}]
  })");
  stage.Put("templates/RedPost",
            R"({"from": "Post", "tag": "red", "change": {"Arm/Light/Diary": {"page": "red:"}}})");

  SceneObject& post = Assets::Find<Template>("RedPost")->Place({{10, 0, 0}, Euler({0, 180, 0})});
  CHECK(Diary::Read() == "post:created+red: red:created post:on red:on ");
  CHECK(Distance(post.At("Arm/Light")->Position(), {9, 3, 0}) < 1e-4f);
  CHECK(Scenes::WithTag("red").size() == 1);
  CHECK(Assets::Find<Template>("Post")->recipe.children[0].children[0].components[0].fields["page"] ==
        "lamp:");
  CHECK(Assets::Find<Template>("Nothing") == nullptr);
}

TEST_CASE("Hidden objects are created when they are first active, and found only when asked for") {
  Stage stage;
  SceneObject& outer = Scenes::Active().Add("outer");
  outer.SetActive(false);
  SceneObject& inner = outer.AddChild("inner");
  inner.Add<Diary>();
  CHECK(Diary::Read() == "");
  CHECK(inner.IsActive());
  CHECK(!inner.IsActiveInScene());
  CHECK(Scenes::AllOf<Diary>().empty());
  CHECK(Scenes::AllOf<Diary>(Which::InactiveToo).size() == 1);

  outer.SetActive(true);
  outer.SetActive(false);
  outer.SetActive(true);
  CHECK(Diary::Read() == "created on off on ");
}

TEST_CASE("Attaching keeps the place in the world, and refuses circles") {
  Stage stage;
  SceneObject& parent = Scenes::Active().Add("parent");
  parent.local = {{5, 0, 0}, Euler({0, 90, 0})};
  parent.localScale = {2, 2, 2};
  SceneObject& child = Scenes::Active().Add("child");
  child.local.position = {1, 2, 3};
  child.AttachTo(parent);
  CHECK(Distance(child.Position(), {1, 2, 3}) < 1e-4f);
  CHECK(child.WorldScale() == Vector3{1, 1, 1});
  parent.AttachTo(child);
  CHECK(parent.Parent() == nullptr);
}

TEST_CASE("The objects of a scene may refer to each other") {
  Stage stage;
  stage.Put("scenes/Pair", R"({"objects": [
    {"name": "a", "components": [{"Diary": {"page": "a:", "friendly": "/b/inner"}}]},
    {"name": "b", "children": [{"name": "inner", "components": [{"Diary": {"page": "b:", "friendly": "../../a"}}]}]}
  ]})");
  Scenes::Load("Pair", Instead);
  Game::RunFrame(0.001f);
  CHECK(Diary::Read() == "a:created+b: a:on b:created b:on ");  // nothing lies above a root but the scene
}

class Clearing : public Component {
  MEMBERS(Clearing);

 private:
  void Update() override {
    for (Diary* diary : Scenes::AllOf<Diary>()) diary->Object().Destroy();
    for (Diary* diary : Scenes::AllOf<Diary>()) diary->Object().Destroy();  // twice does no harm
  }
};
COMPONENT(Clearing);

TEST_CASE("Anything may be destroyed from within a loop") {
  Stage stage;
  SceneObject& clearing = Scenes::Active().Add("clearing");
  clearing.Add<Clearing>();
  clearing.Add<Diary>();
  const Ref<Diary> below = clearing.AddChild("below").Add<Diary>();
  const Ref<Diary> beside = Scenes::Active().Add("beside").Add<Diary>();
  Game::RunFrame(0.01f);
  CHECK((!below && !beside));
  CHECK(Scenes::AllOf<Component>(Which::InactiveToo).empty());
  Diary::Read();
}

TEST_CASE("Scenes load beside and instead, and lasting ones stay") {
  Stage stage;
  stage.Put("scenes/Menu",
            R"({"objects": [{"name": "menu", "components": [{"Diary": {"page": "menu:"}}]}]})");
  stage.Put("scenes/Garage", R"({"lasting": true, "objects": [{"name": "garage"}]})");
  stage.Put("scenes/Map", R"({"objects": [{"name": "map", "components": [{"Diary": {"page": "map:"}}]}]})");

  Scenes::Load("Menu", Instead);
  Scenes::Load("Garage", Beside);
  Game::RunFrame(0.01f);
  CHECK(Scenes::Active().name == "Menu");
  Scenes::Keep(Scenes::Active().Add("kept"));
  Diary::Read();

  Scenes::Load("Map", Instead);
  CHECK(Scenes::Named("Map") == nullptr);
  Game::RunFrame(0.01f);
  CHECK(Diary::Read() ==
        "menu:first menu:step menu:update menu:late menu:off menu:destroyed map:created map:on ");
  CHECK(Scenes::Active().name == "Map");
  CHECK(Scenes::Named("Menu") == nullptr);
  CHECK(Scenes::Named("Garage")->Roots().size() == 1);
  CHECK(Scenes::Named("Kept")->Roots().size() == 1);

  Scenes::Load("Nowhere", Instead);
  Game::RunFrame(0.01f);
  CHECK(Scenes::Active().name == "Map");
}

class Slow : public Component {
  MEMBERS(Slow);
  static constexpr bool takesLong = true;
};
COMPONENT(Slow);

TEST_CASE("A scene that loads in steps runs once it is whole, and gives way to a newer wish") {
  Stage stage;
  stage.Put("scenes/Map", R"({"objects": [
    {"name": "ground", "components": [{"Diary": {"page": "ground:"}}, {"Slow": {}}, {"Slow": {}}]},
    {"name": "match", "components": [{"Diary": {"page": "match:"}}]}]})");
  stage.Put("scenes/Menu", "{}");
  std::string loaded;
  Scenes::loaded.Subscribe(stage, [&](const Scene& scene) { loaded += scene.name; });

  Scenes::Load("Map", InSteps);
  float before = -1;
  int frames = 0;
  for (; Scenes::IsLoading(); frames++) {
    CHECK(Scenes::LoadProgress() > std::exchange(before, Scenes::LoadProgress()));
    CHECK(loaded == "");
    Game::RunFrame(0.01f);
  }
  CHECK(frames == 4);
  CHECK(loaded == "Map");
  CHECK(Diary::Read() == "ground:created ground:on match:created match:on ");

  Scenes::Load("Map", InSteps);
  for (int frame = 0; frame < 2; frame++) Game::RunFrame(0.01f);
  Scenes::Load("Menu", InSteps);
  while (Scenes::IsLoading()) Game::RunFrame(0.01f);
  CHECK(loaded == "MapMenu");
  CHECK(Scenes::AllOf<Diary>(Which::InactiveToo).empty());
}

class Litterer : public Component {
  MEMBERS(Litterer);
  int moves = 0;

 private:
  void ParentChanged() override { moves++; }
  void Destroyed() override { Scenes::Active().Add("litter"); }
};
COMPONENT(Litterer);

TEST_CASE("A scene goes whole, also when its objects place others as they go") {
  Stage stage;
  stage.Put("scenes/A", R"({"objects": [{"components": [{"Litterer": {}}]}]})");
  stage.Put("scenes/B", "{}");
  for (const char* name : {"A", "B"}) {
    Scenes::Load(name, Instead);
    Game::RunFrame(0.01f);
  }
  CHECK(!Scenes::Named("A"));
}

TEST_CASE("Children change their order, and a discarded one leaves at once") {
  Stage stage;
  SceneObject& parent = Scenes::Active().Add("parent");
  for (const char* name : {"a", "b", "c"}) parent.AddChild(name);
  const auto order = [&] {
    std::string names;
    for (const auto& child : parent.Children()) names += child->name;
    return names;
  };
  parent.At("a")->SetPlaceAmongSiblings(99);
  CHECK(order() == "bca");
  parent.At("c")->SetPlaceAmongSiblings(0);
  CHECK(order() == "cba");

  const Ref<Litterer> below = parent.At("b")->AddChild("below").Add<Litterer>();
  parent.At("b")->Discard();
  CHECK(order() == "ca");
  CHECK(below->moves == 1);
  Game::RunFrame(0.01f);
  CHECK(!below);
}

TEST_CASE("Content can mark an object as lasting") {
  Stage stage;
  stage.Put("scenes/First", R"({"objects": [
    {"name": "Gone", "components": [{"Diary": {}}]},
    {"name": "Kept", "components": [{"KeepAcrossScenes": {}}, {"Diary": {}}]}]})");
  stage.Put("scenes/Second", "{}");
  stage.Load("First");
  stage.Load("Second");
  REQUIRE(Scenes::AllOf<Diary>().size() == 1);
  CHECK(Scenes::AllOf<Diary>()[0]->Object().name == "Kept");
}
