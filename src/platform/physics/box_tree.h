// A bounding-volume hierarchy of boxes that never move, searched by ray or box.
#pragma once
#include <algorithm>
#include <cstring>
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
  using Axes = float __attribute__((vector_size(16)));  // the three at once, and a number without meaning
  static Axes Wide(Vector3 value) { return Axes{value.x, value.y, value.z, 0}; }
  Ray ray;
  Vector3 thickness;
  Axes start, around, perDirection;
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
      const Node *near = at + 1, *far = &nodes[at->second];
      auto inNear = ray.Through(near->box, length), inFar = ray.Through(far->box, length);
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
[[gnu::always_inline]] inline ThickRay::Stretch ThickRay::Through(const Box& box, float length) const {
  Axes low, high;  // the box has six numbers in a row: its first four, and its last
  std::memcpy(&low, &box, sizeof low);
  std::memcpy(&high, reinterpret_cast<const char*>(&box + 1) - sizeof high, sizeof high);
  high = __builtin_shufflevector(high, high, 1, 2, 3, 3);
  const Axes a = (low - around - start) * perDirection;
  const Axes b = (high + around - start) * perDirection;
  const Axes in = a < b ? a : b, out = a < b ? b : a;
  return {std::max({in[0], in[1], in[2], 0.f}), std::min({out[0], out[1], out[2], length})};
}
