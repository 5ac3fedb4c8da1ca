#include "picture/render/shadow_map.h"

#include "picture/gl/program.h"
#include "picture/gl/textures.h"

// Moves in whole pixels, or shadows would crawl.
static mat4 SunView(vec3 towardsSun, const Ball& covered, float depth, int pixels, float heightShare) {
  const vec3 up = std::abs(towardsSun.y) > .999f ? vec3(0, 0, 1) : vec3(0, 1, 0);
  const mat4 view = glm::lookAtLH(vec3(0), -towardsSun, up);
  const float radius = covered.radius, pixel = 2 * radius / float(pixels);
  const vec3 at = floor(vec3(view * vec4(covered.middle, 1)) / pixel) * pixel;
  return glm::orthoLH_NO(at.x - radius, at.x + radius, at.y - radius * heightShare,
                         at.y + radius * heightShare, at.z - depth, at.z + depth) *
         view;
}

void ShadowMap::Aim(vec3 towardsSun, const Ball& covered, float depth, int pixels, float heightShare) {
  if (std::exchange(size, pixels) != pixels) {
    picture = MakeShadowMap(size);
    frame = MakeFrame(0, picture);
  }
  radius = covered.radius;
  toSun = SunView(towardsSun, covered, depth, size, heightShare);
}

void ShadowMap::Begin() const {
  DrawInto(frame, size, size);
  glClear(GL_DEPTH_BUFFER_BIT);
  UseProgram(false);
  glDisable(GL_CULL_FACE);
  glEnable(GL_POLYGON_OFFSET_FILL);
  glPolygonOffset(2, 4);
}

void ShadowMap::UseProgram(bool isSkinned) const {
  static ProgramFamily programs("depth", "depth", {"SKINNED"});
  glUseProgram(programs[isSkinned]);
  glUniformMatrix4fv(0, 1, false, &toSun[0][0]);
}

void ShadowMap::End() const {
  glDisable(GL_POLYGON_OFFSET_FILL);
  glEnable(GL_CULL_FACE);
}

bool ShadowMap::Covers(const Ball& ball) const {
  const vec4 at = toSun * vec4(ball.middle, 1);
  return std::max(std::abs(at.x), std::abs(at.y)) < 1 + ball.radius / radius;
}

mat4 ShadowMap::ToTexture() const {
  return glm::scale(glm::translate(mat4(1), vec3(.5f)), vec3(.5f)) * toSun;
}
