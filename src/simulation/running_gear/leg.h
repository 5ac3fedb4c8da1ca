// The pieces of one leg: a thigh on the anchor `hip_N`, a shin on its knee, and perhaps a foot on that one's
// ankle. The last of them has the anchor `sole`.
#pragma once
#include <optional>

#include "objects/scene_object.h"

class Visual;

class Leg {
 public:
  static std::optional<Leg> Of(Visual& shape, int number);
  Vector3 SolePosition() const;  // in the world, as it stands now
  SceneObject& Sole() const { return *sole; }
  SceneObject& Thigh() const { return *thigh; }
  SceneObject& Shin() const { return *shin; }
  void AddRagdollParts(int number) const;   // its number among the robot's
  void HingeToes(SceneObject& root) const;  // of a foot that has some, on the anchor `toes`
  void Reach(const Pose& sole);             // in the world

 private:
  Ref<SceneObject> thigh, shin, foot, sole;
  Pose thighAtRest, shinAtRest;

  bool IsPiston() const;
  void Slide(Vector3 ankle);
};
