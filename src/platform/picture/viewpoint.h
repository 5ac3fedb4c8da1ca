// Where an eye is and how wide it sees: the arithmetic between world and picture, with no camera needed.
#pragma once
#include "base/space.h"

struct Viewpoint {
  Pose pose;
  Vector2 size{1280, 720};  // of the picture, in pixels
  float fieldOfView = 60;   // from top to bottom, in degrees
  float flatSize = 0;       // above 0 there is no perspective, and this is half the height in metres
  float nearest = 0.15f, farthest = 4000;

  Vector3 ToScreen(
      Vector3 world) const;  // pixels from the lower left; z is the distance ahead, negative behind
  Ray Through(Vector2 pixel) const;
  float HalfHeightAt(float distance) const;  // of what is seen, in metres
};

// The room that a viewpoint sees, ready for many questions.
// Near its corners it may say yes to what is just outside.
class Frustum {
 public:
  explicit Frustum(const Viewpoint& viewpoint);
  bool Meets(Vector3 middle, float radius) const;
  bool Meets(const Box& box) const;

 private:
  struct Side {
    Vector3 inward;
    float offset;
  };
  std::array<Side, 6> sides;
};
