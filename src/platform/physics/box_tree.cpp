#include "physics/box_tree.h"

#include <tuple>

Box Grown(const Box& box, Vector3 margin) {
  return {box.low - margin, box.high + margin};
}

static float Reciprocal(float value) {
  constexpr float Huge = 1e20f;  // infinity would turn into NaN for a ray that lies in a box's side
  return std::fabs(value) * Huge < 1 ? Huge : 1 / value;
}

// Flat boxes and rounding far from the origin must not let a ray slip by.
constexpr Vector3 Tolerance{0.004f, 0.004f, 0.004f};

ThickRay::Axis ThickRay::Along(float start, float direction, float thickness) {
  const float per = Reciprocal(direction);
  return {Four{-thickness, -thickness, thickness, thickness}, Four{start, start, start, start},
          Four{per, per, per, per}};
}

ThickRay::ThickRay(const Ray& ray, Vector3 wanted)
    : ray(ray),
      thickness(wanted + Tolerance),
      x(Along(ray.start.x, ray.direction.x, thickness.x)),
      y(Along(ray.start.y, ray.direction.y, thickness.y)),
      z(Along(ray.start.z, ray.direction.z, thickness.z)) {}

static ThickRay::TwoBoxes SideBySide(const Box& a, const Box& b) {
  using Four = ThickRay::Four;
  return {Four{a.low.x, b.low.x, a.high.x, b.high.x}, Four{a.low.y, b.low.y, a.high.y, b.high.y},
          Four{a.low.z, b.low.z, a.high.z, b.high.z}};
}

ThickRay::Stretch ThickRay::Through(const Box& box, float length) const {
  return Through(SideBySide(box, box), length).first;
}

Box ThickRay::Around(Stretch stretch) const {
  const Vector3 a = ray.At(stretch.enters), b = ray.At(stretch.leaves);
  return {Vector3{std::min(a.x, b.x), std::min(a.y, b.y), std::min(a.z, b.z)} - thickness,
          Vector3{std::max(a.x, b.x), std::max(a.y, b.y), std::max(a.z, b.z)} + thickness};
}

// A ray meets a box about as often as its surface is large.
static float Surface(const Box& box) {
  const Vector3 size = box.Size();
  return size.x * size.y + size.y * size.z + size.z * size.x;
}

BoxTree::BoxTree(std::span<const Box> boxes, bool isLargestApart) {
  std::vector<Node> leaves;
  for (const Box& box : boxes) leaves.push_back({box, 0, static_cast<int>(leaves.size())});
  nodes.reserve(2 * leaves.size());
  if (isLargestApart && leaves.size() > 1) {
    const auto surface = [](const Node& leaf) { return Surface(leaf.box); };
    std::iter_swap(leaves.begin(), std::ranges::max_element(leaves, {}, surface));
    SplitAfter(1, leaves);
  } else if (!leaves.empty()) {
    Split(leaves);
  }
  childBoxes.resize(nodes.size());
  for (size_t at = 0; at < nodes.size(); at++)
    if (nodes[at].second) childBoxes[at] = SideBySide(nodes[at + 1].box, nodes[nodes[at].second].box);
}

// Sorts the leaves into two sides that rays will enter as seldom as can be; gives the size of the first.
size_t BoxTree::Divide(std::span<Node> leaves) {
  constexpr int Slices = 8;
  Box middles;
  for (const Node& leaf : leaves) middles.Grow(leaf.box.Middle());
  const Vector3 size = middles.Size();
  const auto axis = size.x >= size.y && size.x >= size.z ? &Vector3::x
                    : size.y >= size.z                   ? &Vector3::y
                                                         : &Vector3::z;
  if (!(size.*axis > 0) || leaves.size() == 2) return leaves.size() / 2;
  const auto sliceOf = [&](const Node& leaf) {
    const float share = (leaf.box.Middle().*axis - middles.low.*axis) / size.*axis;
    return std::clamp(static_cast<int>(share * Slices), 0, Slices - 1);
  };

  struct Side {
    Box box;
    size_t count = 0;
    void Add(const Side& more) {
      if (more.count) box.Grow(more.box);
      count += more.count;
    }
  };
  Side slices[Slices], from[Slices + 1];
  for (const Node& leaf : leaves) slices[sliceOf(leaf)].Add({leaf.box, 1});
  for (int slice = Slices - 1; slice >= 0; slice--) {
    from[slice] = from[slice + 1];
    from[slice].Add(slices[slice]);
  }
  Side before;
  int best = 1;
  float least = INFINITY;
  for (int cut = 1; cut < Slices; cut++) {
    before.Add(slices[cut - 1]);
    const float cost = Surface(before.box) * before.count + Surface(from[cut].box) * from[cut].count;
    if (cost < least) std::tie(least, best) = std::pair(cost, cut);
  }
  const auto second = std::ranges::partition(leaves, [&](const Node& leaf) { return sliceOf(leaf) < best; });
  return std::clamp<size_t>(leaves.size() - second.size(), 1, leaves.size() - 1);
}

void BoxTree::Split(std::span<Node> leaves) {
  if (leaves.size() == 1) return nodes.push_back(leaves[0]);
  SplitAfter(Divide(leaves), leaves);
}

void BoxTree::SplitAfter(size_t count, std::span<Node> leaves) {
  const size_t at = nodes.size();
  nodes.emplace_back();
  Split(leaves.first(count));
  nodes[at].second = static_cast<int>(nodes.size());
  Split(leaves.subspan(count));
  nodes[at].box = nodes[at + 1].box;
  nodes[at].box.Grow(nodes[nodes[at].second].box);
}
