/*
 * Builds the triangles of each chunk at several levels of detail. One Lattice samples the heights
 * and works out, from the finest triangles up, how far off the ground would be without a corner.
 * LevelMaker halves triangles until that error fits its level, then hangs skirts from the chunk's
 * border. MakeGroundMesh builds the chunks once to count them, and write builds them again into
 * the caller's buffers, so both runs must give the same result.
 */
#include "picture/maps/ground_mesh.h"

#include <array>

#include "base/parallel.h"
#include "picture/recipes/own_types.h"

// A chunk is two triangles that are halved again and again, wherever the ground is further off than allowed.
namespace {
// A power of two, so that each halving down to single cells meets a whole corner of the lattice.
constexpr int Cells = 32;  // along a chunk
constexpr float UsualChunkWidth = 37.5f;

struct Triangle {
  ivec2 a, b, c;  // a-b is its long side
  ivec2 Middle() const { return (a + b) / 2; }
  bool IsSmallest() const { return std::abs(a.x - c.x) + std::abs(a.y - c.y) <= 1; }
  // Each half has its right angle at the old middle. Its corners run round the same way as before,
  // so that all triangles face the same side.
  std::array<Triangle, 2> Halves() const { return {{{c, a, Middle()}, {b, c, Middle()}}}; }
};
const Triangle Largest[] = {{{0, 0}, {Cells, Cells}, {Cells, 0}}, {{Cells, Cells}, {0, 0}, {0, Cells}}};

// All triangles of a chunk that can be halved, by size, the largest first.
std::vector<std::vector<Triangle>> Generations() {
  std::vector<std::vector<Triangle>> all;
  // Triangles of one generation are equally large, so the first speaks for all. Their number
  // doubles from 2 to 1024; the 2048 smallest are left out, as they have no corner at their
  // middle.
  for (std::vector<Triangle> next(Largest, Largest + 2); !next[0].IsSmallest();) {
    all.push_back(std::exchange(next, {}));
    for (const Triangle& triangle : all.back())
      for (const Triangle& half : triangle.Halves()) next.push_back(half);
  }
  return all;
}

// One for the whole map, so that chunks agree on the corners along their borders.
class Lattice {
 public:
  struct Point {
    float height = 0;
    float error = 0;  // of leaving it out, and with it all that need it
  };

  // The chunk width gives way to fit the map: 600 metres make 16 chunks across and 513 corners
  // along a side.
  explicit Lattice(const Landscape& map)
      : across(int(map.grid.size / UsualChunkWidth + .5f)),
        side(across * Cells + 1),
        mapSize(map.grid.size),
        points(side * side) {
    InParallel(side, [&](int y) {
      for (int x = 0; x < side; x++) {
        const vec2 place = Place({x, y});
        points[y * side + x].height = map.HeightAt({place.x, 0, place.y});
      }
    });
    // The finest first: a triangle must be halved wherever one of its parts is.
    static const std::vector<std::vector<Triangle>> generations = Generations();
    // All chunks finish one size before the next begins. So a corner on a border holds the larger
    // error of both sides before a coarser triangle of either chunk reads it.
    for (auto triangles = generations.rbegin(); triangles != generations.rend(); ++triangles)
      for (int chunk = 0; chunk < across * across; chunk++)
        for (const Triangle& triangle : *triangles) NoteError(CornerOf(chunk), triangle);
  }

  // Must be declared before side and points, which are computed from it, as members are
  // initialized in that order.
  const int across;  // chunks

  ivec2 CornerOf(int chunk) const { return ivec2(chunk % across, chunk / across) * Cells; }
  vec2 Place(ivec2 at) const { return vec2(at) * (mapSize / float(side - 1)) - mapSize / 2; }
  const Point& operator[](ivec2 at) const { return points[at.y * side + at.x]; }

  std::pair<float, float> LowestAndHighest(ivec2 corner, int cells) const {
    float lowest = (*this)[corner].height, highest = lowest;
    for (int y = 0; y <= cells; y++)
      for (int x = 0; x <= cells; x++) {
        lowest = std::min(lowest, (*this)[corner + ivec2(x, y)].height);
        highest = std::max(highest, (*this)[corner + ivec2(x, y)].height);
      }
    return {lowest, highest};
  }

 private:
  const int side;
  const float mapSize;
  std::vector<Point> points;

  void NoteError(ivec2 corner, const Triangle& triangle) {
    const auto at = [&](ivec2 way) -> Point& { return points[(corner.y + way.y) * side + corner.x + way.x]; };
    Point& middle = at(triangle.Middle());
    // With heights of 2 and 4 at the ends and 3.5 in the middle, the long side would pass .5 below
    // the ground.
    const float own = std::fabs((at(triangle.a).height + at(triangle.b).height) / 2 - middle.height);
    middle.error = std::max(middle.error, own);
    for (const Triangle& half : triangle.Halves())
      if (!half.IsSmallest()) middle.error = std::max(middle.error, at(half.Middle()).error);
  }
};

struct ChunkMesh {
  GroundChunk chunk;  // its ranges count from its own first index
  std::vector<Vector3> vertices;
  std::vector<uint32_t> indices;
};

// Appends one level of a chunk to the mesh. Triangles share their corners within the level, but
// not with other levels.
class LevelMaker {
 public:
  LevelMaker(const Lattice& lattice, ivec2 corner, float allowed, ChunkMesh& mesh)
      : lattice(lattice), corner(corner), allowed(allowed), mesh(mesh) {
    known.fill(-1);
  }

  GroundChunk::Range Make() {
    const auto first = uint32_t(mesh.indices.size());
    for (const Triangle& triangle : Largest) Add(triangle);
    const auto count = uint32_t(mesh.indices.size()) - first;
    // The skirts come last, so that one start serves both counts.
    for (const auto& [from, to] : border) AddSkirt(from, to);
    return {first, count, uint32_t(mesh.indices.size()) - first};
  }

 private:
  static constexpr int side = Cells + 1;
  const Lattice& lattice;
  const ivec2 corner;
  const float allowed;
  ChunkMesh& mesh;
  std::array<int, side * side> known;
  std::vector<std::pair<uint32_t, uint32_t>> border;

  void Add(const Triangle& triangle) {
    // Two triangles with the same long side ask the same corner, even across chunks of one level.
    // They are halved together, and no gap opens between them.
    if (!triangle.IsSmallest() && lattice[corner + triangle.Middle()].error > allowed) {
      for (const Triangle& half : triangle.Halves()) Add(half);
      return;
    }
    const auto [a, b, c] = triangle;
    for (const auto& [from, to] : {std::pair{a, b}, {b, c}, {c, a}}) {
      mesh.indices.push_back(Vertex(from));
      if ((from.x == to.x && from.x % Cells == 0) || (from.y == to.y && from.y % Cells == 0))
        border.emplace_back(Vertex(from), Vertex(to));
    }
  }

  uint32_t Vertex(ivec2 at) {
    int& index = known[at.y * side + at.x];
    if (index < 0) {
      index = int(mesh.vertices.size());
      const vec2 place = lattice.Place(corner + at);
      mesh.vertices.push_back({place.x, lattice[corner + at].height, place.y});
    }
    return uint32_t(index);
  }

  // The skirt hangs .6 metres down at the finest level and 8.5 at the coarsest. Its edge is taken
  // backwards, so that it faces outwards.
  void AddSkirt(uint32_t from, uint32_t to) {
    const auto lower = uint32_t(mesh.vertices.size());
    for (const uint32_t upper : {from, to})
      mesh.vertices.push_back(mesh.vertices[upper] - Up * (.5f + allowed * 2));
    mesh.indices.insert(mesh.indices.end(), {to, from, lower, to, lower, lower + 1});
  }
};

ChunkMesh MeshOfChunk(const Lattice& lattice, int number) {
  const ivec2 corner = lattice.CornerOf(number);
  ChunkMesh mesh;
  GroundChunk& chunk = mesh.chunk;
  chunk.from = Own(lattice.Place(corner));
  chunk.to = Own(lattice.Place(corner + Cells));
  std::tie(chunk.lowest, chunk.highest) = lattice.LowestAndHighest(corner, Cells);
  // A level has at most 1089 corners and 256 more below its skirts. Five levels make 6725
  // vertices, which 16-bit indices can count.
  for (int level = 0; level < GroundLevels; level++)
    chunk.levels[level] = LevelMaker(lattice, corner, GroundErrors[level], mesh).Make();
  return mesh;
}
}  // namespace

GroundMesh MakeGroundMesh(const Landscape& map) {
  // Shared, because write keeps hold of it after this function has returned.
  const auto lattice = std::make_shared<const Lattice>(map);
  const int count = lattice->across * lattice->across;
  GroundMesh mesh{.chunks = std::vector<GroundChunk>(count), .chunksAcross = lattice->across};
  // Each job fills only its own slots, one place further on. The loop below turns counts into
  // starts: chunks of 10 and 20 vertices give 0, 10 and 30, the last being the total.
  std::vector<size_t> firstVertex(count + 1), firstIndex(count + 1);
  InParallel(count, [&](int i) {
    const ChunkMesh part = MeshOfChunk(*lattice, i);
    mesh.chunks[i] = part.chunk;
    firstVertex[i + 1] = part.vertices.size();
    firstIndex[i + 1] = part.indices.size();
  });
  for (int i = 0; i < count; i++) {
    // Only the ranges move; the indices themselves go on counting from the chunk's first vertex.
    for (GroundChunk::Range& level : mesh.chunks[i].levels) level.first += uint32_t(firstIndex[i]);
    mesh.chunks[i].firstVertex = uint32_t(firstVertex[i]);
    mesh.vertexCount = firstVertex[i + 1] += firstVertex[i];
    mesh.indexCount = firstIndex[i + 1] += firstIndex[i];
  }
  mesh.write = [=](Vector3* vertices, uint16_t* indices) {
    InParallel(count, [&](int i) {
      const ChunkMesh part = MeshOfChunk(*lattice, i);
      std::ranges::copy(part.vertices, vertices + firstVertex[i]);
      std::ranges::copy(part.indices, indices + firstIndex[i]);
    });
  };
  return mesh;
}
