// The sun's shadows. One picture holds two maps, so that a shader needs a single look-up: a coarse one of all
// that stands still, and a fine one of everything near the camera. The fine one begins each frame as a copy
// from a wider map of what stands there, which lasts until the camera has moved on.
#pragma once
#include "picture/gl/objects.h"
#include "picture/render/sun_view.h"

struct WorldPass;

enum CasterVariant : unsigned { SkinnedCasters = 2, SquareCasters = 4 };
void UseCasterProgram(const SunView& sun, unsigned variant = 0);

class StandingCasters {
 public:
  virtual SunView SeenWhole(vec3 towardsSun) const = 0;
  // With the program for shapes in use. Of what may come and go, only the near map shows the shadows.
  virtual void DrawCasters(const SunView& sun, bool isNear) const = 0;
  virtual std::vector<Ball> TakeChanges() = 0;  // where any of that did since the last call

 protected:
  ~StandingCasters() = default;
};

class Shadows {
 public:
  explicit Shadows(StandingCasters* standing = nullptr) : standing(standing) {}

  void Aim(const WorldPass& pass);
  bool Covers(const Ball& ball) const { return nearPixels > 0 && near.Covers(ball); }

  void DrawStanding();  // as far as they are out of date; leaves the near map without anything that moves
  void BeginMoving() const;  // makes the near map the target, for triangles without a skin
  void UseProgram(bool isSkinned) const;
  void EndMoving() const;

  // As shaders/shadow.glsl reads them.
  struct Values {
    mat4 toWhole, toNear;
    vec4 parts;
  };
  Values ForShaders() const;
  GLuint Picture() const { return both.picture; }

 private:
  struct Target {
    Target() = default;
    explicit Target(ivec2 size);
    ivec2 size{0};
    GlTexture picture;
    GlFrame frame;
  };

  StandingCasters* standing;
  Target both, around;
  SunView wholeView, aroundView, near;
  vec3 sunOfWhole{0};
  // The map around is a window that moves with the camera. A pixel keeps its place in the picture: what comes
  // in on one side takes that of what left on the other, and only that is drawn.
  struct Stretch {
    ivec2 low, high;  // as SunView::CornerIn counts them
  };
  std::vector<Stretch> outdated;
  ivec2 origin{0};  // which pixel lies in the picture's corner
  int nearPixels = 0;
  int screenPixels = 0;  // what the current quality asks for
  float nearPixel = 0;   // in metres
  bool isWholeDrawn = false, isAroundDrawn = false;

  ivec2 WholeSize() const;
  ivec2 WholeCorner() const { return {0, both.size.y - WholeSize().y}; }
  void MakeRoom();
  void AimAround(float pixel);
  void DrawInto(const Target& target, ivec2 corner, ivec2 size, const SunView& sun) const;
  void MoveAround(const SunView& wanted);
  std::vector<Stretch> InPicture(const Stretch& all) const;  // cut where the picture's edges lie
  ivec2 PlaceInPicture(ivec2 pixel) const;
  void DrawAround();
};
