// Tells the program in use where the triangles of its next call stand: see poses.glsl.
#pragma once
#include "picture/gl/objects.h"
#include "picture/recipes/maths.h"

constexpr size_t MostPoses = 64;  // in one call

struct CardPose {
  explicit CardPose(const mat4& pose) : rows(transpose(pose)) {}
  glm::mat3x4 rows;
};

inline void HandPoses(std::span<const CardPose> poses) {
  constexpr GLint Location = 32;
  glUniformMatrix3x4fv(Location, GLsizei(poses.size()), false, &poses[0].rows[0].x);
}

inline void HandPose(const mat4& pose) {
  const CardPose one(pose);
  HandPoses({&one, 1});
}
