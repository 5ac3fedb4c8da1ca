// Colours are reckoned as linear light, and written in hex as they are seen on the screen.
#pragma once
#include <cmath>

// For one channel, from 0 to 1. FromHex goes the other way.
inline float SeenOf(float light) {
  return light <= 0.0031308f ? light * 12.92f : 1.055f * std::pow(light, 1 / 2.4f) - 0.055f;
}
