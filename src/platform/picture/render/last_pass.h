// Post-processing: from the drawn world to the finished picture: edges, glow, blur, grading and size.
#pragma once
#include <optional>

#include "picture/gl/objects.h"
#include "picture/grading.h"
#include "picture/recipes/own_types.h"
#include "picture/viewpoint.h"

struct ColorTarget {
  explicit ColorTarget(ivec2 size);
  void Enter() const { DrawInto(frame, size.x, size.y); }
  ivec2 size;
  GlTexture picture;
  GlFrame frame;
};

class Blurrer {
 public:
  enum What { Everything, Glow };
  explicit Blurrer(ivec2 size) : targets{ColorTarget(size), ColorTarget(size)} {}
  GLuint Blurred(GLuint source, float radius, What what);  // good until the next call

 private:
  ColorTarget targets[2];
};

struct WorldPicture {
  GLuint color, depth;
  bool hasSmoothEdges;
  float backgroundAlpha;
};

// Belongs to one camera at a time and one size, and remembers its last frame.
class LastPass {
 public:
  explicit LastPass(ivec2 worldSize);
  void Run(const WorldPicture& world, const Grading& grading, const Viewpoint& viewpoint, GLuint frame,
           ivec2 frameSize);
  std::optional<Rotation> lastTurn;

 private:
  ivec2 size;
  GlSampler sharp;
  std::optional<Blurrer> glow, blur;
  std::optional<ColorTarget> finished;
  Asset<ColorCube> cube;
  GlTexture cubePicture;

  unsigned PrepareEffects(const WorldPicture& world, const Grading& grading);
  vec3 MotionSinceLastFrame(const Viewpoint& viewpoint);
};
