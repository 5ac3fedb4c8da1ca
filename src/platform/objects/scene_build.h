// The way of a scene's objects from their recipes into the game.
#pragma once
#include "objects/object_recipe.h"
#include "objects/scene.h"

class SceneBuild {
 public:
  SceneBuild(SceneRecipe recipe, Scene& scene);  // they stand there, hidden
  bool Continue();  // as far as a component that takes long to create; says whether all are there
  float Progress() const { return static_cast<float>(steps) / static_cast<float>(allSteps); }

  Ref<Scene> scene;

 private:
  SceneRecipe recipe;
  std::vector<Ref<SceneObject>> roots;
  size_t nextRoot = 0, nextComponent = 0;
  std::vector<Ref<Component>> components;  // of the root that is being shown
  int steps = 1, allSteps = 2;

  bool CreateComponents();
};
