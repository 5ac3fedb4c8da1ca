// The solids that recipes are built of, as loose triangles. Orientation, normals and texture places that a
// solid does not set itself are added by Finish.
#pragma once
#include <vector>

#include "picture/recipes/maths.h"

struct ShapeTriangle {
  vec3 corner[3];
  vec3 normal[3];
  vec2 uv[3];
  float light[3]{1, 1, 1};  // baked shade: share of the surroundings that a corner sees
  uint8_t material = 0;     // index into the names of its shape
  uint8_t cell = 0;         // for marks: their cell in the surface `digits`, counted from 1
  bool edge = false;        // part of a bevel: catches light and wears off
  bool hasUv = false;
  bool moves = false;  // part of a piece on a joint
};

using ShapeTriangles = std::vector<ShapeTriangle>;

struct OutlinePoint {
  float radius, height;
  bool edge = false;  // the strip that ends here is a bevel
};

struct LoftSection {  // of a loft: a super-ellipse across z
  float z, y, width, height, power;
};

void AddTriangle(ShapeTriangles& solid, vec3 a, vec3 b, vec3 c, bool edge = false);
void AddBox(ShapeTriangles& solid, vec3 size, float bevel, vec2 taper = vec2(1), vec2 shift = vec2(0));
// Turned about y. `star` draws every second corner of the widest points in.
void AddLathe(ShapeTriangles& solid, const std::vector<OutlinePoint>& outline, int segments, float star = 1,
              bool plainLids = false);
// An outline pushed along an axis; it may be concave.
void AddExtrusion(ShapeTriangles& solid, std::vector<vec2> outline, float depth, float bevel, float taper,
                  int axis);
void AddLoft(ShapeTriangles& solid, const std::vector<LoftSection>& sections, int segments, int steps,
             float grain);
void AddTube(ShapeTriangles& solid, const std::vector<vec3>& points, float from, float to, int segments,
             int steps, float flat, float grain);
void AddRock(ShapeTriangles& solid, float radius, int seed, float roughness, vec3 squash, int fineness);
void AddMark(ShapeTriangles& solid, vec2 size, int cell, bool dark);  // a flat picture that faces +z

// Rounds all edges that bend less than `smooth` degrees.
void AddNormals(ShapeTriangles& solid, float smooth);

// Turns the solid outwards, moves it by `pose`, gives it texture places and normals, and adds it to `shape`.
// Edges that bend less than `smooth` degrees are rounded. An open one keeps the side that it was drawn with.
void FinishSolid(ShapeTriangles& solid, const mat4& pose, int material, float smooth, bool open,
                 ShapeTriangles& shape);
