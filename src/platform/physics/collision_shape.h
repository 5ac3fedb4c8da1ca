// Triangles to collide with. A shape is built once and
// shared by any number of colliders, each at its own scale.
#pragma once
#include <cstdint>
#include <functional>
#include <memory>

#include "physics/box_tree.h"

// Seen from the front, the corners run clockwise.
struct CollisionTriangle {
  Vector3 a, b, c;
  Vector3 Normal() const;
  Vector3 Nearest(Vector3 point) const;
  // How far along the ray, in lengths of its direction, it is crossed from either side.
  std::optional<float> Crossing(const Ray& ray) const;
};
using TriangleVisit = std::function<void(const CollisionTriangle&)>;

class CollisionShape : public std::enable_shared_from_this<CollisionShape> {
 public:
  using Shared = std::shared_ptr<const CollisionShape>;
  // Each gives none where the data holds nothing to collide with.
  // Three corner numbers for each triangle. For scenery: two such shapes pass through each other.
  static Shared FromTriangles(std::span<const Vector3> corners, std::span<const std::uint32_t> triangles);
  // The convex skin around the points, for what moves.
  static Shared HullOf(std::span<const Vector3> points);
  // Rows of `columns` heights; x grows within a row and z from row to row, both from 0. The triangles of a
  // cell meet along the line from its (+x, 0) to its (0, +z) corner.
  static Shared FromHeights(std::vector<float> heights, int columns, float cellSize);
  virtual ~CollisionShape() = default;

  Box Bounds() const { return tree.Bounds(); }
  virtual std::span<const Vector3> HullCorners() const { return {}; }  // empty unless it is convex
  virtual bool IsGround() const { return false; }
  virtual std::optional<float> HeightAt(float /*x*/, float /*z*/) const { return std::nullopt; }  // of ground

  // Both may visit some more than they were asked for. A visit may shorten the length.
  virtual void TrianglesIn(const Box& region, const TriangleVisit& visit) const;
  virtual void TrianglesAlong(const ThickRay& ray, const float& length, const TriangleVisit& visit) const;

 protected:
  BoxTree tree;
  virtual void TrianglesOf(int leaf, const Box& region, const TriangleVisit& visit) const = 0;
};
