#include "objects/template.h"

#include <set>

#include "base/content.h"
#include "base/log.h"
#include "objects/scene.h"

void Assets::DropUnused() {
  // One that goes may have been the last to hold others.
  while (std::erase_if(loaded, [](const auto& entry) { return entry.second.use_count() == 1; })) continue;
}

std::shared_ptr<const void> Assets::Find(const Key& key,
                                         std::shared_ptr<const void> (*load)(const std::string&)) {
  if (const auto found = loaded.find(key); found != loaded.end()) return found->second;
  std::shared_ptr<const void> asset = load(key.second);
  if (asset) loaded[key] = asset;
  return asset;
}

void Assets::FinishFrame() {
  if (wanted.empty()) return;
  const std::function<void()> load = std::move(wanted.front());
  wanted.erase(wanted.begin());
  load();
}

Asset<Template> Template::Load(const std::string& name) {
  static std::set<std::string> beingRead;
  static bool isCircle = false;
  if (beingRead.empty()) isCircle = false;
  if (!beingRead.insert(name).second) {
    isCircle = true;
    return nullptr;
  }
  auto made = std::make_shared<Template>();
  made->name = name;
  const bool isThere =
      Content::Read("templates/" + name, made->recipe) || Content::Read("layouts/" + name, made->recipe);
  beingRead.erase(name);
  if (isCircle) Log::Error("the template ", name, " is made from itself");
  if (!isThere || isCircle) return nullptr;
  if (made->recipe.name.empty()) made->recipe.name = name.substr(name.rfind('/') + 1);
  return made;
}

SceneObject& Template::Place(const Pose& pose, const Prepare& prepare) const {
  SceneObject& object = Scenes::Active().Add(recipe.name);
  recipe.AddParts(object);
  object.local = pose;
  return Finish(object, prepare);
}

SceneObject& Template::PlaceUnder(SceneObject& parent, const Prepare& prepare) const {
  SceneObject& object = parent.AddChild(recipe.name);
  recipe.AddParts(object);
  return Finish(object, prepare);
}

SceneObject& Template::Finish(SceneObject& object, const Prepare& prepare) const {
  recipe.FillFields(object);
  if (prepare) prepare(object);
  recipe.Activate(object);
  return object;
}
