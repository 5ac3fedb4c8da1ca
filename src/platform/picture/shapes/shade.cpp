/*
 * Bakes into each corner how much of its surroundings it sees, by casting rays against the shape
 * itself. A RayTree holds copies of the corners, so it can be used while triangles are split and
 * their light is rewritten. LightCorners has to run before SplitEdges, which compares the light in
 * the middle of an edge with that at its ends. AddBroadShade measures each corner at several
 * places further inwards and has SharedLight merge the results, so that corners which meet
 * smoothly get one light.
 */
#include "picture/shapes/shade.h"

#include <algorithm>
#include <array>
#include <map>
#include <tuple>

#include "base/parallel.h"

namespace {

// Boxes within boxes round the triangles, so that a ray tests few of them.
class RayTree {
 public:
  explicit RayTree(const ShapeTriangles& shape) {
    for (auto& triangle : shape)
      facets.push_back({triangle.corner[0], triangle.corner[1] - triangle.corner[0],
                        triangle.corner[2] - triangle.corner[0]});
    if (!facets.empty()) Build(0, int(facets.size()));
  }

  // Distance to the first triangle along the ray, at most `limit`.
  float Cast(vec3 from, vec3 direction, float limit) const {
    if (nodes.empty()) return limit;
    const vec3 inverse = 1.f / direction;
    // Each level takes one entry off and puts two on, so the stack grows by one per level and
    // never needs more than this.
    int open[MostDepth + 1], count = 0;
    open[count++] = 0;
    while (count) {
      const Node& node = nodes[open[--count]];
      const vec3 a = (node.low - from) * inverse, b = (node.high - from) * inverse;
      const vec3 enter = min(a, b), leave = max(a, b);
      // `limit` shrinks with each hit, so boxes that begin behind the nearest hit so far drop out
      // here too.
      if (std::max({enter.x, enter.y, enter.z, 0.f}) > std::min({leave.x, leave.y, leave.z, limit})) continue;
      if (node.left >= 0) {  // the nearer half first: what it hits spares the other
        const bool leftFirst = direction[node.axis] > 0;
        open[count++] = leftFirst ? node.right : node.left;
        open[count++] = leftFirst ? node.left : node.right;
        continue;
      }
      for (int i = node.from; i < node.to; i++) limit = Hit(facets[i], from, direction, limit);
    }
    return limit;
  }

 private:
  struct Facet {
    vec3 corner, a, b;  // two sides
    vec3 Middle() const { return corner + (a + b) / 3.f; }
  };
  struct Bounds {
    vec3 low{1e9f}, high{-1e9f};
    void Grow(const Facet& facet) {
      for (const vec3 corner : {facet.corner, facet.corner + facet.a, facet.corner + facet.b}) {
        low = min(low, corner);
        high = max(high, corner);
      }
    }
    float Surface() const {
      const vec3 size = high - low;
      return size.x * size.y + size.y * size.z + size.z * size.x;
    }
  };
  struct Node : Bounds {
    int left = -1, right = -1, from = 0, to = 0, axis = 0;
  };
  // At MostDepth a node stays a leaf however many facets it holds, which bounds the stack in Cast.
  static constexpr int MostInLeaf = 4, MostDepth = 60;

  void SortAlong(int axis, int from, int to) {
    std::stable_sort(facets.begin() + from, facets.begin() + to,
                     [axis](const Facet& a, const Facet& b) { return a.Middle()[axis] < b.Middle()[axis]; });
  }

  // A ray meets a box as often as its surface is large. So this keeps a wall apart from the bolts on it,
  // which a cut into equal halves would not.
  std::pair<int, int> CheapestAxisAndCut(int from, int to) {
    std::tuple<float, int, int> cheapest{INFINITY, 0, (from + to) / 2};
    std::vector<float> costBehind(to - from);
    for (int axis = 0; axis < 3; axis++) {
      SortAlong(axis, from, to);
      Bounds before, behind;
      // One pass from the back stores what each right part costs, a second from the front adds the
      // left part. Three facets in a surface of 2 and five in one of 1 cost 2 * 3 + 1 * 5 = 11. A
      // cut lies strictly between `from` and `to`, so neither part is empty.
      for (int cut = to - 1; cut > from; cut--) {
        behind.Grow(facets[cut]);
        costBehind[cut - from] = behind.Surface() * float(to - cut);
      }
      for (int cut = from + 1; cut < to; cut++) {
        before.Grow(facets[cut - 1]);
        cheapest =
            std::min(cheapest, {before.Surface() * float(cut - from) + costBehind[cut - from], axis, cut});
      }
    }
    return {std::get<1>(cheapest), std::get<2>(cheapest)};
  }

  int Build(int from, int to, int depth = 0) {
    Node node;
    node.from = from;
    node.to = to;
    for (int i = from; i < to; i++) node.Grow(facets[i]);
    const int index = int(nodes.size());
    // Takes its place before the children do, so the root is node 0, where Cast begins. The
    // content is kept in a local node until the end, since the vector may move while children are
    // added.
    nodes.emplace_back();
    if (to - from > MostInLeaf && depth < MostDepth) {
      const auto [axis, cut] = CheapestAxisAndCut(from, to);
      // The search leaves the facets sorted along z, so the chosen axis has to be sorted again for
      // the cut to fit.
      SortAlong(axis, from, to);
      node.axis = axis;
      node.left = Build(from, cut, depth + 1);
      node.right = Build(cut, to, depth + 1);
    }
    nodes[index] = node;
    return index;
  }

  // u and v are the shares of the two sides at which the ray meets the plane. Either sign of
  // `slant` passes, so a triangle blocks from both faces, and one without area is never hit. The
  // result counts in lengths of `direction`.
  static float Hit(const Facet& facet, vec3 from, vec3 direction, float limit) {
    const vec3 p = cross(direction, facet.b);
    const float slant = dot(facet.a, p);
    if (std::fabs(slant) < 1e-10f) return limit;
    const vec3 start = from - facet.corner;
    const float u = dot(start, p) / slant;
    if (u < 0 || u > 1) return limit;
    const vec3 q = cross(start, facet.a);
    const float v = dot(direction, q) / slant;
    if (v < 0 || u + v > 1) return limit;
    const float way = dot(facet.b, q) / slant;
    return way > 1e-4f && way < limit ? way : limit;
  }

  std::vector<Facet> facets;
  std::vector<Node> nodes;
};

float LightAt(const RayTree& tree, vec3 place, vec3 normal, const ShadeOptions& options) {
  const vec3 side = normalize(cross(std::fabs(normal.y) < .9f ? vec3(0, 1, 0) : vec3(1, 0, 0), normal));
  const vec3 up = cross(normal, side);
  float sum = 0;
  for (int i = 0; i < options.rays; i++) {
    const float share = (i + .5f) / options.rays, angle = i * 2.399963f;  // an even spiral over the half ball
    // The root spreads the rays evenly over the disc under the half ball. More of them run close
    // to the normal, so the plain mean below weighs light as a matt surface does.
    const float out = std::sqrt(share);
    const vec3 direction = side * (out * std::cos(angle)) + up * (out * std::sin(angle)) +
                           normal * (std::sqrt(1 - share) + .02f);
    float way = tree.Cast(place + normal * .012f, direction, options.reach);
    // The ground lies at y = -.01 and counts as a quarter of the reach further away than it is, so
    // alone it never darkens fully: with a reach of 1.2 a way of .6 becomes .9, which is .75 of
    // full light.
    if (options.onGround && direction.y < 0)
      way = std::min(way, std::max(0.f, -(place.y + .01f) / direction.y) + options.reach * .25f);
    sum += way / options.reach;
  }
  return clamp(sum / options.rays, 0.f, 1.f);
}

// Of the light at several places: what is buried in other solids is not seen.
struct Mean {
  float sum = 0, weight = 0;
  void Add(float light, float share = 1) {
    // Bright values weigh more: .1 and .9 get the weights .12 and .92 and give about .81 instead
    // of .5. The .02 keeps the weight above 0 in full darkness, so that Value can divide.
    share *= light + .02f;
    sum += share * light;
    weight += share;
  }
  float Value() const { return sum / weight; }
};

vec3 MiddleOf(const ShapeTriangle& t) {
  return (t.corner[0] + t.corner[1] + t.corner[2]) / 3.f;
}

// The light in the middle of each edge that needs to be split there; -1 for all others.
std::array<float, 3> LightToSplitAt(const RayTree& tree, const ShapeTriangle& triangle,
                                    const ShadeOptions& options) {
  std::array<float, 3> light{-1, -1, -1};
  if (triangle.edge || triangle.cell) return light;
  for (int k = 0; k < 3; k++) {
    const int next = (k + 1) % 3;
    if (distance(triangle.corner[k], triangle.corner[next]) < options.longestEdge) continue;
    const vec3 place = mix((triangle.corner[k] + triangle.corner[next]) * .5f, MiddleOf(triangle), .03f);
    const float middle = LightAt(tree, place, normalize(triangle.normal[k] + triangle.normal[next]), options);
    // Only a middle that strays from the even blend of its ends is worth a cut: between .2 and .8
    // a light of .45 leaves the edge whole, one of .3 splits it.
    if (std::fabs(middle - .5f * (triangle.light[k] + triangle.light[next])) > .14f) light[k] = middle;
  }
  return light;
}

void SplitEdges(const RayTree& tree, ShapeTriangles& shape, const ShadeOptions& options) {
  ShapeTriangles open =
      std::move(shape);  // may still need a cut; a triangle that once needed none never will
  shape.clear();
  // A round halves a triangle at most once, along the longest of its marked edges, so three rounds
  // make at most 8 pieces of it.
  for (int round = 0; round < 3 && !open.empty(); round++) {
    std::vector<std::array<float, 3>> middles(open.size());
    InParallel(
        int(open.size()), [&](int i) { middles[i] = LightToSplitAt(tree, open[i], options); }, 64);
    ShapeTriangles halves;
    for (size_t i = 0; i < open.size(); i++) {
      const ShapeTriangle& triangle = open[i];
      int split = -1;
      float longest = 0;
      for (int k = 0; k < 3; k++) {
        const float length = distance(triangle.corner[k], triangle.corner[(k + 1) % 3]);
        if (middles[i][k] < 0 || length <= longest) continue;
        split = k;
        longest = length;
      }
      if (split < 0) {
        shape.push_back(triangle);
        continue;
      }
      const int next = (split + 1) % 3;
      ShapeTriangle first = triangle, second = triangle;
      // Each half is a copy with one end of the cut edge moved to the middle, so winding, material
      // and flags carry over. The light measured there serves the new corner without further rays.
      for (auto [half, k] : {std::pair(&first, next), std::pair(&second, split)}) {
        half->corner[k] = (triangle.corner[split] + triangle.corner[next]) * .5f;
        half->uv[k] = (triangle.uv[split] + triangle.uv[next]) * .5f;
        half->normal[k] = normalize(triangle.normal[split] + triangle.normal[next]);
        half->light[k] = middles[i][split];
        halves.push_back(*half);
      }
    }
    open = std::move(halves);
  }
  shape.insert(shape.end(), open.begin(), open.end());
}

// Seen from so far towards the middle. Of several places, those within a door or behind a sign hardly count.
void LightCorners(const RayTree& tree, ShapeTriangles& shape, const ShadeOptions& options,
                  std::initializer_list<float> inwards) {
  InParallel(
      int(shape.size()),
      [&](int i) {
        ShapeTriangle& triangle = shape[i];
        for (int k = 0; k < 3; k++) {
          Mean mean;
          for (const float share : inwards)
            mean.Add(LightAt(tree, mix(triangle.corner[k], MiddleOf(triangle), share), triangle.normal[k],
                             options));
          triangle.light[k] = mean.Value();
        }
      },
      64);
}

void ShadeAndSplit(const RayTree& tree, ShapeTriangles& shape, const ShadeOptions& options) {
  // A little towards the middle: corners that are buried in other solids would turn whole faces black.
  LightCorners(tree, shape, options, {.04f});
  if (options.longestEdge > 0) SplitEdges(tree, shape, options);
}

// One light for each corner in which triangles run smoothly into each other.
class SharedLight {
 public:
  explicit SharedLight(const ShapeTriangles& shape) {
    for (const ShapeTriangle& triangle : shape) Gather(triangle);
    std::vector<Edge> edges;
    for (const ShapeTriangle& triangle : shape)
      for (int k = 0; k < 3; k++) edges.push_back({CornerOf(triangle, k), CornerOf(triangle, (k + 1) % 3)});
    // Longest first, because the middle of a long edge can be an end of shorter ones, which must
    // read its final light.
    std::ranges::stable_sort(edges, {},
                             [](const Edge& edge) { return -distance(edge.from.place, edge.to.place); });
    for (const Edge& edge : edges) EvenOut(edge);
  }

  float At(const ShapeTriangle& triangle, int k) const { return At(CornerOf(triangle, k)); }

 private:
  struct Corner {
    vec3 place, normal;
    int material;
    std::array<int, 7> Key() const {
      // Rounding makes corners that differ by tiny errors share a key: .1 and .1004 both give 50.
      const ivec3 p(round(place * 500.f)), n(round(normal * 8.f));
      return {p.x, p.y, p.z, n.x, n.y, n.z, material};
    }
  };
  struct Edge {
    Corner from, to;
  };
  std::map<std::array<int, 7>, Mean> means;

  static Corner CornerOf(const ShapeTriangle& t, int k) { return {t.corner[k], t.normal[k], t.material}; }

  float At(const Corner& corner) const { return means.at(corner.Key()).Value(); }

  void Gather(const ShapeTriangle& triangle) {
    const vec3* corner = triangle.corner;
    const float area = length(cross(corner[1] - corner[0], corner[2] - corner[0]));
    // Large triangles count for more. The small extra keeps the weight above 0 where a triangle
    // has no area.
    for (int k = 0; k < 3; k++) means[CornerOf(triangle, k).Key()].Add(triangle.light[k], area + 1e-6f);
  }

  // Where only the neighbour has split an edge, a light of its own in the middle would show as a seam.
  void EvenOut(const Edge& edge) {
    constexpr float Shortest = .05f;
    const auto& [from, to] = edge;
    if (distance(from.place, to.place) < Shortest) return;
    const Corner middle{(from.place + to.place) * .5f, normalize(from.normal + to.normal), from.material};
    const auto found = means.find(middle.Key());
    if (found == means.end()) return;
    // Set directly and not by Add, so it is the plain mean of both ends. It must be in place
    // before the halves are visited, as they read it. An edge of length 1 is followed down to
    // pieces of .0625 at most; the next halves are below Shortest.
    found->second = {At(from) + At(to), 2};
    EvenOut({from, middle});
    EvenOut({middle, to});
  }
};

}  // namespace

void AddShade(ShapeTriangles& shape, const ShadeOptions& options) {
  // The tree is built before the cuts. They move no surface, so it fits the split shape as well.
  ShadeAndSplit(RayTree(shape), shape, options);
}

void AddBroadShade(ShapeTriangles& shape, const ShadeOptions& options) {
  const RayTree tree(shape);
  if (options.longestEdge > 0) ShadeAndSplit(tree, shape, options);
  LightCorners(tree, shape, options, {.04f, .2f, .4f, .6f});
  // Must follow the last measurement. The loop below changes only light, so each corner still
  // finds its key; a moved corner or another normal could make the lookup throw.
  const SharedLight shared(shape);
  for (ShapeTriangle& triangle : shape)
    for (int k = 0; k < 3; k++) triangle.light[k] = shared.At(triangle, k);
}
