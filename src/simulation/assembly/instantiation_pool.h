// Copies of parts and marks that are made while nobody minds, and used up in a fight.
#pragma once
#include <limits>
#include <string>

class SceneObject;

class GameObjectInstantiationPool {
 public:
  // With what a change in the garage may ask for; each call makes so many copies at most.
  static void FillPools(int most = std::numeric_limits<int>::max());
  // A copy that waits, else a new one: see PlacePartObject.
  static SceneObject& Instantiate(const std::string& name, SceneObject& parent);
};
