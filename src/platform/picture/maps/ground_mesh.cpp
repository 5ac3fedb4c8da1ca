#include "picture/maps/ground_mesh.h"

#include <array>

#include "base/parallel.h"
#include "picture/recipes/own_types.h"

namespace {

// A chunk is two triangles that are halved again and again, wherever the ground is further off than allowed.
class Halving {
 public:
  static constexpr int cells = 32, side = cells + 1;

  Halving(const Landscape& map, vec2 corner, float step) : start(corner), cellSize(step) {
    for (int y = 0; y < side; y++)
      for (int x = 0; x < side; x++) {
        const vec2 place = Place({x, y});
        heights[y * side + x] = map.HeightAt({place.x, 0, place.y});
      }
    // The finest first: a triangle must be halved wherever one of its parts is.
    static const std::vector<Cut> cuts = AllCuts();
    for (auto cut = cuts.rbegin(); cut != cuts.rend(); ++cut) {
      const float own = std::fabs((heights[cut->a] + heights[cut->b]) / 2 - heights[cut->middle]);
      errors[cut->middle] = std::max({errors[cut->middle], own, errors[cut->left], errors[cut->right]});
    }
  }

  void Draw(float error, float skirt, std::vector<Vector3>& vertices, std::vector<uint32_t>& indices) {
    known.fill(-1);
    allowed = error;
    depth = skirt;
    points = &vertices;
    corners = &indices;
    Add({0, 0}, {cells, cells}, {cells, 0});
    Add({cells, cells}, {0, 0}, {0, cells});
  }

  std::array<float, side * side> heights;

 private:
  static int Index(ivec2 at) { return at.y * side + at.x; }
  vec2 Place(ivec2 at) const { return start + vec2(at) * cellSize; }

  static bool IsSmallest(ivec2 a, ivec2 c) { return std::abs(a.x - c.x) + std::abs(a.y - c.y) <= 1; }

  struct Cut {  // of the long side a-b; left and right: where both halves would be cut next
    int a, b, middle, left, right;
  };

  // All triangles that can be halved, the largest first.
  static std::vector<Cut> AllCuts() {
    struct Corners {
      ivec2 a, b, c;
    };
    std::vector<Corners> triangles = {{{0, 0}, {cells, cells}, {cells, 0}},
                                      {{cells, cells}, {0, 0}, {0, cells}}};
    std::vector<Cut> cuts;
    for (size_t i = 0; i < triangles.size(); i++) {
      const auto [a, b, c] = triangles[i];
      if (IsSmallest(a, c)) continue;
      const ivec2 middle = (a + b) / 2;
      const bool isLast = IsSmallest(c, middle);
      cuts.push_back({Index(a), Index(b), Index(middle), Index(isLast ? middle : (a + c) / 2),
                      Index(isLast ? middle : (b + c) / 2)});
      triangles.push_back({c, a, middle});
      triangles.push_back({b, c, middle});
    }
    return cuts;
  }

  void Add(ivec2 a, ivec2 b, ivec2 c) {
    const ivec2 middle = (a + b) / 2;
    if (!IsSmallest(a, c) && errors[Index(middle)] > allowed) {
      Add(c, a, middle);
      Add(b, c, middle);
      return;
    }
    corners->insert(corners->end(), {Vertex(a), Vertex(b), Vertex(c)});
    AddSkirt(a, b);
    AddSkirt(b, c);
    AddSkirt(c, a);
  }

  uint32_t Vertex(ivec2 at) {
    int& index = known[Index(at)];
    if (index < 0) {
      index = int(points->size());
      const vec2 place = Place(at);
      points->push_back({place.x, heights[Index(at)], place.y});
    }
    return uint32_t(index);
  }

  // Chunks of different levels do not meet exactly: a strip that hangs down hides the gap.
  void AddSkirt(ivec2 a, ivec2 b) {
    const bool onBorder = (a.x == b.x && a.x % cells == 0) || (a.y == b.y && a.y % cells == 0);
    if (!onBorder) return;
    const uint32_t first = Vertex(a), second = Vertex(b), lower = uint32_t(points->size());
    points->push_back((*points)[first] - Up * depth);
    points->push_back((*points)[second] - Up * depth);
    corners->insert(corners->end(), {second, first, lower, second, lower, lower + 1});
  }

  std::array<float, side * side> errors{};
  std::array<int, side * side> known;
  vec2 start;
  float cellSize, allowed = 0, depth = 0;
  std::vector<Vector3>* points = nullptr;
  std::vector<uint32_t>* corners = nullptr;
};

}  // namespace

GroundMesh MakeGroundMesh(const Landscape& map) {
  const int across = int(map.grid.size / 37.5f + .5f);
  const float width = map.grid.size / across;
  std::vector<GroundMesh> parts(across * across);
  InParallel(int(parts.size()), [&](int i) {
    GroundMesh& part = parts[i];
    GroundChunk chunk;
    const vec2 corner = vec2(i % across, i / across) * width - map.grid.size / 2;
    chunk.from = Own(corner);
    chunk.to = Own(corner + width);
    Halving ground(map, corner, width / Halving::cells);
    const auto [lowest, highest] = std::minmax_element(ground.heights.begin(), ground.heights.end());
    chunk.lowest = *lowest;
    chunk.highest = *highest;
    for (int level = 0; level < GroundLevels; level++) {
      chunk.levels[level].first = uint32_t(part.indices.size());
      ground.Draw(GroundErrors[level], .5f + GroundErrors[level] * 2, part.vertices, part.indices);
      chunk.levels[level].count = uint32_t(part.indices.size()) - chunk.levels[level].first;
    }
    part.chunks.push_back(chunk);
  });
  GroundMesh mesh;
  for (auto& part : parts) {
    for (auto& level : part.chunks[0].levels) level.first += uint32_t(mesh.indices.size());
    mesh.chunks.push_back(part.chunks[0]);
    for (uint32_t index : part.indices) mesh.indices.push_back(index + uint32_t(mesh.vertices.size()));
    mesh.vertices.insert(mesh.vertices.end(), part.vertices.begin(), part.vertices.end());
  }
  return mesh;
}
