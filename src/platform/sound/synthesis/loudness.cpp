#include "sound/synthesis/loudness.h"

namespace {
struct Biquad {
  double b0, b1, b2, a1, a2;
  double next = 0, afterNext = 0;
  double Step(double in) {
    const double out = b0 * in + next;
    next = b1 * in - a1 * out + afterNext;
    afterNext = b2 * in - a2 * out;
    return out;
  }
};

// The weighting of ITU-R BS.1770 at 48 kHz.
struct EarWeighting {
  Biquad shelf{1.53512485958697, -2.69169618940638, 1.19839281085285, -1.69065929318241, 0.73248077421585};
  Biquad highPass{1, -2, 1, -1.99004745483398, 0.99007225036621};
  double Step(double in) { return highPass.Step(shelf.Step(in)); }
};
}  // namespace

float LoudnessOf(const std::vector<Signal>& channels, bool loops) {
  const size_t size = channels[0].size(), window = loops ? size : SampleRate * 2 / 5;
  std::vector<double> energyUpTo(size + 1);
  for (const Signal& channel : channels) {
    EarWeighting ear;
    if (loops)
      for (const float sample : channel) ear.Step(sample);
    double sum = 0;
    for (size_t t = 0; t < size; t++) {
      sum += std::pow(ear.Step(channel[t]), 2);
      energyUpTo[t + 1] += sum;
    }
  }
  double most = 0;
  for (size_t t = 1; t <= size; t++)
    most = std::max(most, energyUpTo[t] - energyUpTo[t > window ? t - window : 0]);
  return float(-0.691 + 10 * std::log10(std::max(most / window, 1e-12)));
}
