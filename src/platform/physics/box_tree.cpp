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

ThickRay::ThickRay(const Ray& ray, Vector3 thickness)
    : ray(ray),
      thickness(thickness + Tolerance),
      start(Wide(ray.start)),
      around(Wide(this->thickness)),
      perDirection{Reciprocal(ray.direction.x), Reciprocal(ray.direction.y), Reciprocal(ray.direction.z)} {}

Box ThickRay::Around(Stretch stretch) const {
  Box box;
  box.Grow(ray.At(stretch.enters));
  box.Grow(ray.At(stretch.leaves));
  return Grown(box, thickness);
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
