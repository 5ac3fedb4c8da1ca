// What the sun sees of a part of the world.
#pragma once
#include "picture/gl/objects.h"
#include "picture/render/matrices.h"

class ShadowMap {
 public:
  // `depth` is how far casters may be from the ball's middle. Flat land looks narrow to a low sun, and
  // its pixels are finer if the map covers only this share of the ball's height.
  void Aim(vec3 towardsSun, const Ball& covered, float depth, int pixels, float heightShare = 1);
  void Begin() const;  // clears the map and makes it the target, for triangles without a skin
  void UseProgram(bool isSkinned) const;
  void End() const;

  bool Covers(const Ball& ball) const;
  mat4 ToTexture() const;
  GLuint Picture() const { return picture; }

 private:
  GlTexture picture;
  GlFrame frame;
  int size = 0;
  float radius = 0;
  mat4 toSun{1};
};
