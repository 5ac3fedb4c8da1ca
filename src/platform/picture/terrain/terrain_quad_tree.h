// A quadtree over the unit square. What its nodes hold,
// and when they split or merge, is their owner's matter.
#pragma once
#include <array>
#include <memory>
#include <optional>

#include "base/log.h"
#include "picture/recipes/maths.h"

template <class T>
class TerrainQuadNode {
 public:
  T data{};
  int depth = 0;
  vec2 offset{0};  // its lower left corner
  float size = 1;
  TerrainQuadNode* parent = nullptr;
  std::unique_ptr<std::array<TerrainQuadNode, 4>> children;  // while it is split
  int childIndex = -1;

  // The owner's, which works the first out at most once a frame.
  int CalculatedQuadTreeDepthThisFrame = 0;
  int LastFrameQuadTreeDepthCalculated = -1;

  vec2 Middle() const { return offset + size / 2; }

  void Subdivide() {
    constexpr vec2 Corners[] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};  // counter-clockwise from the lower left
    if (children) return Log::Error("cannot subdivide, already subdivided");
    children = std::make_unique<std::array<TerrainQuadNode, 4>>();
    for (int i = 0; i < 4; i++) {
      TerrainQuadNode& child = (*children)[i];
      child.depth = depth + 1;
      child.size = size / 2;
      child.offset = offset + Corners[i] * child.size;
      child.parent = this;
      child.childIndex = i;
    }
  }

  void Unsubdivide() {
    if (!children) return Log::Error("cannot unsubdivide, already has no children");
    children.reset();
  }

  bool GetSiblingsHaveNoChildren() const {
    return !parent ||
           std::ranges::none_of(*parent->children, [](const auto& child) { return !!child.children; });
  }

  TerrainQuadNode& ChildThatContainsPoint(vec2 point) const {
    const vec2 within = (point - offset) / size;
    const bool right = within.x >= .5f, upper = within.y >= .5f;
    return (*children)[upper ? (right ? 2 : 3) : right];
  }
};

template <class T>
class TerrainQuadTree {
 public:
  TerrainQuadNode<T>& Root() { return root; }
  const TerrainQuadNode<T>& Root() const { return root; }

 private:
  TerrainQuadNode<T> root;
};

// How deep a node should lie so that it looks as large as any other: near squares are small.
inline int WantedQuadTreeDepth(vec2 camera, vec2 offset, float size, float scale, int deepest) {
  constexpr float LeastDistance = .01f;
  const float away = std::max(distance(camera, clamp(camera, offset, offset + size)), LeastDistance);
  const float depth = std::ceil(std::log2(scale / away));
  return std::isfinite(depth) ? int(clamp(depth, 0.f, float(deepest))) : 0;
}
