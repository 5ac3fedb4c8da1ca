/*
 * Hashes the whole-numbered corners around a point to values from 0 to 1 and blends between them.
 * ForLayers works out four layers at a time and hands them over one by one, coarsest first, to a
 * lambda that keeps the running sum and strength. Dividing by the total strength keeps the result
 * within 0 to 1. SpaceNoise does its own blending over eight corners.
 */
#include "picture/recipes/noise.h"

namespace {
// Four layers are worked out side by side: noise is most of what a map takes to bake.
constexpr int Lanes = 4;
using Floats = float __attribute__((vector_size(4 * Lanes)));
using Ints = int __attribute__((vector_size(4 * Lanes)));
using Bits = unsigned __attribute__((vector_size(4 * Lanes)));

// 24 bits, which a float holds exactly.
constexpr unsigned MostHashed = 0xffffff;

template <class Whole>
Whole Mixed(Whole x, Whole y, Whole z) {
  Whole hash = x * 374761393u + y * 668265263u + z * (2147483647u * 3u + 974634777u);
  hash = (hash ^ (hash >> 13)) * 1274126177u;
  return (hash ^ (hash >> 16)) & MostHashed;
}

// The cells on both sides of a point along one axis.
struct NoiseAxis {
  NoiseAxis(Floats point, Ints period) {
    Ints cell = __builtin_convertvector(point, Ints);
    // Conversion cuts towards zero: -1.25 becomes -1, which is greater than the point, so it drops
    // to -2.
    cell += __builtin_convertvector(cell, Floats) > point;  // a true comparison is -1
    const Floats f = point - __builtin_convertvector(cell, Floats);
    // The slope is 0 at both ends, so neighbouring cells join without a crease.
    share = f * f * f * (f * (f * 6.f - 15.f) + 10.f);
    Ints next = cell + 1;
    // One lane answers for all: the periods are one number times 1, 2, 4 and 8.
    if (period[0]) {
      cell %= period;
      // With a period of 4, cell -1 becomes 3, and its neighbour 4 becomes 0.
      cell += period & (cell < 0);
      next = (cell + 1) & (cell + 1 != period);
    }
    low = Bits(cell);
    high = Bits(next);
  }
  Floats Mix(Floats atLow, Floats atHigh) const { return atLow * (1.f - share) + atHigh * share; }

  Bits low, high;
  Floats share;
};

Floats ValueNoises(const NoiseAxis& x, const NoiseAxis& y, int firstSeed) {
  const Bits seeds = Bits(firstSeed + Ints{0, 1, 2, 3});
  const auto at = [&](Bits u, Bits v) {
    return __builtin_convertvector(Ints(Mixed(u, v, seeds)), Floats) / float(MostHashed);
  };
  return y.Mix(x.Mix(at(x.low, y.low), at(x.high, y.low)), x.Mix(at(x.low, y.high), at(x.high, y.high)));
}

// Hands each layer's noise to `take`. `finer` gives a layer's point from the one before.
void ForLayers(vec2 point, int layers, ivec2 periods, int seed, const auto& finer, const auto& take) {
  // Shifting by four makes the periods 16 times as large, which carries on the doubling within a
  // round.
  for (int first = 0; first < layers; first += Lanes, periods <<= Lanes) {
    const vec2 a = point, b = finer(a), c = finer(b), d = finer(c);
    const Ints doubling{1, 2, 4, 8};
    const Floats noises = ValueNoises({Floats{a.x, b.x, c.x, d.x}, periods.x * doubling},
                                      {Floats{a.y, b.y, c.y, d.y}, periods.y * doubling}, seed + first);
    // Of five layers, the second round hands over just one.
    for (int lane = 0; lane < std::min(Lanes, layers - first); lane++) take(noises[lane]);
    point = finer(d);
  }
}

// Doubles lengths and turns, so that the layers' grids don't line up: (1, 0) becomes (1.6, 1.2),
// of length 2.
vec2 TurnedAndFiner(vec2 p) {
  return {p.x * 1.6f - p.y * 1.2f, p.x * 1.2f + p.y * 1.6f};
}
}  // namespace

float Hashed(int x, int y, int z) {
  return float(Mixed<unsigned>(x, y, z)) / float(MostHashed);
}

float ValueNoise(vec2 point, int period, int seed) {
  return LayeredNoise(point, 1, period, seed);
}

float LayeredNoise(vec2 point, int layers, ivec2 periods, int seed, float gain) {
  float sum = 0, strength = 1, total = 0;
  // A turned grid would not meet itself at the period's end, so tiling noise is only doubled.
  const auto finer = [&](vec2 p) { return periods.x ? p * 2.f : TurnedAndFiner(p); };
  ForLayers(point, layers, periods, seed, finer, [&](float noise) {
    sum += strength * noise;
    total += strength;
    strength *= gain;
  });
  return sum / total;
}

float LayeredNoise(vec2 point, int layers, int period, int seed, float gain) {
  return LayeredNoise(point, layers, ivec2(period), seed, gain);
}

float RidgedNoise(vec2 point, int layers, int seed) {
  float sum = 0, strength = 1, total = 0, weight = 1;
  const auto finer = [](vec2 p) { return TurnedAndFiner(p) + vec2(17, 3); };
  ForLayers(point, layers, ivec2(0), seed, finer, [&](float noise) {
    float crest = 1 - std::fabs(noise * 2 - 1);
    crest *= crest;
    sum += strength * crest * weight;
    total += strength;
    // Finer layers show where the coarser one had a crest: 0.5 lets 0.8 of the next through, 0.625
    // and more all of it.
    weight = clamp(crest * 1.6f, 0.f, 1.f);
    strength *= .5f;
  });
  return sum / total;
}

float SpaceNoise(vec3 point, int seed) {
  const vec3 cell = floor(point);
  vec3 f = point - cell;
  f = f * f * (3.f - 2.f * f);
  const int x = int(cell.x), y = int(cell.y), z = int(cell.z);
  // The seed takes the hash's third place, so z is folded into x and the seed.
  auto at = [&](int a, int b, int c) { return Hashed(x + a + (z + c) * 57, y + b, seed + (z + c) * 13); };
  const float low = mix(mix(at(0, 0, 0), at(1, 0, 0), f.x), mix(at(0, 1, 0), at(1, 1, 0), f.x), f.y);
  const float high = mix(mix(at(0, 0, 1), at(1, 0, 1), f.x), mix(at(0, 1, 1), at(1, 1, 1), f.x), f.y);
  return mix(low, high, f.z);
}
