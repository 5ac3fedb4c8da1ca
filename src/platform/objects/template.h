// Objects that are placed by name, and everything else that is loaded by name and shared.
#pragma once
#include <map>
#include <memory>
#include <string>
#include <typeindex>

#include "base/text.h"
#include "objects/object_recipe.h"
#include "objects/scene_object.h"

template <class T>
using Asset = std::shared_ptr<const T>;

template <class T>
struct AssetRequest {
  bool isDone = false;
  Asset<T> asset;
};

// A kind of asset has a static Asset<T> Load(name), which gives none where there is no such thing.
class Assets {
 public:
  template <class T>
  static Asset<T> Find(const std::string& name) {
    const auto load = [](const std::string& wantedName) -> std::shared_ptr<const void> {
      return T::Load(wantedName);
    };
    return std::static_pointer_cast<const T>(Find({typeid(T), name}, load));
  }
  // One is loaded at the end of each frame, so that many of them don't make the game stutter.
  template <class T>
  static std::shared_ptr<const AssetRequest<T>> FindLater(const std::string& name) {
    const auto request = std::make_shared<AssetRequest<T>>();
    wanted.push_back([request, name] { *request = {true, Find<T>(name)}; });
    return request;
  }
  static void DropUnused();   // what nobody else holds
  static void FinishFrame();  // for the frame loop

 private:
  using Key = std::pair<std::type_index, std::string>;
  static inline std::map<Key, std::shared_ptr<const void>> loaded;
  static inline std::vector<std::function<void()>> wanted;
  static std::shared_ptr<const void> Find(const Key& key,
                                          std::shared_ptr<const void> (*load)(const std::string&));
};

// Named by its file below content/templates/ or content/layouts/.
class Template {
 public:
  static Asset<Template> Load(const std::string& name);
  // Sees the whole copy with its fields filled, before anything in it is created.
  using Prepare = std::function<void(SceneObject&)>;
  SceneObject& Place(const Pose& pose, const Prepare& prepare = {}) const;  // in the active scene
  SceneObject& PlaceUnder(SceneObject& parent, const Prepare& prepare = {}) const;

  std::string name;  // as it is loaded by
  ObjectRecipe recipe;

 private:
  SceneObject& Finish(SceneObject& object, const Prepare& prepare) const;
};

// A field may hold an asset; in content it is the name.
template <class T>
void ReadJson(const Json& json, Asset<T>& asset, JsonNotes& notes) {
  std::string name;
  ReadJson(json, name, notes);
  asset = name.empty() ? nullptr : Assets::Find<T>(name);
  if (!asset && !name.empty()) notes.Add(Text("is not there: \"", name, "\""));
}

// What a field holds is content, no value to keep.
template <class T>
Json WriteJson(const Asset<T>&) {
  return nullptr;
}
