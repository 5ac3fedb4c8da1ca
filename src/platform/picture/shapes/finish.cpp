/*
 * Turns a raw primitive into finished triangles of a shape. FinishSolid lays the texture while the
 * corners are still in the primitive's own space, then applies the pose, sets the winding, works
 * out normals from it and appends the result. That order matters, as each step builds on the one
 * before.
 */
#include <unordered_map>

#include "picture/recipes/noise.h"
#include "picture/shapes/primitive.h"

// Texture places in metres, seen along the axis that a face
// looks along most. A random start per solid hides repeats.
static void PlaceTexture(ShapeTriangles& solid, vec3 scale, int number) {
  const vec2 start = vec2(Hashed(number, 3), Hashed(number, 5)) * 7.f;
  for (auto& triangle : solid) {
    if (triangle.hasUv) continue;
    // Only the scale of the pose is applied, so the texture keeps its size in metres but turns
    // along with the solid.
    const vec3 a = triangle.corner[0] * scale, b = triangle.corner[1] * scale, c = triangle.corner[2] * scale;
    const vec3 facing = abs(cross(b - a, c - a));
    for (int k = 0; k < 3; k++) {
      const vec3 p = triangle.corner[k] * scale;
      triangle.uv[k] = start + (facing.y >= facing.x && facing.y >= facing.z ? vec2(p.x, p.z)
                                : facing.x > facing.z                        ? vec2(p.z, p.y)
                                                                             : vec2(p.x, p.y));
    }
  }
}

static bool LooksInwards(const ShapeTriangles& solid) {
  vec3 middle(0);
  for (auto& triangle : solid)
    for (auto& corner : triangle.corner) middle += corner / float(solid.size() * 3);
  // Sums signed volumes of the tetrahedra between the middle and each face; below 0 the faces are
  // wound inwards. This holds only for closed solids.
  float volume = 0;
  for (auto& triangle : solid)
    volume +=
        dot(triangle.corner[0] - middle, cross(triangle.corner[1] - middle, triangle.corner[2] - middle));
  return volume < 0;
}

static uint64_t PlaceKey(vec3 place) {
  // Corners that round to the same half millimetre count as one. With 21 bits per axis, keys
  // repeat after about 1048 metres.
  const ivec3 p = ivec3(round(place * 2000.f));
  return uint64_t(p.x & 0x1fffff) << 42 | uint64_t(p.y & 0x1fffff) << 21 | uint64_t(p.z & 0x1fffff);
}

// Mean of the faces that meet at a corner and bend less than the angle, by area. Bevels hardly count: so
// large faces stay flat and their edges look round.
void AddNormals(ShapeTriangles& solid, float smooth) {
  constexpr float bevelWeight = 1e-3f;
  std::vector<vec3> facing(solid.size());
  std::unordered_map<uint64_t, std::vector<int>> meeting;
  for (size_t i = 0; i < solid.size(); i++) {
    auto& corner = solid[i].corner;
    // Its length is twice the area, so plain sums are already weighted by area.
    facing[i] = cross(corner[1] - corner[0], corner[2] - corner[0]);
    for (auto& place : corner) meeting[PlaceKey(place)].push_back(int(i));
  }
  const float limit = std::cos(radians(smooth));
  for (size_t i = 0; i < solid.size(); i++) {
    const float area = length(facing[i]);
    if (area < 1e-9f) continue;
    for (int k = 0; k < 3; k++) {
      vec3 sum(0);
      for (int other : meeting[PlaceKey(solid[i].corner[k])]) {
        const float otherArea = length(facing[other]);
        if (otherArea < 1e-9f) continue;
        // The face itself counts without the test: at a `smooth` of 0 rounding could shut it out
        // and leave a sum of zero, which can't be normalized.
        if (size_t(other) == i || dot(facing[other] / otherArea, facing[i] / area) > limit)
          sum += facing[other] * (solid[other].edge ? bevelWeight : 1.f);
      }
      solid[i].normal[k] = normalize(sum);
    }
  }
}

void FinishSolid(ShapeTriangles& solid, const mat4& pose, int material, float smooth, bool open,
                 ShapeTriangles& shape) {
  if (solid.empty()) return;
  const bool mirrored = determinant(mat3(pose)) < 0;
  PlaceTexture(solid, vec3(length(vec3(pose[0])), length(vec3(pose[1])), length(vec3(pose[2]))),
               int(shape.size()));
  for (auto& triangle : solid) {
    triangle.material = uint8_t(material);
    for (auto& corner : triangle.corner) corner = vec3(pose * vec4(corner, 1));
    // Swapping corners below mends the facing of a mirrored mark, but not its picture, so u is
    // flipped as well.
    if (open && mirrored && triangle.cell)
      for (auto& uv : triangle.uv) uv.x = 1 - uv.x;
  }
  if (open ? mirrored : LooksInwards(solid))
    for (auto& triangle : solid) {
      // Corners and their texture places change together, or the texture would shear.
      std::swap(triangle.corner[1], triangle.corner[2]);
      std::swap(triangle.uv[1], triangle.uv[2]);
    }
  AddNormals(solid, smooth);
  for (auto& triangle : solid) {
    const vec3 facing =
        cross(triangle.corner[1] - triangle.corner[0], triangle.corner[2] - triangle.corner[0]);
    // The same limit as in AddNormals, which gives such slivers no normals.
    if (length(facing) >= 1e-9f) shape.push_back(triangle);
  }
  solid.clear();
}
