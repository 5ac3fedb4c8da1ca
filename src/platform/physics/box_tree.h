// A bounding-volume hierarchy of boxes that never move, searched by ray or box.
#pragma once
#include <algorithm>
#include <span>
#include <utility>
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
  // Two boxes cost hardly more than one. Along each axis: where the first and the second begin and end.
  using Four = float __attribute__((vector_size(16)));
  struct TwoBoxes {
    Four x, y, z;
  };
  std::pair<Stretch, Stretch> Through(const TwoBoxes& boxes, float length) const;
  Box Around(Stretch stretch) const;

 private:
  Ray ray;
  Vector3 thickness;
  struct Axis {
    Four outwards, start, perDirection;
  } x, y, z;
  static Axis Along(float start, float direction, float thickness);
};

class BoxTree {
 public:
  BoxTree() = default;
  // The largest can stand apart, such as the ground under all
  // else: or every box on the way down to it would be as large.
  explicit BoxTree(std::span<const Box> boxes, bool isLargestApart = false);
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
    if (!stretch.IsEmpty()) Along(nodes.data(), stretch, ray, length, visit);
  }

 private:
  struct Node {
    Box box;
    int second = 0;  // the first child follows its parent; a leaf has none
    int item = 0;
  };
  std::vector<Node> nodes;
  std::vector<ThickRay::TwoBoxes> childBoxes;  // of each node

  static size_t Divide(std::span<Node> leaves);
  void Split(std::span<Node> leaves);
  void SplitAfter(size_t count, std::span<Node> leaves);

  template <class Visit>
  void In(int at, const Box& region, Visit& visit) const {
    const Node& node = nodes[at];
    if (!node.box.Meets(region)) return;
    if (!node.second) return visit(node.item);
    In(at + 1, region, visit);
    In(node.second, region, visit);
  }

  template <class Visit>
  void Along(const Node* at, ThickRay::Stretch stretch, const ThickRay& ray, const float& length,
             Visit& visit) const {
    while (at->second) {
      const Node *near = at + 1, *far = nodes.data() + at->second;
      auto [inNear, inFar] = ray.Through(childBoxes.data()[at - nodes.data()], length);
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
    visit(at->item, stretch);
  }
};

// Most of a cast's time goes into this.
[[gnu::always_inline]] inline std::pair<ThickRay::Stretch, ThickRay::Stretch> ThickRay::Through(
    const TwoBoxes& boxes, float length) const {
  const auto lesser = [](Four a, Four b) { return a < b ? a : b; };
  const auto greater = [](Four a, Four b) { return a > b ? a : b; };
  const auto cuts = [](Four sides, const Axis& axis) {
    return (sides + axis.outwards - axis.start) * axis.perDirection;
  };
  const auto swapped = [](Four a) { return __builtin_shufflevector(a, a, 2, 3, 0, 1); };
  const Four a = cuts(boxes.x, x), b = cuts(boxes.y, y), c = cuts(boxes.z, z);
  const Four enters =
      greater(greater(lesser(a, swapped(a)), lesser(b, swapped(b))), greater(lesser(c, swapped(c)), Four{}));
  const Four leaves = lesser(lesser(greater(a, swapped(a)), greater(b, swapped(b))),
                             lesser(greater(c, swapped(c)), Four{length, length, length, length}));
  return {{enters[0], leaves[0]}, {enters[1], leaves[1]}};
}
