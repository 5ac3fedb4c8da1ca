// How a sound lies in the pack: this header, then one list of 16-bit samples for each variant.
#pragma once
#include <cmath>
#include <cstdint>

constexpr int SampleRate = 48000;

struct BakedSound {
  std::int32_t variants = 1;
  std::int32_t channels = 1;  // two are interleaved
  std::int32_t loops = 0;
  float loudness = 0;  // LUFS
};

inline float FromDecibels(float decibels) {
  return std::pow(10.f, decibels / 20);
}
