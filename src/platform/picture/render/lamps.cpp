#include "picture/render/lamps.h"

#include "picture/gl/objects.h"
#include "picture/render/running.h"

constexpr float FullLight = 3;  // about that of the sun
constexpr float LeastWeight =
    .03f;                       // a lamp's range as a share of its distance, below which it is a few pixels
constexpr float SoftRim = .3f;  // share of a cone's angle over which it fades
constexpr GLint CountLocation = 10, ValuesLocation = 11;

static std::array<vec4, 3> ValuesOf(const Lamp& lamp, const Pose& pose) {
  const bool isCone = lamp.angle < 360;
  const float outer = isCone ? std::cos(radians(lamp.angle / 2)) : -2;
  const float inner = std::cos(radians(lamp.angle / 2 * (1 - SoftRim)));
  return {vec4(AsVec(pose.position), 1 / (lamp.range * lamp.range)),
          vec4(vec3(AsVec(lamp.color)) * lamp.brightness * FullLight,
               isCone ? 1 / std::max(inner - outer, 1e-4f) : 1),
          vec4(AsVec(pose.rotation * Forward), outer)};
}

void Lamps::Gather(const WorldPass& pass) {
  all.clear();
  atOnce = std::min(pass.quality.lampsAtOnce, LampChoice::Most);
  for (const Lamp* lamp : Running<Lamp>::All()) {
    if (!pass.Shows(lamp->Object()) || lamp->range <= 0 || lamp->brightness <= 0) continue;
    const Pose pose = lamp->Object().World();
    const float away = std::max(Distance(pose.position, pass.viewpoint.pose.position), lamp->range);
    if (!pass.frustum.Meets(pose.position, lamp->range) || lamp->range / away < LeastWeight) continue;
    all.push_back(
        {{AsVec(pose.position), lamp->range}, lamp->brightness * lamp->range / away, ValuesOf(*lamp, pose)});
  }
  std::ranges::sort(all, std::greater(), &Shining::weight);
}

LampChoice Lamps::ChooseThose(const std::function<bool(const Shining&)>& reach) const {
  LampChoice choice;
  for (size_t i = 0; i < all.size() && choice.count < atOnce; i++)
    if (reach(all[i])) choice.numbers[choice.count++] = std::uint16_t(i);
  return choice;
}

LampChoice Lamps::ShiningOn(const Ball& ball) const {
  return ChooseThose([&](const Shining& lamp) {
    return distance(ball.middle, lamp.reach.middle) < ball.radius + lamp.reach.radius;
  });
}

// A cone is cut off where the box ends along it: what hangs low lights little of the ground.
LampChoice Lamps::ShiningOn(const Box& box) const {
  const vec3 low = AsVec(box.low), high = AsVec(box.high);
  return ChooseThose([&](const Shining& lamp) {
    const vec3 place = lamp.reach.middle, ahead(lamp.values[2]);
    const float outer = lamp.values[2].w;
    const float depth = dot(ahead, mix(low, high, greaterThan(ahead, vec3(0))) - place);
    const float reach = outer > 0 ? std::min(lamp.reach.radius, depth / outer) : lamp.reach.radius;
    return distance(place, clamp(place, low, high)) < reach;
  });
}

void Lamps::Hand(const LampChoice& choice) const {
  if (choice.count == 0) return;
  std::array<vec4, 3> values[LampChoice::Most];
  for (int i = 0; i < choice.count; i++) values[i] = all[choice.numbers[i]].values;
  glUniform1i(CountLocation, choice.count);
  glUniform4fv(ValuesLocation, choice.count * 3, &values[0][0].x);
}
