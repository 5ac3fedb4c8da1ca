#include "picture/effects/system.h"

vec4 ColorRamp::At(float share) const {
  const float place = clamp(share, 0.f, .9999f) * float(colors.size() - 1);
  const size_t i = size_t(place);
  return i + 1 < colors.size() ? mix(colors[i], colors[i + 1], place - float(i)) : colors[i];
}

static ColorRamp ReadRamp(const RecipeLine& line) {
  const auto list = line.List("color");
  if (list.empty() || list.size() % 4) line.Fail("color needs r,g,b,a;...");
  ColorRamp ramp;
  for (size_t i = 0; i < list.size(); i += 4)
    ramp.colors.push_back({list[i], list[i + 1], list[i + 2], list[i + 3]});
  return ramp;
}

ParticleSystem::ParticleSystem(const RecipeLine& line, int spriteNumber)
    : kind(line.operation == "burst"    ? burst
           : line.operation == "ribbon" ? ribbon
           : line.operation == "arc"    ? arc
                                        : shell),
      tint(Tint(line.OneOf("tint", {"", "main", "extra", "ground"}))),
      sprite(float(spriteNumber)),
      color(ReadRamp(line)),
      at(line.Triple("at")),
      travel(line.Triple("travel")),
      life(line.Pair("life")),
      delay(line.Number("delay")),
      cover(line.Number("add")),
      core(line.Number("core")),
      lighten(line.Number("lighten")),
      flicker(line.Number("flicker")),
      chance(line.Number("chance")),
      lastLevel(line.Whole("lod")),
      light(line.Is("add") || line.Gives("add")),
      grey(line.Is("grey")),
      scaled(line.Is("scaled")),
      own(line.Is("own")),
      other(line.Is("other")),
      flat(line.Is("flat")),
      hides(line.Is("hides")),
      free(line.Is("free")),
      endless(!line.Gives("life")) {
  if (line.Gives("variant")) variant = line.Whole("variant");
  if (line.Gives("hp")) health = line.Pair("hp");
  auto value = [&](const char* key) { return line.Number(key); };
  switch (kind) {
    case burst:
      rate = value("rate");
      duration = value("for");
      count = int(line.Number("n", rate > 0 ? 10000 : 10));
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
  return kind == burst ? life.y : time;
}
