// The bare geometry of a collider with its scale applied, and all that can be asked of it.
#pragma once
#include "physics/collision_shape.h"

struct SurfaceHit {
  Vector3 point, normal;
  float distance;
};

// Around the origin. Directions of rays are unit vectors.
struct ColliderForm {
  enum Kind { Block, Round, Shaped };
  Kind kind = Block;
  Vector3 half;      // Block: to a corner. Round: to the middle of one cap, along one of the axes.
  float radius = 0;  // Round
  const CollisionShape* shape = nullptr;
  Vector3 scale;  // of the shape
  bool operator==(const ColliderForm&) const = default;

  bool IsConvex() const { return kind != Shaped || !shape->HullCorners().empty(); }
  Box Bounds() const;
  bool Holds(Vector3 point) const;
  Vector3 Farthest(Vector3 direction) const;                          // of a convex one
  std::optional<Vector3> Nearest(Vector3 point, float within) const;  // the point itself inside a convex one
  std::optional<SurfaceHit> Cast(const Ray& ray, float thickness,
                                 float length) const;                     // a sphere, or at 0 a ray
  void TrianglesIn(const Box& region, const TriangleVisit& visit) const;  // of a shaped one
};

struct PlacedForm {
  Pose pose;
  ColliderForm form;
  bool operator==(const PlacedForm&) const = default;

  Box Bounds() const;
  std::optional<Vector3> Nearest(Vector3 point, float within) const;
  std::optional<SurfaceHit> Cast(const Ray& ray, float thickness, float length) const;
};

// The box around a box that was turned and moved.
Box Moved(const Box& box, const Pose& pose);
Vector3 Absolute(Vector3 a);
