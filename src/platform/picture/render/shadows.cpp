#include "picture/render/shadows.h"

#include "picture/gl/program.h"
#include "picture/gl/textures.h"
#include "picture/render/world_pass.h"

namespace {
// The sun sees flat land as a narrow band. The odd heights keep the picture's from ever being a power of two,
// for which software GL would compile every shader again.
constexpr ivec2 WholePixels{4096, 3073}, NoWholePixels{1, 1};
constexpr int FewestPixels = 16, MostPixels = 4096;
constexpr int MarginsInNear = 4;  // the wider map reaches a quarter of the near one beyond it

int NearPixelsOf(const Quality& quality) {
  return quality.shadowDistance > 0 ? std::clamp(quality.shadowPixels, FewestPixels, MostPixels) : 0;
}

void BeginCasting(GLuint frame, ivec2 corner, ivec2 size, const SunView& sun) {
  glBindFramebuffer(GL_FRAMEBUFFER, frame);
  glViewport(corner.x, corner.y, size.x, size.y);
  UseCasterProgram(sun);
  glDisable(GL_CULL_FACE);
  glEnable(GL_POLYGON_OFFSET_FILL);
  glPolygonOffset(2, 4);
}

void EndCasting() {
  glDisable(GL_POLYGON_OFFSET_FILL);
  glEnable(GL_CULL_FACE);
}

void Clear(GLuint picture, ivec2 corner, ivec2 size) {
  const GLushort farthest = 0xffff;
  glClearTexSubImage(picture, 0, corner.x, corner.y, 0, size.x, size.y, 1, GL_DEPTH_COMPONENT,
                     GL_UNSIGNED_SHORT, &farthest);
}

mat4 ToPart(const SunView& sun, vec2 corner, vec2 size, vec2 pictureSize) {
  const vec3 half(size / pictureSize / 2.f, .5f);
  return glm::scale(glm::translate(mat4(1), vec3(corner / pictureSize, 0) + half), half) * sun.ToTarget();
}
}  // namespace

void UseCasterProgram(const SunView& sun, unsigned variant) {
  static ProgramFamily programs("depth", "depth", {"SUN", "SKINNED", "SQUARES"});
  glUseProgram(programs[1 | variant]);
  const mat4 toTarget = sun.ToTarget();
  glUniformMatrix4fv(0, 1, false, &toTarget[0][0]);
}

Shadows::Target::Target(ivec2 size)
    : size(size), picture(MakeShadowMap(size.x, size.y)), frame(MakeFrame(0, picture)) {}

ivec2 Shadows::WholeSize() const {
  return standing ? WholePixels : NoWholePixels;
}

// Also for the screen's camera if another comes first, since a new picture needs the whole map drawn again.
// For the same reason it shrinks only when the quality is lowered.
void Shadows::MakeRoom() {
  const int before = std::exchange(screenPixels, NearPixelsOf(Quality::current));
  const int side = std::max({nearPixels, standing ? screenPixels : 0, FewestPixels});
  if (WholeCorner().y >= side && screenPixels >= before) return;
  both = {};
  both = Target({std::max(side, WholeSize().x), side + WholeSize().y});
  isWholeDrawn = false;
}

void Shadows::Aim(const WorldPass& pass) {
  constexpr float Radius = .6f, Ahead = .45f;  // in shadow distances: a little behind the eye is covered, too
  constexpr float Depth = 160;
  const vec3 towardsSun = AsVec(pass.lighting.towardsSun);
  nearPixels = NearPixelsOf(pass.quality);
  MakeRoom();
  if (standing && std::exchange(sunOfWhole, towardsSun) != towardsSun) {
    wholeView = standing->SeenWhole(towardsSun);
    isWholeDrawn = false;
  }
  if (nearPixels == 0) return;
  const float distance = pass.quality.shadowDistance, radius = distance * Radius;
  const float pixel = 2 * radius / float(nearPixels);
  const vec3 middle = AsVec(pass.viewpoint.pose * (Forward * distance * Ahead));
  near = SunView(towardsSun, middle, {radius, radius, Depth}).Snapped(pixel);
  if (standing) AimAround(pixel);
}

void Shadows::AimAround(float pixel) {
  const int margin = nearPixels / MarginsInNear;
  const ivec2 size(nearPixels + 2 * margin);
  const bool isOther = pixel != nearPixel || around.size != size || !aroundView.Suits(near);
  if (around.size != size) around = Target(size);
  nearPixel = pixel;
  const SunView wanted = near.Widened(float(margin) * pixel);
  if (isOther) {
    aroundView = wanted;
    isAroundDrawn = false;
  } else if (!aroundView.Holds(near)) {
    MoveAround(wanted.AsDeepAs(aroundView));
  }
  near = near.AsDeepAs(aroundView);
}

void Shadows::MoveAround(const SunView& wanted) {
  const ivec2 size = around.size, before = aroundView.CornerIn(nearPixel);
  aroundView = wanted;
  const ivec2 now = aroundView.CornerIn(nearPixel), step = now - before;
  if (any(greaterThanEqual(abs(step), size))) isAroundDrawn = false;
  for (const int axis : {0, 1}) {
    Stretch fresh{now, now + size};
    if (step[axis] > 0)
      fresh.low[axis] = before[axis] + size[axis];
    else
      fresh.high[axis] = before[axis];
    outdated.push_back(fresh);
  }
}

ivec2 Shadows::PlaceInPicture(ivec2 pixel) const {
  return ((pixel - origin) % around.size + around.size) % around.size;
}

std::vector<Shadows::Stretch> Shadows::InPicture(const Stretch& all) const {
  std::vector<Stretch> parts;
  if (any(greaterThanEqual(all.low, all.high))) return parts;
  for (ivec2 low = all.low, high; low.y < all.high.y; low.y = high.y)
    for (low.x = all.low.x; low.x < all.high.x; low.x = high.x) {
      high = min(all.high, low + around.size - PlaceInPicture(low));
      parts.push_back({low, high});
    }
  return parts;
}

void Shadows::DrawInto(const Target& target, ivec2 corner, ivec2 size, const SunView& sun) const {
  Clear(target.picture, corner, size);
  BeginCasting(target.frame, corner, size, sun);
  standing->DrawCasters(sun, &target == &around);
  EndCasting();
}

void Shadows::DrawAround() {
  const Stretch all{aroundView.CornerIn(nearPixel), aroundView.CornerIn(nearPixel) + around.size};
  for (const Ball& place : standing->TakeChanges()) {
    const float radius = std::ceil(place.radius / nearPixel + 1) * nearPixel;
    const SunView seen = SunView(sunOfWhole, place.middle, vec3(radius)).Snapped(nearPixel);
    const ivec2 low = seen.CornerIn(nearPixel);
    outdated.push_back({low, low + int(std::round(2 * radius / nearPixel))});
  }
  if (!std::exchange(isAroundDrawn, true)) {
    origin = all.low;
    outdated = {all};
  }
  for (const Stretch& one : std::exchange(outdated, {}))
    for (const auto& [low, high] : InPicture({max(one.low, all.low), min(one.high, all.high)}))
      DrawInto(around, PlaceInPicture(low), high - low, aroundView.Part(low, high, nearPixel));
}

void Shadows::DrawStanding() {
  if (standing && !std::exchange(isWholeDrawn, true)) {
    const InPortions inPortions;
    DrawInto(both, WholeCorner(), WholeSize(), wholeView);
  }
  if (nearPixels == 0) return;
  if (!standing) return Clear(both.picture, {0, 0}, ivec2(nearPixels));
  DrawAround();
  const ivec2 corner = near.CornerIn(nearPixel);
  for (const auto& [low, high] : InPicture({corner, corner + nearPixels})) {
    const ivec2 from = PlaceInPicture(low), to = low - corner, size = high - low;
    glCopyImageSubData(around.picture, GL_TEXTURE_2D, 0, from.x, from.y, 0, both.picture, GL_TEXTURE_2D, 0,
                       to.x, to.y, 0, size.x, size.y, 1);
  }
}

void Shadows::BeginMoving() const {
  BeginCasting(both.frame, {0, 0}, ivec2(nearPixels), near);
}

void Shadows::UseProgram(bool isSkinned) const {
  UseCasterProgram(near, isSkinned ? SkinnedCasters : 0u);
}

void Shadows::EndMoving() const {
  EndCasting();
}

Shadows::Values Shadows::ForShaders() const {
  constexpr float WidestFilter = 2;  // pixels, which must not reach from one map into the other
  const mat4 nowhere(0);             // at a depth of 0 all is lit
  const vec2 size = both.size;
  return {standing ? ToPart(wholeView, WholeCorner(), WholeSize(), size) : nowhere,
          nearPixels > 0 ? ToPart(near, vec2(0), vec2(nearPixels), size) : nowhere,
          vec4(vec2(nearPixels) / size / 2.f, (float(WholeCorner().y) + WidestFilter) / size.y, 0)};
}
