// A line of an effect's recipe as numbers, read once.
#pragma once
#include <optional>

#include "picture/recipes/statement.h"

// Straight between values that are spread evenly from 0 to 1.
template <class Value>
Value AlongList(const std::vector<Value>& list, float share) {
  const float place = clamp(share, 0.f, .9999f) * static_cast<float>(list.size() - 1);
  const auto i = static_cast<size_t>(place);
  return i + 1 < list.size() ? mix(list[i], list[i + 1], place - static_cast<float>(i)) : list[i];
}

struct ParticleSystem {
  ParticleSystem(const RecipeLine& line, int spriteNumber);
  bool IsEndless() const { return stays || (rate > 0 && duration <= 0); }
  float Seconds() const;  // until nothing of it is left; for an endless one, from its stop
  vec4 ColorAt(float share) const { return AlongList(colors, share); }
  vec4 KindAt(float share) const;  // as EffectCorner has it

  enum Kind { burst, ribbon, arc, shell } kind;
  enum Tint { untinted, byMain, byExtra, byGround, byRamp } tint = untinted;

  // Of all kinds
  int number = 0;   // in its effect: seeds its chances
  float scale = 1;  // by the effects that build on its own
  float sprite;
  std::vector<vec4> colors;
  vec3 at, travel;
  vec2 life, lot;
  float delay, cover, core, lighten, flicker, chance;
  int lastLevel;
  std::optional<int> variant;
  std::optional<vec2> health;
  bool light, scaled, own, other, flat, hides, free, turned;
  bool stays;  // is there for as long as its effect plays

  // Particles
  int count = 0;
  vec2 size{1}, speed{0}, heat{0};
  vec3 direction{0, 0, 1}, spread{0}, wind{0};
  float rate = 0, duration = 0, cone = 0, drag = 0, gravity = 0, grow = 1, holes = 0, stretch = 0, ring = 0,
        ball = 0, lift = 0, orbit = 0, spin = 0, bounce = -1, farSize = 0, faceOn = 0;
  bool radial = false, up = false, out = false, onFloor = false, upright = false, fixed = false, lead = false,
       tail = false;

  // Ribbons, arcs and shells
  std::vector<float> width;
  int points = 0;
  float time = 0, jag = 0, every = 0, tile = 1, radius = 0, open = 0, rim = 0, fill = 0, back = 0;
  vec2 wave{0};
  vec3 to{0}, squash{1};
  bool steady = false, dome = false;
};
