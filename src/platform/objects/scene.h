// The loaded scenes. There may be several beside each other; one of them is active and takes what is placed.
#pragma once
#include "base/event.h"
#include "objects/scene_object.h"

class Scene : public Trackable {
 public:
  Scene(std::string name, bool isLasting) : name(std::move(name)), isLasting(isLasting) {}
  const std::string name;
  const bool isLasting;  // stays when another scene is loaded instead
  const std::vector<std::unique_ptr<SceneObject>>& Roots() const { return roots; }
  SceneObject& Add(std::string objectName);

 private:
  friend class SceneObject;
  friend class Scenes;
  std::vector<std::unique_ptr<SceneObject>> roots;
  bool isLeaving = false;
  void TakeIn(SceneObject& object);
};

enum LoadWay {
  Instead,
  InSteps,  // instead too, but over several frames
  Beside
};

class Scenes {
 public:
  // At the end of the frame, once the old objects are gone. An unknown name is logged, and nothing changes.
  static void Load(std::string_view name, LoadWay way);
  static void Unload(Scene& scene);
  static bool IsLoading();  // in steps
  static float LoadProgress();
  static bool Exists(std::string_view name);  // in the content
  static inline Event<Scene&> loaded;

  static Scene& Active();
  static void SetActive(Scene& scene) { active = &scene; }
  static Scene* Named(std::string_view name);
  static const std::vector<std::unique_ptr<Scene>>& All() { return all; }

  static void Keep(SceneObject& object);  // for the rest of the game
  static void Move(SceneObject& object, Scene& scene);

  // Depth first, in the order in which scenes were loaded.
  template <class C>
  static std::vector<C*> AllOf(Which which = Which::Active);
  static std::vector<SceneObject*> WithTag(std::string_view tag, Which which = Which::Active);

  static void FinishFrame();  // for the frame loop: destroys, unloads, loads
  static void Clear();

 private:
  struct Wish {
    std::string name;
    LoadWay way;
  };
  static inline std::vector<std::unique_ptr<Scene>> all;
  static inline std::vector<Wish> wishes;
  static inline Ref<Scene> active;
  static Scene& Add(std::string name, bool isLasting);
  static void Fulfil(const Wish& wish);
  static void ContinueLoading();
  static void DestroyAndForget();
};

template <class C>
std::vector<C*> Scenes::AllOf(Which which) {
  std::vector<C*> found;
  for (const auto& scene : all)
    for (const auto& root : scene->Roots()) {
      const std::vector<C*> below = root->AllBelow<C>(which);
      found.insert(found.end(), below.begin(), below.end());
    }
  return found;
}
