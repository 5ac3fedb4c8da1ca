// Vectors and matrices, and the two or three formulas that all bakers need.
#pragma once
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <glm/glm.hpp>
#include <glm/gtc/matrix_transform.hpp>

#include "picture/recipes/exact.h"

using glm::clamp, glm::degrees, glm::ivec2, glm::ivec3, glm::mat3, glm::mat4, glm::mix, glm::radians,
    glm::smoothstep, glm::vec2, glm::vec3, glm::vec4;

constexpr float FullTurn = 6.2831853f;

inline vec3 AxisOf(int axis) {
  return vec3(axis == 0, axis == 1, axis == 2);
}

// Turns about y, then x, then z: the order in which recipes write rot=x,y,z.
inline mat4 Turned(mat4 pose, vec3 angles) {
  pose = glm::rotate(pose, radians(angles.y), vec3(0, 1, 0));
  pose = glm::rotate(pose, radians(angles.x), vec3(1, 0, 0));
  return glm::rotate(pose, radians(angles.z), vec3(0, 0, 1));
}

// A point on the smooth curve that runs from b to c, with neighbours a and d (Catmull-Rom).
template <class Value>
Value OnCurve(Value a, Value b, Value c, Value d, float t) {
  return .5f * (2.f * b + (c - a) * t + (2.f * a - 5.f * b + 4.f * c - d) * (t * t) +
                (3.f * b - a - 3.f * c + d) * (t * t * t));
}

inline float DistanceToSegment(vec2 point, vec2 from, vec2 to, float* share = nullptr) {
  const vec2 along = to - from;
  const float t = clamp(dot(point - from, along) / std::max(1e-6f, dot(along, along)), 0.f, 1.f);
  if (share) *share = t;
  return distance(point, from + along * t);
}

inline vec2 Rotated(vec2 point, float angle) {
  const float c = ExactCosine(angle), s = ExactSine(angle);
  return {point.x * c + point.y * s, -point.x * s + point.y * c};
}

static inline int Wrapped(int cell, int count) {
  return ((cell % count) + count) % count;
}

static inline uint8_t ToByte(float share) {
  return uint8_t(clamp(share, 0.f, 1.f) * 255);
}
