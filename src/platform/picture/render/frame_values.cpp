#include "picture/render/frame_values.h"

#include "base/clock.h"
#include "picture/render/units.h"

namespace {
struct Block {
  mat4 toScreen, fromScreen;
  Shadows::Values shadows;
  vec4 eye, towardsSun;
  vec4 skyAbove, skyMiddle, horizon, halo, sunLight, lightFromBelow, lightFromAbove, dustColor, lavaColor;
  float haze, hazeThinning, exposure, clouds, planet, stars, time, unused;
};

mat4 FromScreenOf(const Viewpoint& viewpoint) {
  const float spread = viewpoint.flatSize > 0 ? 0 : viewpoint.HalfHeightAt(1);
  return MatrixOf(Placement{viewpoint.pose, {spread * viewpoint.size.x / viewpoint.size.y, spread, 1}});
}
}  // namespace

void FrameValues::Publish(const View& view) const {
  const Lighting& light = view.lighting;
  const Block block{view.toScreen,
                    FromScreenOf(view.viewpoint),
                    view.shadows.ForShaders(),
                    vec4(view.eye, 1),
                    vec4(AsVec(light.towardsSun), 0),
                    AsVec(light.skyAbove),
                    AsVec(light.skyMiddle),
                    AsVec(light.horizon),
                    AsVec(light.halo),
                    AsVec(light.sunLight),
                    AsVec(light.lightFromBelow),
                    AsVec(light.lightFromAbove),
                    AsVec(light.dust),
                    AsVec(light.lava),
                    light.haze,
                    light.hazeThinning,
                    light.exposure,
                    light.clouds,
                    light.planet,
                    light.stars,
                    Clock::Now(),
                    0};
  Refill(buffer, &block, sizeof block);
  glBindBufferBase(GL_UNIFORM_BUFFER, FrameBlock, buffer);
  glBindTextureUnit(ShadowsUnit, view.shadows.Picture());
}

void FrameValues::TakeExposureFrom(GLuint source) const {
  glCopyNamedBufferSubData(source, buffer, 0, offsetof(Block, exposure), sizeof(float));
}
