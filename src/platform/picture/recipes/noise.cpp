#include "picture/recipes/noise.h"

float Hashed(int x, int y, int z) {
  unsigned hash = x * 374761393u + y * 668265263u + z * 2147483647u * 3u + z * 974634777u;
  hash = (hash ^ (hash >> 13)) * 1274126177u;
  hash ^= hash >> 16;
  return (hash & 0xffffff) / float(0xffffff);
}

static vec2 TurnedAndFiner(vec2 p) {
  return {p.x * 1.6f - p.y * 1.2f, p.x * 1.2f + p.y * 1.6f};
}

static float ValueNoise(vec2 point, ivec2 periods, int seed) {
  const vec2 cell = floor(point);
  vec2 f = point - cell;
  f = f * f * f * (f * (f * 6.f - 15.f) + 10.f);
  const int x = int(cell.x), y = int(cell.y);
  auto wrapped = [](int a, int period) { return period ? Wrapped(a, period) : a; };
  auto at = [&](int u, int v) { return Hashed(wrapped(x + u, periods.x), wrapped(y + v, periods.y), seed); };
  return mix(mix(at(0, 0), at(1, 0), f.x), mix(at(0, 1), at(1, 1), f.x), f.y);
}

float ValueNoise(vec2 point, int period, int seed) {
  return ValueNoise(point, ivec2(period), seed);
}

float LayeredNoise(vec2 point, int layers, ivec2 periods, int seed, float gain) {
  float sum = 0, strength = 1, total = 0;
  for (int i = 0; i < layers; i++) {
    sum += strength * ValueNoise(point, periods, seed + i);
    total += strength;
    strength *= gain;
    point = periods.x ? point * 2.f : TurnedAndFiner(point);
    periods *= 2;
  }
  return sum / total;
}

float LayeredNoise(vec2 point, int layers, int period, int seed, float gain) {
  return LayeredNoise(point, layers, ivec2(period), seed, gain);
}

float RidgedNoise(vec2 point, int layers, int seed) {
  float sum = 0, strength = 1, total = 0, weight = 1;
  for (int i = 0; i < layers; i++) {
    float crest = 1 - std::fabs(ValueNoise(point, 0, seed + i) * 2 - 1);
    crest *= crest;
    sum += strength * crest * weight;
    total += strength;
    weight = clamp(crest * 1.6f, 0.f, 1.f);
    strength *= .5f;
    point = TurnedAndFiner(point) + vec2(17, 3);
  }
  return sum / total;
}

float SpaceNoise(vec3 point, int seed) {
  const vec3 cell = floor(point);
  vec3 f = point - cell;
  f = f * f * (3.f - 2.f * f);
  const int x = int(cell.x), y = int(cell.y), z = int(cell.z);
  auto at = [&](int a, int b, int c) { return Hashed(x + a + (z + c) * 57, y + b, seed + (z + c) * 13); };
  const float low = mix(mix(at(0, 0, 0), at(1, 0, 0), f.x), mix(at(0, 1, 0), at(1, 1, 0), f.x), f.y);
  const float high = mix(mix(at(0, 0, 1), at(1, 0, 1), f.x), mix(at(0, 1, 1), at(1, 1, 1), f.x), f.y);
  return mix(low, high, f.z);
}
