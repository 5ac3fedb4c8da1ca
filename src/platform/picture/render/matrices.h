// From the game's places and colours to what shaders reckon with.
#pragma once
#include "objects/scene_object.h"
#include "picture/recipes/own_types.h"
#include "picture/viewpoint.h"

inline vec4 AsVec(Color color) {
  return {color.r, color.g, color.b, color.a};
}

inline vec3 AsSeen(Color light) {
  return pow(vec3(AsVec(light)), vec3(1 / 2.2f));
}

mat4 MatrixOf(const Placement& place);
mat4 MatrixOf(const SceneObject& object);
mat4 ToScreenOf(const Viewpoint& viewpoint);

struct Ball {
  vec3 middle;
  float radius;
  void Grow(const Ball& other) { radius = std::max(radius, distance(middle, other.middle) + other.radius); }
};
Ball BallAround(const Box& box, const mat4& pose = mat4(1));
