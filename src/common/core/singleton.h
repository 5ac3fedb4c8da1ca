// For a component of which the game needs one: the one in the open scenes, or a new one that lasts.
#pragma once
#include "objects/scene.h"

template <class C>
C& Singleton() {
  static Ref<C> instance;
  if (instance) return *instance;
  const std::vector<C*> present = Scenes::AllOf<C>();
  if (!present.empty()) return *(instance = present.front());
  SceneObject& object = Scenes::Active().Add(C::ClassName);
  Scenes::Keep(object);
  return *(instance = &object.Add<C>());
}
