#include "picture/surfaces/stamp.h"

#include <unordered_map>

namespace {

float Inside(float distance, float soft = .05f) {
  return smoothstep(soft, -soft, distance);
}
float AngleOf(vec2 p) {
  return std::atan2(p.y, p.x);
}

CamoMark Disc(vec2 p, int) {
  return {Inside(length(p) - .9f), length(p)};
}

CamoMark Leaf(vec2 p, int) {
  if (std::fabs(p.x) >= 1) return {};
  const float side = std::fabs(p.y), half = .62f * (1 - p.x * p.x) * (1 - .35f * p.x);
  const float vein = std::min(side, std::fabs(std::fmod(side * 1.3f - p.x + 4, .42f) - .21f) * .9f + .02f);
  return {Inside(side - half, .04f), vein < .045f ? .99f : p.y > 0 ? .6f : .1f};
}

CamoMark Flake(vec2 p, int) {
  const float r = length(p), sector = FullTurn / 6;
  if (r >= .97f) return {};
  const float angle = std::fabs(std::fmod(AngleOf(p) + FullTurn + sector / 2, sector) - sector / 2);
  const vec2 arm(std::cos(angle) * r, std::sin(angle) * r);
  float distance = arm.y - .07f;
  for (float start : {.34f, .62f}) {  // twigs
    const vec2 q = arm - vec2(start, 0);
    const float along = q.x * .5f + q.y * .866f, across = std::fabs(-q.x * .866f + q.y * .5f);
    if (along > 0 && along < (.95f - start) * .62f) distance = std::min(distance, across - .06f);
  }
  return {Inside(std::min(distance, r - .17f), .03f), r};
}

CamoMark Rose(vec2 p, int) {
  const float angle = AngleOf(p), r = length(p) / (.92f - .0644f * std::cos(angle * 5 + 2.4f));
  if (r > 1.05f) return {};
  const float turns = std::log(std::max(.06f, r)) * 1.55f + angle / FullTurn,
              place = turns - std::floor(turns);
  const float petals = std::fabs(std::sin(angle * 2.5f + std::floor(turns) * 1.9f));
  return {Inside(r - 1), clamp(.1f + place * .62f + petals * .2f - (place < .14f ? .3f : 0.f), 0.f, 1.f)};
}

CamoMark Eight(vec2 p, int) {
  float distance = 9;
  for (float y : {.44f, -.44f}) {
    const vec2 q = abs(p - vec2(0, y)) - vec2(.30f, .27f);
    const float outline = length(max(q, vec2(0))) + std::min(0.f, std::max(q.x, q.y));
    distance = std::min(distance, std::fabs(outline - .09f) - .11f);
  }
  return {Inside(distance, .03f), .5f};
}

CamoMark Crater(vec2 p, int number) {
  const float r = length(p), angle = AngleOf(p);
  const float uneven = r + .05f * std::sin(angle * 5 + number) + .03f * std::sin(angle * 9 + number * 2);
  const float lit = .5f + .5f * (p.x * .6f + p.y * .8f) / std::max(r, .01f);
  return {Inside(uneven - .92f, .06f), uneven > .7f ? .55f + .45f * lit : .4f - .35f * lit * uneven};
}

CamoMark Eye(vec2 p, int) {
  if (std::fabs(p.x) >= 1) return {};
  const float half = .52f * (1 - p.x * p.x);
  return {Inside(std::fabs(p.y) - half, .03f), clamp(std::fabs(p.y) / std::max(half, .02f), 0.f, 1.f)};
}

CamoMark Scale(vec2 p, int) {
  const float ahead = std::max(0.f, p.x), half = std::sqrt(std::max(0.f, 1 - ahead * ahead));
  return {Inside(std::max(std::fabs(p.y) - half, std::fabs(p.x) - 1), .03f),
          clamp(length(vec2(ahead, p.y * .72f)), 0.f, 1.f)};
}

CamoMark Ant(vec2 p, int) {
  float distance = 1;
  for (vec2 part : {vec2(-.55f, .30f), vec2(0, .17f), vec2(.42f, .22f)})
    distance = std::min(distance, length(p - vec2(part.x, 0)) - part.y);
  const float side = std::fabs(p.y);
  if (std::fabs(p.x) < .5f && side < .75f)  // legs
    distance = std::min(distance, std::fabs(std::fmod(p.x + 3, .28f) - .14f - (side - .2f) * .25f) - .035f);
  return {Inside(distance, .03f), 0};
}

}  // namespace

StampShape FindStamp(const std::string& name) {
  static const std::unordered_map<std::string, StampShape> shapes = {
      {"disc", Disc},     {"leaf", Leaf}, {"flake", Flake}, {"rose", Rose}, {"eight", Eight},
      {"crater", Crater}, {"eye", Eye},   {"scale", Scale}, {"ant", Ant}};
  auto found = shapes.find(name);
  return found == shapes.end() ? nullptr : found->second;
}
