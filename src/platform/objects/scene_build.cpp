#include "objects/scene_build.h"

// Each step is taken for all in turn, since the objects of a scene may refer to each other.
SceneBuild::SceneBuild(SceneRecipe wanted, Scene& scene) : scene(scene), recipe(std::move(wanted)) {
  for (const ObjectRecipe& object : recipe.objects) roots.emplace_back(scene.Add(object.name));
  for (size_t i = 0; i < roots.size(); i++) recipe.objects[i].AddParts(*roots[i]);
  for (size_t i = 0; i < roots.size(); i++) recipe.objects[i].FillFields(*roots[i]);
  for (const Ref<SceneObject>& root : roots)
    for (const Component* component : root->AllBelow<Component>(Which::InactiveToo))
      allSteps += component->Type().takesLong;
}

bool SceneBuild::Continue() {
  for (; nextRoot < roots.size(); nextRoot++) {
    SceneObject* root = roots[nextRoot];
    if (!root || !recipe.objects[nextRoot].active) continue;
    if (!std::exchange(root->isActive, true)) root->SpreadActive(true, components);
    if (!CreateComponents()) return false;
    for (const Ref<Component>& component : std::exchange(components, {}))
      if (component) component->Settle();
    nextComponent = 0;
  }
  return true;
}

bool SceneBuild::CreateComponents() {
  while (nextComponent < components.size()) {
    Component* component = components[nextComponent++];
    if (!component) continue;
    component->CreateOnce();
    if (!component->Type().takesLong) continue;
    steps++;
    return false;
  }
  return true;
}
