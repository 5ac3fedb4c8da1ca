#include "picture/render/last_pass.h"

#include "base/clock.h"
#include "base/easing.h"
#include "picture/gl/program.h"
#include "picture/gl/textures.h"
#include "picture/render/units.h"

namespace {
enum FinishVariant : unsigned { Edges = 1, Bloom = 2, Blur = 4, Motion = 8, Cube = 16, Cutout = 32 };

constexpr float GlowStrength = 1.5f;
constexpr float GlowRadius = .1f, FullBlurRadius = .09f;  // as shares of the picture's height
constexpr float Sharpening = .9f;                         // of a picture that will be enlarged
constexpr float LeastMotionBlur = .01f;
constexpr float LeastWhite = .1f;

void Gather(GLuint source, const ColorTarget& target, Blurrer::What what) {
  static ProgramFamily programs("screen", "gather", {"GLOW"});
  for (const GLenum state : {GL_BLEND, GL_DEPTH_TEST, GL_CULL_FACE}) glDisable(state);
  glUseProgram(programs[what == Blurrer::Glow]);
  glBindTextureUnit(SourceUnit, source);
  glUniform2f(0, 1 / float(target.size.x), 1 / float(target.size.y));
  target.Enter();
  DrawOverAll();
}

GlTexture OnCard(const ColorCube& cube) {
  const auto graded = ColorCube::Tabulated([&](Vector3 seen) { return cube.Graded(seen); });
  return MakeColorTable(graded->edge, &graded->table[0].x);
}

// How bright a light is in the picture, as Film in shared.glsl.
float Film(float light) {
  const float curve = light * (6.2f * light + 0.5f) / (light * (6.2f * light + 1.7f) + 0.06f);
  return Blend(curve, Gently(curve), 0.55f);
}

void Resize(const ColorTarget& source, GLuint frame, ivec2 size) {
  static const Program& program = Program::Named("resize", "resize");
  glUseProgram(program);
  glBindTextureUnit(SourceUnit, source.picture);
  DrawInto(frame, size.x, size.y);
  DrawNumbered(6);
}
}  // namespace

ColorTarget::ColorTarget(ivec2 size)
    : size(size), picture(MakeFlatTexture(size.x, size.y)), frame(MakeFrame(picture)) {}

GLuint Blurrer::Blurred(GLuint source, float radius, What what) {
  static const Program& program = Program::Named("screen", "blur");
  constexpr float RadiusOfOnePass = 4, Widening = 2.2f;  // wider steps would leave gaps
  constexpr float LeastWidening = .4f;                   // of the next step; less is not seen
  Gather(source, targets[0], what);
  glUseProgram(program);
  for (float step = 1, left = radius / RadiusOfOnePass; left > (step > 1 ? step * LeastWidening : 0);
       left -= step, step *= Widening)
    for (const int axis : {0, 1}) {
      vec2 reach(0);
      reach[axis] = std::min(step, left) / float(targets[0].size[axis]);
      glBindTextureUnit(SourceUnit, targets[axis].picture);
      glUniform2f(0, reach.x, reach.y);
      targets[1 - axis].Enter();
      DrawOverAll();
    }
  return targets[0].picture;
}

LastPass::LastPass(ivec2 worldSize) : size(worldSize), sharp(MakeSharpSampler()) {}

// In shares of the picture, and radians of roll, for a 60th of a second.
vec3 LastPass::MotionSinceLastFrame(const Viewpoint& viewpoint) {
  constexpr float Shutter = 1 / 60.f, Longest = .03f, Cut = 45;  // a jump by more degrees is no motion
  const Rotation now = viewpoint.pose.rotation, before = std::exchange(lastTurn, now).value_or(now);
  if (Clock::UnscaledFrameTime() <= 0 || Angle(now, before) > Cut) return vec3(0);
  const Rotation turn = Inverse(before) * now;
  const Vector3 ahead = turn * Forward;
  const vec2 shift =
      vec2(ahead.x * viewpoint.size.y / viewpoint.size.x, ahead.y) / (2 * viewpoint.HalfHeightAt(1));
  return clamp(vec3(shift, (turn * Right).y / 2) * Shutter / Clock::UnscaledFrameTime(), -Longest, Longest);
}

unsigned LastPass::PrepareEffects(const WorldPicture& world, const Grading& grading) {
  constexpr int MostRows = 180;  // soft things need no more, however large the screen is
  const ivec2 small = max(size / std::max(4, size.y / MostRows), ivec2(1));
  unsigned variant = 0;
  if (grading.bloom > 0) {
    if (!glow) glow.emplace(max(small / 2, ivec2(1)));
    glBindTextureUnit(GlowUnit, glow->Blurred(world.color, GlowRadius * float(small.y) / 2, Blurrer::Glow));
    variant |= Bloom;
  }
  if (grading.blur > 0) {
    if (!blur) blur.emplace(small);
    const float radius = grading.blur * FullBlurRadius * float(small.y);
    glBindTextureUnit(BlurredUnit, blur->Blurred(world.color, radius, Blurrer::Everything));
    variant |= Blur;
  }
  if (grading.cube && grading.cubeStrength > 0) {
    if (std::exchange(cube, grading.cube) != grading.cube) cubePicture = OnCard(*cube);
    glBindTextureUnit(CubeUnit, cubePicture);
    variant |= Cube;
  }
  if (world.backgroundAlpha < 1) {
    glBindTextureUnit(DepthUnit, world.depth);
    variant |= Cutout;
  }
  return grading.motionBlur > LeastMotionBlur ? variant | Motion : variant;
}

void LastPass::Run(const WorldPicture& world, const Grading& grading, const Viewpoint& viewpoint,
                   GLuint frame, ivec2 frameSize) {
  static ProgramFamily programs("finish", "finish", {"EDGES", "BLOOM", "BLUR", "MOTION", "CUBE", "CUTOUT"});
  const bool isScaled = frameSize != size, isEnlarged = frameSize.x > size.x;
  const unsigned variant =
      PrepareEffects(world, grading) | (isEnlarged || !world.hasSmoothEdges ? Edges : 0u);
  const vec3 motion = MotionSinceLastFrame(viewpoint) * grading.motionBlur;
  if (isScaled && !finished) finished.emplace(size);

  glUseProgram(programs[variant]);
  glBindTextureUnit(SourceUnit, world.color);
  glBindSampler(SourceUnit, sharp);
  const vec4 settings[] = {
      {grading.contrast, grading.saturation, grading.bloom * GlowStrength, grading.darkCorners},
      {grading.cubeStrength, grading.blur, world.backgroundAlpha, isEnlarged ? Sharpening : 0},
      {motion, Film(Grading().maxWhite) / Film(std::max(grading.maxWhite, LeastWhite))}};
  glUniform4fv(0, std::size(settings), &settings[0].x);
  DrawInto(isScaled ? finished->frame : frame, size.x, size.y);
  DrawOverAll();
  glBindSampler(SourceUnit, 0);
  if (isScaled) Resize(*finished, frame, frameSize);
}
