// Where something stands, within what it is attached to. Reading a place in the world walks up the tree.
#pragma once
#include "base/space.h"

class Transform {
 public:
  Pose local;
  Vector3 localScale{1, 1, 1};

  Pose World() const;
  Vector3 Position() const { return outer ? outer->ToWorld(local.position) : local.position; }
  Rotation WorldRotation() const;
  Vector3 Ahead() const { return WorldRotation() * Forward; }
  Vector3 Above() const { return WorldRotation() * Up; }
  Vector3 Aside() const { return WorldRotation() * Right; }
  Vector3 WorldScale() const;
  Vector3 ToWorld(Vector3 localPoint) const;
  Vector3 ToLocal(Vector3 worldPoint) const;  // a direction in which the scale is 0 reads as 0

  void MoveTo(const Pose& world);
  void MoveTo(Vector3 position) { MoveTo({position, WorldRotation()}); }
  void TurnTo(Rotation rotation) { MoveTo({Position(), rotation}); }

 protected:
  void Attach(const Transform* newOuter, bool keepWorldPlace);

 private:
  const Transform* outer = nullptr;
};
