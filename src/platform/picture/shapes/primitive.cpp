/*
 * Builds boxes, turned bodies, extrusions, lofts, tubes, rocks and flat marks by appending loose
 * triangles to a list that the caller owns. AddTriangle is the way into that list; AddQuad and
 * AddPlaced go through it, and AddPlaced also sets texture places. Lofts and tubes first become
 * rings of points, which AddSkin coarsens, joins and closes. Normals are not set here, nor are
 * texture places for boxes, extrusions, rocks and the lids of a skin. Winding is consistent within
 * a solid but need not face outwards.
 */
#include "picture/shapes/primitive.h"

#include <array>
#include <map>

#include "picture/recipes/noise.h"
#include "picture/shapes/coarsen.h"

void AddTriangle(ShapeTriangles& solid, vec3 a, vec3 b, vec3 c, bool edge) {
  ShapeTriangle triangle;
  triangle.corner[0] = a;
  triangle.corner[1] = b;
  triangle.corner[2] = c;
  triangle.edge = edge;
  solid.push_back(triangle);
}

static void AddQuad(ShapeTriangles& solid, vec3 a, vec3 b, vec3 c, vec3 d, bool edge = false) {
  AddTriangle(solid, a, b, c, edge);
  AddTriangle(solid, a, c, d, edge);
}

static void AddPlaced(ShapeTriangles& solid, const vec3 (&corner)[3], const vec2 (&uv)[3],
                      bool edge = false) {
  AddTriangle(solid, corner[0], corner[1], corner[2], edge);
  solid.back().hasUv = true;
  for (int i = 0; i < 3; i++) solid.back().uv[i] = uv[i];
}

void AddBox(ShapeTriangles& solid, vec3 size, float bevel, vec2 taper, vec2 shift) {
  const vec3 half = size * .5f;
  // The bevel stays below half of the thinnest side, so opposite bevels cannot meet: for a size of
  // 2, 2, .2 a bevel of .3 becomes .95 * .1 = .095.
  bevel = std::min(bevel, .95f * std::min({half.x, half.y, half.z}));
  const vec3 middle(shift.x * .5f, 0, shift.y * .5f);
  // The corner of a box as the face across `axis` sees it: each corner has three, a bevel apart.
  auto corner = [&](int x, int y, int z, int axis) {
    vec3 inwards(x ? -bevel : bevel, y ? -bevel : bevel, z ? -bevel : bevel);
    inwards[axis] = 0;
    vec3 point = vec3(x ? half.x : -half.x, y ? half.y : -half.y, z ? half.z : -half.z) + inwards;
    // 0 at the bottom and 1 at the top, so taper and shift leave the bottom as it is. The division
    // needs a size.y above 0.
    const float height = (point.y + half.y) / (2 * half.y);
    point.x = point.x * mix(1.f, taper.x, height) + shift.x * height;
    point.z = point.z * mix(1.f, taper.y, height) + shift.y * height;
    return point;
  };
  auto face = [&](vec3 a, vec3 b, vec3 c, vec3 d, bool edge) {
    // A tapered bevel strip need not be flat, so the normals of both halves are summed. Swapping b
    // and d reverses the winding but keeps the diagonal.
    const vec3 normal = cross(b - a, c - a) + cross(c - a, d - a);
    if (dot(normal, (a + b + c + d) * .25f - middle) < 0) std::swap(b, d);
    AddQuad(solid, a, b, c, d, edge);
  };
  for (int u = 0; u < 2; u++) {
    face(corner(u, 0, 0, 0), corner(u, 1, 0, 0), corner(u, 1, 1, 0), corner(u, 0, 1, 0), false);
    face(corner(0, u, 0, 1), corner(1, u, 0, 1), corner(1, u, 1, 1), corner(0, u, 1, 1), false);
    face(corner(0, 0, u, 2), corner(1, 0, u, 2), corner(1, 1, u, 2), corner(0, 1, u, 2), false);
  }
  // Without a bevel the three variants of a corner coincide and the strips would have no area.
  // With one the box grows from 12 to 44 triangles: 12 strips of two and 8 corners of one.
  if (bevel <= 0) return;
  for (int u = 0; u < 2; u++)
    for (int v = 0; v < 2; v++) {
      face(corner(u, v, 0, 0), corner(u, v, 1, 0), corner(u, v, 1, 1), corner(u, v, 0, 1), true);
      face(corner(u, 0, v, 0), corner(u, 1, v, 0), corner(u, 1, v, 2), corner(u, 0, v, 2), true);
      face(corner(0, u, v, 1), corner(1, u, v, 1), corner(1, u, v, 2), corner(0, u, v, 2), true);
      for (int w = 0; w < 2; w++) {
        vec3 a = corner(u, v, w, 0), b = corner(u, v, w, 1), c = corner(u, v, w, 2);
        if (dot(cross(b - a, c - a), a - middle) < 0) std::swap(b, c);
        AddTriangle(solid, a, b, c, true);
      }
    }
}

void AddLathe(ShapeTriangles& solid, const std::vector<OutlinePoint>& outline, int segments, float star,
              bool plainLids) {
  float widest = 0, along = 0;
  for (auto& point : outline) widest = std::max(widest, point.radius);
  // The same count serves every radius of the body: a widest radius of .5 gives round(1.57) = 2
  // and so 4 tiles.
  const float tiles = 2.f * std::max(1.f, std::round(widest * FullTurn / 2));  // whole ones, or a seam shows
  auto place = [&](const OutlinePoint& point, int i) {
    const float angle = i * FullTurn / segments;
    // With `star` below 1 the number of segments must be even, as corner `segments` has to land on
    // corner 0, which is not drawn in.
    const float radius = point.radius * (star < 1 && (i & 1) && point.radius > .93f * widest ? star : 1.f);
    return vec3(std::cos(angle) * radius, point.height, std::sin(angle) * radius);
  };
  for (size_t k = 0; k + 1 < outline.size(); k++) {
    const OutlinePoint &from = outline[k], &to = outline[k + 1];
    const float length = std::hypot(to.radius - from.radius, to.height - from.height);
    // A strip that rises little for its width takes its texture places from x and z, as wrapping
    // would pinch the texture at the centre. From radius .5 to 0 a rise of .1 is a cap, since .1 <
    // .15.
    const bool isCap = std::fabs(to.height - from.height) < .3f * std::fabs(to.radius - from.radius);
    // Without a point in its middle a flat lid takes two triangles less, and a coarser shade.
    const bool isLid = plainLids && from.height == to.height && std::min(from.radius, to.radius) == 0;
    // A fan from corner 0 of the rim. The swap makes it wind as the strips do when the centre
    // comes first.
    for (int i = 1; isLid && i + 1 < segments; i++) {
      const OutlinePoint& rim = from.radius > 0 ? from : to;
      vec3 a = place(rim, 0), b = place(rim, i), c = place(rim, i + 1);
      if (from.radius == 0) std::swap(b, c);
      AddPlaced(solid, {a, b, c}, {{a.x, a.z}, {b.x, b.z}, {c.x, c.z}});
    }
    for (int i = 0; !isLid && i < segments; i++) {
      const vec3 a = place(from, i), b = place(from, i + 1), c = place(to, i + 1), d = place(to, i);
      const float left = i * tiles / segments, right = (i + 1) * tiles / segments;
      vec2 ua(left, along), ub(right, along), uc(right, along + length), ud(left, along + length);
      if (isCap) {
        ua = {a.x, a.z};
        ub = {b.x, b.z};
        uc = {c.x, c.z};
        ud = {d.x, d.z};
      }
      if (from.radius > 1e-5f) AddPlaced(solid, {a, b, c}, {ua, ub, uc}, to.edge);
      if (to.radius > 1e-5f) AddPlaced(solid, {a, c, d}, {ua, uc, ud}, to.edge);
    }
    along += length;
  }
}

static float Side(vec2 a, vec2 b, vec2 c) {
  return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
}

// Cuts one corner after the other off a simple outline that runs counter-clockwise.
static std::vector<ivec3> CutIntoTriangles(const std::vector<vec2>& outline) {
  std::vector<ivec3> triangles;
  std::vector<int> left(outline.size());
  for (size_t i = 0; i < left.size(); i++) left[i] = int(i);
  while (left.size() >= 3) {
    const int count = int(left.size());
    int cut = -1;
    for (int i = 0; i < count && cut < 0; i++) {
      const int a = left[(i + count - 1) % count], b = left[i], c = left[(i + 1) % count];
      // A corner that bends inwards or runs straight cannot be cut. The last three points are
      // taken in any case, so that a flat remainder also ends the loop.
      if (Side(outline[a], outline[b], outline[c]) <= 1e-9f && count > 3) continue;
      const bool isFree = std::none_of(left.begin(), left.end(), [&](int k) {
        return k != a && k != b && k != c && Side(outline[a], outline[b], outline[k]) >= 0 &&
               Side(outline[b], outline[c], outline[k]) >= 0 && Side(outline[c], outline[a], outline[k]) >= 0;
      });
      if (isFree) {
        triangles.push_back({a, b, c});
        cut = i;
      }
    }
    // An outline that crosses itself can run out of corners to cut; this ends the loop with the
    // triangles found so far.
    if (cut < 0) break;
    left.erase(left.begin() + cut);
  }
  return triangles;
}

// Shifts the sides to their left, which is inwards only for a counter-clockwise outline.
// Neighbouring points must differ, as their difference is normalized.
static std::vector<vec2> Inset(const std::vector<vec2>& outline, float width) {
  const size_t count = outline.size();
  std::vector<vec2> inset(count);
  for (size_t i = 0; i < count; i++) {
    const vec2 before = normalize(outline[i] - outline[(i + count - 1) % count]);
    const vec2 after = normalize(outline[(i + 1) % count] - outline[i]);
    const vec2 normal(-before.y, before.x), both = normal + vec2(-after.y, after.x);
    // On a straight run the dot product is 2 and the point moves by width; at a right angle it is
    // 1 and the point moves by 1.41 * width. The floor of .35 keeps sharp corners from shooting
    // far off.
    inset[i] = outline[i] + both * (width / std::max(.35f, dot(both, normal)));
  }
  return inset;
}

void AddExtrusion(ShapeTriangles& solid, std::vector<vec2> outline, float depth, float bevel, float taper,
                  int axis) {
  const int count = int(outline.size());
  float area = 0;
  vec2 middle(0);
  for (int i = 0; i < count; i++) {
    const vec2 a = outline[i], b = outline[(i + 1) % count];
    area += a.x * b.y - b.x * a.y;
    middle += a / float(count);
  }
  // The sum is twice the signed area. Below 0 the outline runs clockwise, which neither Inset nor
  // CutIntoTriangles can take.
  if (area < 0) std::reverse(outline.begin(), outline.end());
  auto place = [&](vec2 point, float z) {
    point = middle + (point - middle) * mix(1.f, taper, z / depth + .5f);
    // Axes 0 and 1 swap two coordinates, which mirrors the solid and turns its winding inwards.
    return axis == 0 ? vec3(z, point.y, point.x) : axis == 1 ? vec3(point.x, z, point.y) : vec3(point, z);
  };
  const std::vector<vec2> end = bevel > 0 ? Inset(outline, bevel) : outline;
  const float back = -depth / 2, front = depth / 2;
  for (int i = 0; i < count; i++) {
    const int j = (i + 1) % count;
    // The walls stop a bevel short of both ends, so the bevel has to stay below half the depth.
    AddQuad(solid, place(outline[i], back + bevel), place(outline[j], back + bevel),
            place(outline[j], front - bevel), place(outline[i], front - bevel));
    if (bevel <= 0) continue;
    AddQuad(solid, place(end[i], back), place(end[j], back), place(outline[j], back + bevel),
            place(outline[i], back + bevel), true);
    AddQuad(solid, place(outline[i], front - bevel), place(outline[j], front - bevel), place(end[j], front),
            place(end[i], front), true);
  }
  for (auto& cut : CutIntoTriangles(end)) {
    AddTriangle(solid, place(end[cut.x], front), place(end[cut.y], front), place(end[cut.z], front));
    AddTriangle(solid, place(end[cut.x], back), place(end[cut.z], back), place(end[cut.y], back));
  }
}

static vec3 MiddleOf(const std::vector<vec3>& ring) {
  vec3 sum(0);
  for (auto& point : ring) sum += point;
  return sum / float(ring.size());
}

// An end that is finer than the grain needs no lid, and half as many triangles lead to it.
static void DrawToPoint(std::vector<vec3>& end, const std::vector<vec3>& next, float grain) {
  const auto radius = [](const std::vector<vec3>& ring) {
    float most = 0;
    for (const vec3 point : ring) most = std::max(most, distance(point, MiddleOf(ring)));
    return most;
  };
  // The points all stay in the ring, merely in one place, so AddSkin can go on pairing them by
  // index. The second bound keeps an end blunt that is nearly as wide as its neighbour; a grain of
  // 0 draws nothing together.
  if (radius(end) < std::min(grain * 1.5f, radius(next) * .45f)) std::ranges::fill(end, MiddleOf(end));
}

// Joins rings of equally many points to a skin and closes both ends.
static void AddSkin(ShapeTriangles& solid, Rings rings, float grain) {
  // Coarsening comes first, as the ends and the point count below are read from what it leaves. At
  // least two rings are needed.
  CoarsenRings(rings, grain);
  DrawToPoint(rings.front(), rings[1], grain);
  DrawToPoint(rings.back(), rings[rings.size() - 2], grain);
  const int count = int(rings[0].size());
  float girth = 0, along = 0;
  for (auto& ring : rings) {
    float length = 0;
    for (int i = 0; i < count; i++) length += distance(ring[i], ring[(i + 1) % count]);
    girth = std::max(girth, length);
  }
  // One count for all rings keeps the texture running straight on from ring to ring: a girth of 5
  // gives round(2.5) = 3 and so 6 tiles.
  const float tiles = 2.f * std::max(1.f, std::round(girth / 2));
  for (size_t k = 0; k + 1 < rings.size(); k++) {
    const auto &from = rings[k], &to = rings[k + 1];
    const float end = along + distance(MiddleOf(from), MiddleOf(to));
    for (int i = 0; i < count; i++) {
      const int j = (i + 1) % count;
      const float left = i * tiles / count, right = (i + 1) * tiles / count;
      AddPlaced(solid, {from[i], from[j], to[j]}, {{left, along}, {right, along}, {right, end}});
      AddPlaced(solid, {from[i], to[j], to[i]}, {{left, along}, {right, end}, {left, end}});
    }
    along = end;
  }
  // Both lids are fans from point 0, which suits rings without dents. The front one runs backwards
  // to match the winding of the skin.
  for (int i = 1; i + 1 < count; i++) {
    AddTriangle(solid, rings.front()[0], rings.front()[i + 1], rings.front()[i]);
    AddTriangle(solid, rings.back()[0], rings.back()[i], rings.back()[i + 1]);
  }
}

void AddLoft(ShapeTriangles& solid, const std::vector<LoftSection>& sections, int segments, int steps,
             float grain) {
  const int count = int(sections.size());
  // Reads a section as five floats in a row, so the order of the fields in LoftSection must not
  // change. An index beyond either end repeats the end section.
  auto value = [&](int i, int k) { return (&sections[clamp(i, 0, count - 1)].z)[k]; };
  // Bends a circle to a super-ellipse: power 2 leaves it round, while power 4 lifts .707 to .841
  // and pushes the corners out towards a box.
  auto bent = [](float x, float power) { return std::copysign(std::pow(std::fabs(x), 2 / power), x); };
  Rings rings;
  for (int i = 0; i < count; i++)
    for (int step = 0; step < (i < count - 1 ? steps : 1); step++) {
      // A span leaves its end to the next one, so the last section adds one ring of its own.
      float at[5];
      for (int k = 0; k < 5; k++)
        at[k] = OnCurve(value(i - 1, k), value(i, k), value(i + 1, k), value(i + 2, k), float(step) / steps);
      // Whatever the curve yields, the sizes stay above 0 and the power at 1, a diamond, or more.
      // Below that the ring would be dented.
      const float width = std::max(at[2], .004f), height = std::max(at[3], .004f),
                  power = std::max(1.f, at[4]);
      std::vector<vec3> ring;
      for (int a = 0; a < segments; a++) {
        const float angle = (a + .5f) * FullTurn / segments;
        ring.push_back({bent(std::cos(angle), power) * width * .5f,
                        at[1] + bent(std::sin(angle), power) * height * .5f, at[0]});
      }
      rings.push_back(ring);
    }
  AddSkin(solid, std::move(rings), grain);
}

void AddTube(ShapeTriangles& solid, const std::vector<vec3>& points, float from, float to, int segments,
             int steps, float flat, float grain) {
  const int count = int(points.size());
  std::vector<vec3> line;
  // Three points and four steps make 2 * 4 + 1 = 9 rings. Two points are the least, as line[1] is
  // read below.
  for (int i = 0; i < count - 1; i++)
    for (int step = 0; step < steps; step++)
      line.push_back(OnCurve(points[std::max(0, i - 1)], points[i], points[i + 1],
                             points[std::min(count - 1, i + 2)], float(step) / steps));
  line.push_back(points.back());
  Rings rings;
  vec3 up = std::fabs(normalize(line[1] - line[0]).y) > .9f ? vec3(0, 0, 1) : vec3(0, 1, 0);
  for (size_t i = 0; i < line.size(); i++) {
    const vec3 along = normalize(line[std::min(line.size() - 1, i + 1)] - line[i ? i - 1 : 0]);
    const vec3 side = normalize(cross(up, along));
    // Each ring inherits `up` from the one before, turned just enough to stand square to the line.
    // A fixed one would fail where the tube runs along it.
    up = cross(along, side);
    const float radius = mix(from, to, float(i) / float(line.size() - 1));
    std::vector<vec3> ring;
    for (int a = 0; a < segments; a++) {
      const float angle = a * FullTurn / segments;
      ring.push_back(line[i] + (side * std::cos(angle) + up * (std::sin(angle) * flat)) * radius);
    }
    rings.push_back(ring);
  }
  AddSkin(solid, std::move(rings), grain);
}

static void AddBall(std::vector<vec3>& points, std::vector<ivec3>& faces, int fineness) {
  const float t = (1 + std::sqrt(5.f)) / 2;  // an icosahedron, its faces split in four again and again
  points = {{-1, t, 0},  {1, t, 0},  {-1, -t, 0}, {1, -t, 0}, {0, -1, t},  {0, 1, t},
            {0, -1, -t}, {0, 1, -t}, {t, 0, -1},  {t, 0, 1},  {-t, 0, -1}, {-t, 0, 1}};
  faces = {{0, 11, 5},  {0, 5, 1},  {0, 1, 7},  {0, 7, 10}, {0, 10, 11}, {1, 5, 9}, {5, 11, 4},
           {11, 10, 2}, {10, 7, 6}, {7, 1, 8},  {3, 9, 4},  {3, 4, 2},   {3, 2, 6}, {3, 6, 8},
           {3, 8, 9},   {4, 9, 5},  {2, 4, 11}, {6, 2, 10}, {8, 6, 7},   {9, 8, 1}};
  for (auto& point : points) point = normalize(point);
  for (int round = 0; round < fineness; round++) {
    // Faces that share an edge find the same new point here, so the skin stays closed when AddRock
    // moves the points. Sorting the pair makes the key independent of direction.
    std::map<std::pair<int, int>, int> middles;
    auto middle = [&](int a, int b) {
      auto [found, isNew] = middles.try_emplace(std::minmax(a, b), int(points.size()));
      if (isNew) points.push_back(normalize(points[a] + points[b]));
      return found->second;
    };
    // Each face becomes four with the same winding: a fineness of 2 gives 20 * 16 = 320.
    std::vector<ivec3> finer;
    for (auto& face : faces) {
      const int a = middle(face.x, face.y), b = middle(face.y, face.z), c = middle(face.z, face.x);
      finer.insert(finer.end(), {{face.x, a, c}, {face.y, b, a}, {face.z, c, b}, {a, b, c}});
    }
    faces = finer;
  }
}

// A ball, cut by random planes into facets, then made uneven.
void AddRock(ShapeTriangles& solid, float radius, int seed, float roughness, vec3 squash, int fineness) {
  std::vector<vec3> points;
  std::vector<ivec3> faces;
  AddBall(points, faces, fineness);
  std::array<vec4, 11> cuts;
  for (int i = 0; i < int(cuts.size()); i++)
    cuts[i] = vec4(normalize(vec3(Hashed(i, seed, 1), Hashed(i, seed, 2), Hashed(i, seed, 3)) * 2.f - 1.f),
                   .55f + .35f * Hashed(i, seed, 4));
  for (auto& point : points) {
    float reach = 1;
    for (auto& cut : cuts)
      if (const float towards = dot(vec3(cut), point); towards > .01f)
        reach = std::min(reach, cut.w / towards);
    const float coarse = SpaceNoise(point * 2.3f + float(seed), seed) - .5f;
    const float fine = SpaceNoise(point * 6.f + float(seed), seed) - .5f;
    point *= reach * radius * (1 + roughness * coarse + roughness * .4f * fine) * squash;
  }
  for (auto& face : faces) AddTriangle(solid, points[face.x], points[face.y], points[face.z]);
}

void AddMark(ShapeTriangles& solid, vec2 size, int cell, bool dark) {
  const vec2 half = size * .5f;
  const vec3 a(-half, 0), b(half.x, -half.y, 0), c(half, 0), d(-half.x, half.y, 0);
  AddPlaced(solid, {a, b, c}, {{1, 0}, {0, 0}, {0, 1}});  // u runs towards -x, or numbers read backwards
  AddPlaced(solid, {a, c, d}, {{1, 0}, {0, 1}, {1, 1}});
  // This marks all triangles in the list, also those that were there before, so a mark needs a
  // list of its own. Cell 0 is stored as 1, since 0 means no mark; 254 is the highest that fits.
  for (auto& triangle : solid) {
    triangle.cell = uint8_t(cell + 1);
    triangle.edge = dark;
  }
}
