/*
 * Puts a second box in, on or near a cube of side 1 and counts the triangles that Trimmed leaves.
 * Each row of the table varies size, place, grain, material or piece, and its expected count comes
 * on top of twelve for the cube.
 */
#include "picture/shapes/trim.h"

#include <doctest/doctest.h>

TEST_CASE("Trimming takes what is hidden or too fine, and nothing else") {
  enum Material { Plain, Glass, Lamp };
  const MaterialTraits traits[] = {{}, {.isSeeThrough = true}, {.glows = true}};
  struct Case {
    const char* what;
    vec3 size, at;  // of a box in or on a cube of side 1
    size_t left;    // of its twelve triangles
    float grain = .002f;
    Material cube = Plain, own = Plain;
    int piece = -1;
  };
  // A box of side .4 at height .7 has its underside at .5, flush with the cube's top, and loses
  // those two triangles; at .72 it keeps them. The plate's sides rise .01 above the cube, so a
  // grain of .02 takes all eight of their triangles and leaves the two on top.
  const Case cases[] = {
      {"within", vec3(.4f), vec3(0), 0},
      {"within glass", vec3(.4f), vec3(0), 12, .002f, Glass},
      {"within, but it moves", vec3(.4f), vec3(0), 12, .002f, Plain, Plain, 0},
      {"half sunk", vec3(.4f), vec3(0, .5f, 0), 10},
      {"standing on it", vec3(.4f), vec3(0, .7f, 0), 10},
      {"just above it", vec3(.4f), vec3(0, .72f, 0), 12},
      {"a plate from near", vec3(.6f, .02f, .6f), vec3(0, .5f, 0), 10},
      {"a plate from afar", vec3(.6f, .02f, .6f), vec3(0, .5f, 0), 2, .02f},
      {"a blade from afar", vec3(.6f, .02f, .6f), vec3(0, 1, 0), 12, .02f},
      {"a knob from afar", vec3(.03f), vec3(0, .51f, 0), 0, .02f},
      {"a lamp from afar", vec3(.03f), vec3(0, .51f, 0), 10, .02f, Plain, Lamp},
  };
  for (const Case& one : cases) {
    INFO(std::string(one.what));
    ShapeTriangles shape, solid;
    AddBox(solid, vec3(1), 0);
    FinishSolid(solid, mat4(1), one.cube, 0, false, shape);
    AddBox(solid, one.size, 0);
    FinishSolid(solid, glm::translate(mat4(1), one.at), one.own, 0, false, shape);
    // The ranges rely on FinishSolid having added the cube's twelve triangles before the box's
    // twelve.
    const SolidRange solids[] = {{0, 12, -1}, {12, 24, one.piece}};
    CHECK(Trimmed(shape, solids, traits, one.grain).size() == 12 + one.left);
  }
}
