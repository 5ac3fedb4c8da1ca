// Between the vectors that bakers reckon with and those of the game.
#pragma once
#include <glm/gtc/quaternion.hpp>

#include "picture/placement.h"
#include "picture/recipes/maths.h"

inline Vector2 Own(vec2 a) {
  return {a.x, a.y};
}
inline Vector3 Own(vec3 a) {
  return {a.x, a.y, a.z};
}
inline vec2 AsVec(Vector2 a) {
  return {a.x, a.y};
}
inline vec3 AsVec(Vector3 a) {
  return {a.x, a.y, a.z};
}

// Expects axes at right angles and none of length 0, since each is divided by its length.
inline Placement Own(const mat4& pose) {
  const mat3 axes(pose);
  // A turn can't mirror, so x takes the sign: scaling by (1, -2, 1) becomes (-1, 2, 1) and a half
  // turn about z.
  const vec3 scale(determinant(axes) < 0 ? -length(axes[0]) : length(axes[0]), length(axes[1]),
                   length(axes[2]));
  const glm::quat turn =
      normalize(glm::quat_cast(mat3(axes[0] / scale.x, axes[1] / scale.y, axes[2] / scale.z)));
  return {{Own(vec3(pose[3])), {turn.x, turn.y, turn.z, turn.w}}, Own(scale)};
}
