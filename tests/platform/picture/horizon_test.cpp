/*
 * Tests the hiding of things behind hills, and the ground mesh, against slow but plain reckonings
 * made here. Random looks over real maps walk the lines of sight in small steps and compare the
 * outcome with the horizon's answer; LookFrom has to come before Hides, which answers for the
 * latest viewpoint. The mesh test writes out the whole ground, pairs the sides of its triangles
 * and measures how far they sink below the lowest ground.
 */
#include "picture/maps/horizon.h"

#include <doctest/doctest.h>

#include <set>

#include "base/easing.h"
#include "base/random.h"
#include "picture/maps/ground_mesh.h"
#include "picture/recipes/own_types.h"
#include "support/test_game.h"

namespace {
constexpr float Sag = .015f;

// With the ground as low as it may be drawn.
bool MeetsGround(const Landscape& map, Vector3 eye, Vector3 goal) {
  const float length = Distance(eye, goal);
  for (float way = 0; way < length; way += .5f) {
    const Vector3 place = Blend(eye, goal, way / length);
    // Points off the map count as open air. The allowance grows with the way already gone, so near
    // the eye the ground blocks at almost its true height.
    if (map.Holds(place) && place.y < map.HeightAt(place) - Sag * way) return true;
  }
  return false;
}

bool IsRimSeen(const Landscape& map, Vector3 eye, Vector3 top, float radius) {
  // Twelve points on a level ring stand for the whole rim, and a single free line of sight is
  // enough to call it seen.
  for (float angle = 0; angle < 360; angle += 30)
    if (!MeetsGround(map, eye, top + About(Up, angle) * Forward * radius)) return true;
  return false;
}

Vector3 SomewhereOver(Random& random, const Landscape& map, float reach, float highest) {
  // The map is centred on the origin, so a reach of .5 spans all of it and .45 keeps away from its
  // edge.
  const Vector3 place = Vector3{random.Real(-reach, reach), 0, random.Real(-reach, reach)} * map.grid.size;
  return place + Up * (map.HeightAt(place) + random.Real(.5f, highest));
}

float FloorAt(const GroundFloors& floors, Vector3 place) {
  // Moves a place from the range of minus to plus half the size into cell numbers: the middle of
  // the map falls in cell across / 2. A place right on the far edge would give the cell past the
  // last.
  const auto cell = [&](float way) { return int((way / floors.size + .5f) * float(floors.across)); };
  return floors.heights[cell(place.z) * floors.across + cell(place.x)];
}

struct WrittenMesh : GroundMesh {
  // The base is built first, then the two vectors take their lengths from its counts, and only
  // then does the body fill them. The vectors therefore need their initialisers.
  explicit WrittenMesh(const Landscape& map) : GroundMesh(MakeGroundMesh(map)) {
    write(vertices.data(), indices.data());
  }
  std::vector<Vector3> vertices = std::vector<Vector3>(vertexCount);
  std::vector<std::uint16_t> indices = std::vector<std::uint16_t>(indexCount);
};

void ForEachTriangle(const WrittenMesh& mesh, const GroundChunk& chunk, int level, const auto& work) {
  const GroundChunk::Range& range = chunk.levels[level];
  // Indices count from the chunk's own first vertex, not from the start of the whole mesh, which
  // is how 16 bits can reach them.
  const Vector3* vertices = &mesh.vertices[chunk.firstVertex];
  for (auto i = range.first; i < range.first + range.count; i += 3)
    work(vertices[mesh.indices[i]], vertices[mesh.indices[i + 1]], vertices[mesh.indices[i + 2]]);
}
}  // namespace

TEST_CASE("The horizon hides much of what lies behind hills, and nothing that is seen") {
  TestGame game;
  Random random;
  for (const std::string name : {"NEWMARS", "Needles", "Leviathan"}) {
    CAPTURE(name);
    const Asset<Landscape> map = Assets::Find<Landscape>(name);
    Horizon horizon(*map);
    int behindHills = 0, hidden = 0, wronglyHidden = 0;
    for (int look = 0; look < 40; look++) {
      // One look in four may start up to 80 metres above the ground, the others stay within 5,
      // where hills cover far more.
      const Vector3 eye = SomewhereOver(random, *map, .45f, look % 4 ? 5 : 80);
      horizon.LookFrom({.pose = {eye, {}}}, Sag);
      for (int thing = 0; thing < 50; thing++) {
        const Vector3 top = SomewhereOver(random, *map, .5f, 20);
        const float radius = thing % 2 ? 1 : 27;
        const bool isSeen = IsRimSeen(*map, eye, top, radius), isHidden = horizon.Hides(AsVec(top), radius);
        behindHills += !isSeen;
        hidden += isHidden;
        wronglyHidden += isSeen && isHidden;
      }
    }
    CHECK(wronglyHidden == 0);
    CHECK(hidden > behindHills * .7);
  }
}

TEST_CASE("Hills hide nothing from below the ground, from beyond the map, or without perspective") {
  TestGame game;
  const Asset<Landscape> map = Assets::Find<Landscape>("NEWMARS");
  Horizon horizon(*map);
  const auto hidesBuried = [&](const Viewpoint& viewpoint) {
    horizon.LookFrom(viewpoint, Sag);
    return horizon.Hides({100, -100, 0}, 1);
  };
  const Vector3 ground = Up * map->HeightAt({});
  CHECK(hidesBuried({.pose = {ground + Up * 3, {}}}));
  CHECK_FALSE(hidesBuried({.pose = {ground - Up * 3, {}}}));
  // The map ends at half its size from the middle, so this eye stands well outside it.
  CHECK_FALSE(hidesBuried({.pose = {{map->grid.size, 300, 0}, {}}}));
  CHECK_FALSE(hidesBuried({.pose = {ground + Up * 3, {}}, .flatSize = 100}));
}

TEST_CASE("Each level of the ground is one sheet without cracks, and sags no more than promised") {
  TestGame game;
  const Asset<Landscape> map = Assets::Find<Landscape>("NEWMARS");
  const WrittenMesh mesh(*map);
  const GroundFloors floors(*map);
  const auto isOnEdge = [&](float x, float z) {
    return std::max(std::abs(x), std::abs(z)) > map->grid.size / 2 - .01f;
  };
  for (int level = 2; level < GroundLevels; level++) {
    CAPTURE(level);
    // Sides of triangles still waiting for a neighbour, as x and z of the start and of the end. A
    // neighbour wound the same way walks the shared side backwards.
    std::set<std::array<float, 4>> openSides;
    float sag = 0;
    for (const GroundChunk& chunk : mesh.chunks)
      ForEachTriangle(mesh, chunk, level, [&](Vector3 a, Vector3 b, Vector3 c) {
        // A side first looks for its reverse and removes it; only without a match does it wait
        // itself. A corner in the middle of a neighbour's side would leave three sides unmatched,
        // the long one and its two halves.
        for (const auto& [from, to] : {std::pair{a, b}, {b, c}, {c, a}})
          if (!openSides.erase({to.x, to.z, from.x, from.z})) openSides.insert({from.x, from.z, to.x, to.z});
        const Vector3 middle = (a + b + c) / 3;
        // Only the middle of the triangle is measured, as the height by which it lies below the
        // floor of its cell.
        sag = std::max(sag, FloorAt(floors, middle) - middle.y);
      });
    // What is left without a partner may only run along the border of the map.
    CHECK(std::ranges::all_of(
        openSides, [&](auto side) { return isOnEdge(side[0], side[1]) && isOnEdge(side[2], side[3]); }));
    CHECK(sag < GroundErrors[level] * ErrorsAddUpTo);
  }
}
