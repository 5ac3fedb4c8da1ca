// A bounding-volume hierarchy of boxes that never move, searched by ray or box.
#pragma once
#include <algorithm>
#include <span>
#include <vector>

#include "base/space.h"

Box Grown(const Box& box, Vector3 margin);

// A ray with some thickness, made ready to be held against many boxes.
class ThickRay {
 public:
  ThickRay(const Ray& ray, Vector3 thickness);
  struct Stretch {
    float enters, leaves;
    bool IsEmpty() const { return !(enters <= leaves); }
  };
  Stretch Through(const Box& box, float length) const;
  Box Around(Stretch stretch) const;

 private:
  Ray ray;
  Vector3 thickness, perDirection;
};

class BoxTree {
 public:
  BoxTree() = default;
  explicit BoxTree(std::span<const Box> boxes);
  Box Bounds() const { return nodes.empty() ? Box{} : nodes[0].box; }

  // Calls visit(number of the box).
  template <class Visit>
  void In(const Box& region, Visit&& visit) const {
    if (!nodes.empty()) In(0, region, visit);
  }
  // Calls visit(number of the box, stretch), the nearer ones first. A visit may shorten the length.
  template <class Visit>
  void Along(const ThickRay& ray, const float& length, Visit&& visit) const {
    if (nodes.empty()) return;
    const ThickRay::Stretch stretch = ray.Through(nodes[0].box, length);
    if (!stretch.IsEmpty()) Along(0, stretch, ray, length, visit);
  }

 private:
  struct Node {
    Box box;
    int second = 0;  // the first child follows its parent; a leaf has none
    int item = 0;
  };
  std::vector<Node> nodes;

  static size_t Divide(std::span<Node> leaves);
  void Split(std::span<Node> leaves);

  template <class Visit>
  void In(int at, const Box& region, Visit& visit) const {
    const Node& node = nodes[at];
    if (!node.box.Meets(region)) return;
    if (!node.second) return visit(node.item);
    In(at + 1, region, visit);
    In(node.second, region, visit);
  }

  template <class Visit>
  void Along(int at, ThickRay::Stretch stretch, const ThickRay& ray, const float& length,
             Visit& visit) const {
    while (nodes[at].second) {
      int near = at + 1, far = nodes[at].second;
      auto inNear = ray.Through(nodes[near].box, length), inFar = ray.Through(nodes[far].box, length);
      if (inNear.IsEmpty() || (!inFar.IsEmpty() && inFar.enters < inNear.enters)) {
        std::swap(near, far);
        std::swap(inNear, inFar);
      }
      if (inNear.IsEmpty()) return;
      if (!inFar.IsEmpty()) {
        Along(near, inNear, ray, length, visit);
        if (inFar.enters > length) return;
        near = far;
        inNear = inFar;
      }
      at = near;
      stretch = inNear;
    }
    visit(nodes[at].item, stretch);
  }
};

[[gnu::always_inline]] inline ThickRay::Stretch ThickRay::Through(const Box& box, float length) const {
  const Vector3 a = Scale(box.low - thickness - ray.start, perDirection);
  const Vector3 b = Scale(box.high + thickness - ray.start, perDirection);
  const float enters =
      std::max(std::max(std::min(a.x, b.x), std::min(a.y, b.y)), std::max(std::min(a.z, b.z), 0.f));
  const float leaves =
      std::min(std::min(std::max(a.x, b.x), std::max(a.y, b.y)), std::min(std::max(a.z, b.z), length));
  return {enters, leaves};
}
