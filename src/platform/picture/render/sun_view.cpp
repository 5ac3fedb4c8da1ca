/*
 * Works in the sun's own axes: one rotation takes a place there, and a box around a middle is then
 * tested, moved or cut. The methods that move a view return a changed copy, so views can be
 * chained. Snapped, CornerIn and Part must get the same pixel size, as they count on one grid.
 */
#include "picture/render/sun_view.h"

// With the sun straight above, the world's up axis would lie along the view and give no rotation,
// so z stands in.
SunView::SunView(vec3 towardsSun, vec3 place, vec3 reach)
    : turn(glm::lookAtLH(vec3(0), -towardsSun,
                         std::abs(towardsSun.y) > .999f ? vec3(0, 0, 1) : vec3(0, 1, 0))),
      middle(turn * place),
      reach(reach) {}

mat4 SunView::ToTarget() const {
  return glm::translate(glm::scale(mat4(1), 1.f / reach), -middle) * mat4(turn);
}

bool SunView::Covers(const Box& box) const {
  return Covers(AsVec(box.Middle()),
                mat3(abs(turn[0]), abs(turn[1]), abs(turn[2])) * AsVec(box.Size()) / 2.f);
}

bool SunView::Covers(vec3 place, vec3 halfAsSeen) const {
  const vec3 at = turn * place - middle, most = reach + halfAsSeen;
  return std::abs(at.x) < most.x && std::abs(at.y) < most.y && at.z < most.z;
}

SunView SunView::Snapped(float pixel) const {
  SunView snapped = *this;
  snapped.middle = floor(middle / pixel) * pixel;
  return snapped;
}

SunView SunView::Raised(float metres) const {
  SunView raised = *this;
  // z grows away from the sun, so less of it is nearer to the sun.
  raised.middle.z -= metres;
  return raised;
}

SunView SunView::Widened(float margin) const {
  SunView wide = *this;
  wide.reach += vec3(margin, margin, 0);
  return wide;
}

bool SunView::Suits(const SunView& other) const {
  return turn == other.turn && std::abs(other.middle.z - middle.z) <= reach.z / 4;
}

bool SunView::Holds(const SunView& part) const {
  const vec3 most = abs(part.middle - middle) + part.reach;
  return Suits(part) && most.x <= reach.x && most.y <= reach.y;
}

SunView SunView::AsDeepAs(const SunView& other) const {
  SunView moved = *this;
  moved.middle.z = other.middle.z;
  moved.reach.z = other.reach.z;
  return moved;
}

ivec2 SunView::CornerIn(float pixel) const {
  return round(vec2(middle - reach) / pixel);
}

// Low (2, 4) and high (6, 8) at .5 give middle (2, 3) and reach (1, 1), from which CornerIn finds
// (2, 4) again.
SunView SunView::Part(ivec2 low, ivec2 high, float pixel) const {
  SunView part = *this;
  part.middle = vec3(vec2(low + high) * pixel / 2.f, middle.z);
  part.reach = vec3(vec2(high - low) * pixel / 2.f, reach.z);
  return part;
}
