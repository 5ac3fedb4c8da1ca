// Samples, and what an operation may know of the sound that it helps to make.
#pragma once
#include <algorithm>
#include <cmath>
#include <numbers>
#include <stdexcept>
#include <string>
#include <vector>

#include "base/random.h"
#include "sound/synthesis/baked_sound.h"

using Signal = std::vector<float>;
constexpr double FullTurn = 2 * std::numbers::pi;

struct SignalFrame {
  int length = 0;  // samples to fill
  int lap = 0;     // a loop repeats after so many samples; 0 in a sound that ends
  int channel = 0;
  float note = 220;  // Hz, for values written with an n
  Random random;     // each operation's own, so that editing one leaves the others as they were
};

// A value's way through a sound: one number a sample, or a single one that holds throughout.
struct SignalCourse {
  Signal moving;
  float still = 0;
  float operator[](size_t t) const { return moving.empty() ? still : moving[t]; }
};

// The factor that brings a level down by 60 dB in this time.
inline double FallPerSample(float seconds) {
  return std::exp(-6.9 / std::max(1.f, seconds * SampleRate));
}
inline std::uint64_t NextSeed(Random& random) {
  return random.Whole(0, 1 << 30);
}

void AddAt(Signal& sum, const Signal& part, size_t start);
float NoteFrequency(std::string_view name);  // "A4" is 440; "C#3", "Eb2"

// The rate nearest to this one that lets a loop close; unchanged in a sound that ends.
double ClosingRate(double rate, const SignalFrame& frame);
// The turns done at each sample at rate × factor Hz. A loop's lap holds a whole multiple of them.
std::vector<double> TurnsOf(const SignalCourse& rate, const SignalFrame& frame, double factor = 1,
                            int multiple = 1);
