#include "physics/collision_shape.h"

#include <LinearMath/btConvexHullComputer.h>

#include "base/easing.h"

Vector3 CollisionTriangle::Normal() const {
  const Vector3 across = Cross(b - a, c - a);
  const float length = Length(across);
  return length > 0 ? across / length : Vector3{};
}

static Vector3 NearestOnEdge(Vector3 from, Vector3 to, Vector3 point) {
  const Vector3 edge = to - from;
  return from + edge * Clamp01(Dot(point - from, edge) / std::max(Dot(edge, edge), 1e-20f));
}

Vector3 CollisionTriangle::Nearest(Vector3 point) const {
  const Vector3 normal = Normal();
  Vector3 nearest = point - normal * Dot(point - a, normal);
  float least = INFINITY;
  for (const auto& [from, to] : {std::pair{a, b}, {b, c}, {c, a}}) {
    if (Dot(Cross(to - from, point - from), normal) > 0) continue;
    const Vector3 onEdge = NearestOnEdge(from, to, point);
    if (const float distance = Distance(onEdge, point); distance < least) {
      least = distance;
      nearest = onEdge;
    }
  }
  return nearest;
}

namespace {

// In single precision, rays from afar slip between neighbouring triangles.
struct Precise {
  double x, y, z;
  static Precise Between(Vector3 from, Vector3 to) {
    return {double{to.x} - from.x, double{to.y} - from.y, double{to.z} - from.z};
  }
  double Dot(Precise b) const { return x * b.x + y * b.y + z * b.z; }
  Precise Cross(Precise b) const { return {y * b.z - z * b.y, z * b.x - x * b.z, x * b.y - y * b.x}; }
};

class TriangleList : public CollisionShape {
 public:
  TriangleList(std::vector<CollisionTriangle> all, std::vector<Vector3> hullCorners)
      : triangles(std::move(all)), hullCorners(std::move(hullCorners)) {
    std::vector<Box> boxes(triangles.size());
    for (size_t i = 0; i < triangles.size(); i++)
      for (const Vector3 corner : {triangles[i].a, triangles[i].b, triangles[i].c}) boxes[i].Grow(corner);
    tree = BoxTree(boxes);
  }
  std::span<const Vector3> HullCorners() const override { return hullCorners; }

 private:
  std::vector<CollisionTriangle> triangles;
  std::vector<Vector3> hullCorners;

  void TrianglesOf(int leaf, const Box&, const TriangleVisit& visit) const override {
    visit(triangles[leaf]);
  }
};

class GroundHeights : public CollisionShape {
 public:
  GroundHeights(std::vector<float> all, int columns, float cellSize)
      : heights(std::move(all)),
        cellsX(columns - 1),
        cellsZ(static_cast<int>(heights.size()) / columns - 1),
        patchesX((cellsX + Patch - 1) / Patch),
        cellSize(cellSize) {
    std::vector<Box> boxes;
    for (int z = 0; z < cellsZ; z += Patch)
      for (int x = 0; x < cellsX; x += Patch) boxes.push_back(PatchBounds(x, z));
    tree = BoxTree(boxes);
  }
  bool IsGround() const override { return true; }

  std::optional<float> HeightAt(float x, float z) const override {
    x /= cellSize;
    z /= cellSize;
    if (!(x >= 0 && z >= 0 && x <= cellsX && z <= cellsZ)) return std::nullopt;
    const int column = std::min(static_cast<int>(x), cellsX - 1),
              row = std::min(static_cast<int>(z), cellsZ - 1);
    const float u = x - column, v = z - row;
    const float right = Corner(column + 1, row).y, ahead = Corner(column, row + 1).y;
    if (u + v <= 1) return Corner(column, row).y * (1 - u - v) + right * u + ahead * v;
    return Corner(column + 1, row + 1).y * (u + v - 1) + right * (1 - v) + ahead * (1 - u);
  }

  // Wheels and hulls ask about a few cells, and those are found without the tree.
  void TrianglesIn(const Box& region, const TriangleVisit& visit) const override {
    if (!IsSmall(region)) return CollisionShape::TrianglesIn(region, visit);
    if (region.Meets(Bounds())) TrianglesOfCells({0, cellsX - 1}, {0, cellsZ - 1}, region, visit);
  }
  void TrianglesAlong(const ThickRay& ray, const float& length, const TriangleVisit& visit) const override {
    const Box region = ray.Around({0, length});
    IsSmall(region) ? TrianglesIn(region, visit) : CollisionShape::TrianglesAlong(ray, length, visit);
  }

 private:
  static constexpr int Patch = 4;  // cells along each side of a leaf
  std::vector<float> heights;
  int cellsX, cellsZ, patchesX;
  float cellSize;

  Vector3 Corner(int x, int z) const { return {x * cellSize, heights[z * (cellsX + 1) + x], z * cellSize}; }

  Box PatchBounds(int firstX, int firstZ) const {
    Box box;
    for (int z = firstZ; z <= std::min(firstZ + Patch, cellsZ); z++)
      for (int x = firstX; x <= std::min(firstX + Patch, cellsX); x++) box.Grow(Corner(x, z));
    return box;
  }

  bool IsSmall(const Box& region) const {
    return region.Size().x < Patch * cellSize && region.Size().z < Patch * cellSize;
  }

  struct Cells {
    int first, last;
  };
  Cells CellsBetween(float low, float high, Cells among) const {
    const float first = static_cast<float>(among.first), last = static_cast<float>(among.last);
    return {static_cast<int>(Clamp(low / cellSize, first, last)),
            static_cast<int>(Clamp(high / cellSize, first, last))};
  }

  void TrianglesOf(int leaf, const Box& region, const TriangleVisit& visit) const override {
    const int x = leaf % patchesX * Patch, z = leaf / patchesX * Patch;
    TrianglesOfCells({x, std::min(x + Patch, cellsX) - 1}, {z, std::min(z + Patch, cellsZ) - 1}, region,
                     visit);
  }

  void TrianglesOfCells(Cells columns, Cells rows, const Box& region, const TriangleVisit& visit) const {
    const auto [firstX, lastX] = CellsBetween(region.low.x, region.high.x, columns);
    const auto [firstZ, lastZ] = CellsBetween(region.low.z, region.high.z, rows);
    for (int z = firstZ; z <= lastZ; z++)
      for (int x = firstX; x <= lastX; x++) {
        const Vector3 a = Corner(x, z), b = Corner(x, z + 1), c = Corner(x + 1, z), d = Corner(x + 1, z + 1);
        if (std::max({a.y, b.y, c.y}) >= region.low.y) visit({a, b, c});
        if (std::max({d.y, b.y, c.y}) >= region.low.y) visit({c, b, d});
      }
  }
};

}  // namespace

std::optional<float> CollisionTriangle::Crossing(const Ray& ray) const {
  constexpr double Overlap = 1e-7;
  const Precise ab = Precise::Between(a, b), ac = Precise::Between(a, c),
                start = Precise::Between(a, ray.start);
  const Precise direction = Precise::Between({}, ray.direction), p = direction.Cross(ac), q = start.Cross(ab);
  const double perVolume = 1 / ab.Dot(p);
  const double u = start.Dot(p) * perVolume, v = direction.Dot(q) * perVolume, along = ac.Dot(q) * perVolume;
  if (u >= -Overlap && v >= -Overlap && u + v <= 1 + Overlap && along >= 0) return static_cast<float>(along);
  return std::nullopt;
}

CollisionShape::Shared CollisionShape::FromTriangles(std::span<const Vector3> corners,
                                                     std::span<const std::uint32_t> numbers) {
  std::vector<CollisionTriangle> triangles;
  for (size_t i = 0; i + 2 < numbers.size(); i += 3) {
    if (std::max({numbers[i], numbers[i + 1], numbers[i + 2]}) >= corners.size()) return nullptr;
    const CollisionTriangle triangle{corners[numbers[i]], corners[numbers[i + 1]], corners[numbers[i + 2]]};
    if (triangle.Normal() != Vector3{}) triangles.push_back(triangle);
  }
  if (triangles.empty()) return nullptr;
  return std::make_shared<TriangleList>(std::move(triangles), std::vector<Vector3>{});
}

CollisionShape::Shared CollisionShape::HullOf(std::span<const Vector3> points) {
  if (points.empty()) return nullptr;
  btConvexHullComputer hull;
  hull.compute(&points[0].x, sizeof(Vector3), static_cast<int>(points.size()), 0, 0);
  std::vector<Vector3> corners;
  for (int i = 0; i < hull.vertices.size(); i++) corners.push_back(points[hull.original_vertex_index[i]]);

  std::vector<CollisionTriangle> triangles;
  for (int face = 0; face < hull.faces.size(); face++) {
    const btConvexHullComputer::Edge& first = hull.edges[hull.faces[face]];
    const int fan = first.getSourceVertex();
    for (auto* edge = first.getNextEdgeOfFace(); edge->getTargetVertex() != fan;
         edge = edge->getNextEdgeOfFace())
      triangles.push_back({corners[fan], corners[edge->getSourceVertex()], corners[edge->getTargetVertex()]});
  }
  if (triangles.empty()) return nullptr;
  return std::make_shared<TriangleList>(std::move(triangles), std::move(corners));
}

CollisionShape::Shared CollisionShape::FromHeights(std::vector<float> heights, int columns, float cellSize) {
  if (columns < 2 || heights.size() < 2 * static_cast<size_t>(columns) || cellSize <= 0) return nullptr;
  return std::make_shared<GroundHeights>(std::move(heights), columns, cellSize);
}

void CollisionShape::TrianglesIn(const Box& region, const TriangleVisit& visit) const {
  tree.In(region, [&](int leaf) { TrianglesOf(leaf, region, visit); });
}

void CollisionShape::TrianglesAlong(const ThickRay& ray, const float& length,
                                    const TriangleVisit& visit) const {
  tree.Along(ray, length,
             [&](int leaf, ThickRay::Stretch stretch) { TrianglesOf(leaf, ray.Around(stretch), visit); });
}
