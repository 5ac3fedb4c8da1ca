// The arm on which the camera hangs behind a robot. It gives way to roofs and walls before it meets them,
// since a camera that only gives way on contact leaps.
#pragma once
#include "base/clock.h"
#include "base/space.h"

class CameraBoom {
 public:
  // How it would stand in the open.
  struct Wish {
    Vector3 center, velocity, turret;  // of the robot
    Vector3 pivot;
    Rotation view;
    float length, sideways;
    float longest;  // looking up, it is drawn in to this
    Vector3 Back(Rotation along) const { return along * Vector3{sideways, 0, -length}; }
  };

  explicit CameraBoom(const Wish& wish);          // as if it had long stood there
  void Advance(const Wish& wish, float seconds);  // once a frame

  Pose End(Vector3 turret) const { return {turret + posRelativeToPlayer, rotationDamped}; }
  Vector3 Pivot() const { return pivot; }
  float Length() const { return length; }
  bool IsHeldShort() const { return isHeldShort; }
  bool IsHeldDown() const { return headroom < 0.8f; }  // by a roof, so that looking up it enters the robot
  // As far towards this place as the lens gets from the pivot.
  Vector3 Reachable(Vector3 place) const;

 private:
  Vector3 pivot;
  float length = 0;
  float headroom = 1;  // the share of the way from the robot's middle up to the wished pivot
  float sight = 1;     // the share of the arm from whose end the robot is seen
  bool isHeldShort = false;
  float timeLastHadCamPush = LongAgo;
  Vector3 lastAngles, turnRate;
  Vector3 posRelativeToPlayer;
  Rotation rotationDamped;

  void Trail(const Wish& wish, float seconds);
  void LowerPivot(const Wish& wish, float seconds);
  void KeepInSight(const Wish& wish, float seconds);
  float Shortening(const Wish& wish, float seconds);
};
