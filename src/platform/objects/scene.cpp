#include "objects/scene.h"

#include "base/content.h"
#include "base/log.h"
#include "objects/destruction.h"
#include "objects/scene_build.h"

static std::optional<SceneBuild> coming;  // in steps

SceneObject& Scene::Add(std::string objectName) {
  SceneObject& object = *roots.emplace_back(std::make_unique<SceneObject>(std::move(objectName)));
  object.scene = this;
  object.RefreshActive();
  return object;
}

void Scene::TakeIn(SceneObject& object) {
  const bool hadParent = object.parent != nullptr;
  roots.push_back(object.TakeOut());
  object.scene = this;
  object.Attach(nullptr, true);
  if (hadParent) object.TellParentChanged();
  object.RefreshActive();
}

void Scenes::Load(std::string_view name, LoadWay way) {
  wishes.push_back({std::string(name), way});
}

bool Scenes::Exists(std::string_view name) {
  return Content::All().Find(Text("scenes/", name)).has_value();
}

void Scenes::Unload(Scene& scene) {
  scene.isLeaving = true;
}

Scene& Scenes::Add(std::string name, bool isLasting) {
  return *all.emplace_back(std::make_unique<Scene>(std::move(name), isLasting));
}

Scene& Scenes::Active() {
  if (!active) active = all.empty() ? Add("Empty", false) : *all.back();
  return *active;
}

Scene* Scenes::Named(std::string_view name) {
  const auto found = std::ranges::find_if(all, [&](const auto& scene) { return scene->name == name; });
  return found == all.end() ? nullptr : found->get();
}

void Scenes::Keep(SceneObject& object) {
  constexpr const char* Kept = "Kept";
  Scene* kept = Named(Kept);
  Move(object, kept ? *kept : Add(Kept, true));
}

void Scenes::Move(SceneObject& object, Scene& scene) {
  scene.TakeIn(object);
}

std::vector<SceneObject*> Scenes::WithTag(std::string_view tag, Which which) {
  std::vector<SceneObject*> found;
  for (const auto& scene : all)
    for (const auto& root : scene->Roots())
      root->Walk(which, [&](SceneObject& object) {
        if (object.tag == tag) found.push_back(&object);
        return false;
      });
  return found;
}

bool Scenes::IsLoading() {
  return coming || std::ranges::count(wishes, InSteps, &Wish::way) > 0;
}

float Scenes::LoadProgress() {
  return coming ? coming->Progress() : 0;
}

void Scenes::FinishFrame() {
  DestroyAndForget();
  if (coming) ContinueLoading();
  for (const Wish& wish : std::exchange(wishes, {})) Fulfil(wish);
}

void Scenes::DestroyAndForget() {
  // What is destroyed may still place things, and those must not keep a leaving scene alive.
  for (bool isAnyLeaving = true; isAnyLeaving;) {
    for (const auto& scene : all)
      if (scene->isLeaving)
        for (auto root = scene->roots.rbegin(); root != scene->roots.rend(); ++root) (*root)->Destroy();
    Destruction::Run();
    std::erase_if(all, [](const auto& scene) { return scene->isLeaving && scene->roots.empty(); });
    isAnyLeaving = std::ranges::any_of(all, [](const auto& scene) { return scene->isLeaving; });
  }
}

void Scenes::Fulfil(const Wish& wish) {
  SceneRecipe recipe;
  if (!Content::Read("scenes/" + wish.name, recipe)) return Log::Error("there is no scene ", wish.name);
  if (wish.way != Beside) {
    coming.reset();
    for (const auto& scene : all)
      if (!scene->isLasting) Unload(*scene);
    DestroyAndForget();
  }
  Scene& scene = Add(wish.name, recipe.lasting);
  if (wish.way != Beside || !active) active = scene;
  SceneBuild build(std::move(recipe), scene);
  if (wish.way == InSteps) {
    coming = std::move(build);
    return;
  }
  while (!build.Continue()) continue;
  loaded.Raise(scene);
}

void Scenes::ContinueLoading() {
  if (!coming->Continue()) return;
  const Ref<Scene> scene = coming->scene;
  coming.reset();
  if (scene) loaded.Raise(*scene);
}

void Scenes::Clear() {
  coming.reset();
  wishes.clear();
  while (!all.empty()) {
    for (const auto& scene : all) Unload(*scene);
    DestroyAndForget();
  }
}
