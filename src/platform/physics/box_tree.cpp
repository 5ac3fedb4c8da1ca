#include "physics/box_tree.h"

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
      perDirection{Reciprocal(ray.direction.x), Reciprocal(ray.direction.y), Reciprocal(ray.direction.z)} {}

Box ThickRay::Around(Stretch stretch) const {
  Box box;
  box.Grow(ray.At(stretch.enters));
  box.Grow(ray.At(stretch.leaves));
  return Grown(box, thickness);
}

BoxTree::BoxTree(std::span<const Box> boxes) {
  std::vector<Node> leaves;
  for (const Box& box : boxes) leaves.push_back({box, 0, static_cast<int>(leaves.size())});
  nodes.reserve(2 * leaves.size());
  if (!leaves.empty()) Split(leaves);
}

void BoxTree::Split(std::span<Node> leaves) {
  if (leaves.size() == 1) return nodes.push_back(leaves[0]);
  Box middles;
  for (const Node& leaf : leaves) middles.Grow(leaf.box.Middle());
  const Vector3 size = middles.Size();
  const auto axis = size.x >= size.y && size.x >= size.z ? &Vector3::x
                    : size.y >= size.z                   ? &Vector3::y
                                                         : &Vector3::z;
  const size_t half = leaves.size() / 2;
  std::ranges::nth_element(leaves, leaves.begin() + half, {},
                           [axis](const Node& leaf) { return leaf.box.low.*axis + leaf.box.high.*axis; });

  const size_t at = nodes.size();
  nodes.emplace_back();
  Split(leaves.first(half));
  nodes[at].second = static_cast<int>(nodes.size());
  Split(leaves.subspan(half));
  nodes[at].box = nodes[at + 1].box;
  nodes[at].box.Grow(nodes[nodes[at].second].box);
}
