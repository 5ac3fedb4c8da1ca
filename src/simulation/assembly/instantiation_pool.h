// Copies of parts and marks that are made while nobody minds, and used up in a fight.
#pragma once
#include <string>

class SceneObject;

class GameObjectInstantiationPool {
 public:
  static void FillPools();  // with what a change in the garage may ask for
  static void FillPool(const std::string& name, size_t max);
  // A copy that waits, else a new one: see PlacePartObject.
  static SceneObject& Instantiate(const std::string& name, SceneObject& parent);
};
