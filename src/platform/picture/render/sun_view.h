// What the sun sees of a part of the world: a box along its rays.
#pragma once
#include "picture/render/matrices.h"

class SunView {
 public:
  SunView() = default;
  // `reach` is half the box: across, up, and along the rays.
  SunView(vec3 towardsSun, vec3 place, vec3 reach);

  mat4 ToTarget() const;
  // Or has it between itself and the sun.
  bool Covers(const Ball& ball) const { return Covers(ball.middle, vec3(ball.radius)); }
  bool Covers(const Box& box) const;

  SunView Snapped(float pixel) const;  // moved by less than a pixel, so that shadows don't crawl
  SunView Widened(float margin) const;
  SunView Raised(float metres) const;  // towards the sun, so that all seems to lie deeper
  // Whether `other` is seen from the same side and lies about as deep.
  bool Suits(const SunView& other) const;
  bool Holds(const SunView& part) const;  // and whether all of it is within
  SunView AsDeepAs(const SunView& other) const;
  // In pixels of the sun's own plane, to which the view is snapped.
  ivec2 CornerIn(float pixel) const;
  SunView Part(ivec2 low, ivec2 high, float pixel) const;

 private:
  mat3 turn{1};  // from the world's axes to the sun's
  vec3 middle{0}, reach{0};

  bool Covers(vec3 place, vec3 halfAsSeen) const;
};
