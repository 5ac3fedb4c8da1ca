#include "picture/effects/system.h"

static std::vector<vec4> ReadColors(const RecipeLine& line) {
  const auto list = line.List("color");
  if (list.empty() || list.size() % 4) line.Fail("color needs r,g,b,a;...");
  std::vector<vec4> colors;
  for (size_t i = 0; i < list.size(); i += 4)
    colors.push_back({list[i], list[i + 1], list[i + 2], list[i + 3]});
  if (line.Is("grey"))
    for (vec4& color : colors) color = vec4(vec3((color.r + color.g + color.b) / 3), color.a);
  return colors;
}

ParticleSystem::ParticleSystem(const RecipeLine& line, int spriteNumber)
    : kind(line.operation == "burst"    ? burst
           : line.operation == "ribbon" ? ribbon
           : line.operation == "arc"    ? arc
                                        : shell),
      tint(Tint(line.OneOf("tint", {"", "main", "extra", "ground", "ramp"}))),
      sprite(float(spriteNumber)),
      colors(ReadColors(line)),
      at(line.Triple("at")),
      travel(line.Triple("travel")),
      life(line.Pair("life")),
      lot(line.Pair("lot")),
      delay(line.Number("delay")),
      cover(line.Number("add")),
      core(line.Number("core")),
      lighten(line.Number("lighten")),
      flicker(line.Number("flicker")),
      chance(line.Number("chance")),
      lastLevel(line.Whole("lod")),
      light(line.Is("add") || (line.Gives("add") && cover > 0)),
      scaled(line.Is("scaled")),
      own(line.Is("own")),
      other(line.Is("other")),
      flat(line.Is("flat")),
      hides(line.Is("hides")),
      free(line.Is("free")),
      turned(line.Is("turned")),
      stays(line.Is("stays") || ((kind == ribbon || kind == arc) && !line.Gives("life"))) {
  if (line.Gives("variant")) variant = line.Whole("variant");
  if (line.Gives("hp")) health = line.Pair("hp");
  auto value = [&](const char* key) { return line.Number(key); };
  switch (kind) {
    case burst:
      rate = value("rate");
      duration = value("for");
      count = int(line.Number("n", 10));
      size = line.Pair("size");
      speed = line.Pair("speed");
      heat = line.Pair("hot");
      direction = normalize(line.Triple("dir") + 1e-5f);
      spread = line.Triple("spread");
      wind = line.Triple("wind");
      cone = radians(value("cone"));
      drag = value("drag");
      gravity = value("gravity");
      grow = value("grow");
      holes = value("erode");
      stretch = value("stretch");
      ring = value("ring");
      ball = value("shell");
      lift = value("lift");
      orbit = value("orbit");
      spin = value("spin");
      bounce = value("bounce");
      farSize = value("far");
      faceOn = value("faceon");
      radial = line.Is("radial");
      up = line.Is("up");
      out = line.Is("out");
      onFloor = line.Is("floor");
      upright = line.Is("upright");
      fixed = line.Is("fixed");
      lead = line.Is("lead");
      tail = line.Is("tail");
      return;
    case ribbon:
    case arc:
      width = line.List("width");
      points = line.Whole("points");
      if (width.empty() || points < 1) line.Fail("needs a width and points");
      tile = value("tile");
      wave = line.Pair("wave");
      if (kind == ribbon) {
        time = value("time");
        steady = line.Is("steady");
      } else {
        to = line.Triple("to");
        jag = value("jag");
        every = value("every");
      }
      return;
    case shell:
      radius = value("r");
      grow = value("grow");
      open = value("open");
      rim = value("rim");
      tile = value("tile");
      fill = value("fill");
      back = value("back");
      dome = line.Is("dome");
      squash = line.Triple("squash");
  }
}

float ParticleSystem::Seconds() const {
  if (!IsEndless()) return delay + duration + life.y;
  return stays ? time : life.y;
}

vec4 ParticleSystem::KindAt(float share) const {
  return light ? vec4(sprite, 0, cover, core)
               : vec4(sprite, 1, mix(heat.x, heat.y, share), holes * share * .9f);
}
