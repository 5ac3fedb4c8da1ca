/*
 * Packs the camera, shadows, light and fog of a view into two uniform buffers and binds them, with
 * the picture of the shadows, for the shaders to share. Publish rewrites both buffers as a whole.
 * TakeExposureFrom must come after it, as it replaces one number inside the first buffer and the
 * next Publish overwrites that again. The copy runs from buffer to buffer, so the processor
 * needn't wait for the number.
 */
#include "picture/render/frame_values.h"

#include "base/clock.h"
#include "picture/render/units.h"

namespace {
// The order and sizes must match the block in the shaders. The last eight floats fill two rows of
// four, which is what unused is for.
struct Block {
  mat4 toScreen, fromScreen;
  Shadows::Values shadows;
  vec4 eye, towardsSun;
  vec4 skyAbove, skyMiddle, horizon, halo, sunLight, lightFromBelow, lightFromAbove, dustColor, lavaColor;
  float haze, hazeThinning, exposure, clouds, planet, stars, time, unused;
};

// As Fog in shared.glsl, whose names say what the numbers are.
struct FogNumbers {
  vec4 tints[4], skyInHaze, hazeBlur, mistColor, mistByHeight, tinting;
};

// A share that falls from the first to the second height, as a line and its ends.
vec4 MistLine(const Fog& fog) {
  constexpr float Thinnest = .1f;
  const float depth = std::max(fog.mistHeights.y - fog.mistHeights.x, Thinnest);
  const float change = (fog.mist.y - fog.mist.x) / depth;
  return {fog.mist.x - change * fog.mistHeights.x, change, std::min(fog.mist.x, fog.mist.y),
          std::max(fog.mist.x, fog.mist.y)};
}

FogNumbers NumbersOf(const Lighting& light) {
  constexpr float Nearest = 1;
  const Fog& fog = light.fog;
  // Lengths go out as inverses, so that the shader can multiply. Those under a metre count as one,
  // which also rules out zero.
  const auto inverse = [&](float metres) { return 1 / std::max(metres, Nearest); };
  FogNumbers numbers{{},
                     {.3f * fog.skyHeight, .012f + fog.skyShift, fog.evenBelow, light.mirrorBlur},
                     {fog.skyBlur.x, fog.skyBlur.y - fog.skyBlur.x, inverse(fog.skyBlurEnds), fog.fullest},
                     AsVec(fog.mistColor),
                     MistLine(fog),
                     {fog.tintedFrom.x, inverse(fog.tintedFrom.y - fog.tintedFrom.x), fog.ownColor, 0}};
  // Takes the place of the colour's own alpha, which the mist has no use for.
  numbers.mistColor.a = inverse(fog.mistFull);
  // Four samples spread evenly from 0 to 1, both ends included.
  for (int i = 0; i < 4; i++) numbers.tints[i] = AsVec(fog.tints.At(i / 3.f));
  return numbers;
}

// Where mist lies, the sky must begin in its colour, or the far land would stand out against it.
vec4 HorizonSeenFrom(vec3 eye, const Lighting& light) {
  const vec4 line = MistLine(light.fog);
  // Uses the mist at the height of the eye, so the horizon changes as the view climbs out of it.
  return mix(AsVec(light.horizon), AsVec(light.fog.mistColor),
             clamp(line.x + line.y * eye.y, line.z, line.w));
}

// Scales a place on the screen to a direction and turns it with the camera. At 1600 by 900 with a
// half height of .5, the scale is (.89, .5, 1). In a flat view all rays are parallel, so the
// spread is 0.
mat4 FromScreenOf(const Viewpoint& viewpoint) {
  const float spread = viewpoint.flatSize > 0 ? 0 : viewpoint.HalfHeightAt(1);
  return MatrixOf(Placement{viewpoint.pose, {spread * viewpoint.size.x / viewpoint.size.y, spread, 1}});
}
}  // namespace

void FrameValues::Publish(const View& view) const {
  const Lighting& light = view.lighting;
  // The values are matched to the fields of Block by their order alone.
  const Block block{view.toScreen,
                    FromScreenOf(view.viewpoint),
                    view.shadows.ForShaders(),
                    vec4(view.eye, 1),
                    vec4(AsVec(light.towardsSun), 0),
                    AsVec(light.skyAbove),
                    AsVec(light.skyMiddle),
                    HorizonSeenFrom(view.eye, light),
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
  const FogNumbers numbers = NumbersOf(light);
  Refill(fog, &numbers, sizeof numbers);
  glBindBufferBase(GL_UNIFORM_BUFFER, FogBlock, fog);
  glBindTextureUnit(ShadowsUnit, view.shadows.Picture());
}

void FrameValues::TakeExposureFrom(GLuint source) const {
  // Takes the first float of the source, where Exposure keeps its result.
  glCopyNamedBufferSubData(source, buffer, 0, offsetof(Block, exposure), sizeof(float));
}
