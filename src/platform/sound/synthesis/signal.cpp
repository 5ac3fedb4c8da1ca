#include "sound/synthesis/signal.h"

void AddAt(Signal& sum, const Signal& part, size_t start) {
  for (size_t t = 0; t < part.size() && start + t < sum.size(); t++) sum[start + t] += part[t];
}

float NoteFrequency(std::string_view name) {
  constexpr int StepsFromC[] = {9, 11, 0, 2, 4, 5, 7}, KeyOfA4 = 69;
  const int shift = name.size() == 3 ? (name[1] == '#') - (name[1] == 'b') : 0;
  if (name.size() != (shift ? 3u : 2u) || name[0] < 'A' || name[0] > 'G' || name.back() < '0' ||
      name.back() > '9')
    throw std::runtime_error("no such note: " + std::string(name));
  const int key = (name.back() - '0' + 1) * 12 + StepsFromC[name[0] - 'A'] + shift;
  return 440 * std::exp2((key - KeyOfA4) / 12.f);
}

static double WholeTurns(double turns, int multiple) {
  return std::max(1.0, std::round(turns / multiple)) * multiple;
}

double ClosingRate(double rate, const SignalFrame& frame) {
  return frame.lap ? WholeTurns(rate * frame.lap / SampleRate, 1) * SampleRate / frame.lap : rate;
}

std::vector<double> TurnsOf(const SignalCourse& rate, const SignalFrame& frame, double factor, int multiple) {
  double perLap = 0, step = factor / SampleRate;
  for (int t = 0; t < frame.lap; t++) perLap += rate[t] * step;
  if (perLap > 0) step *= WholeTurns(perLap, multiple) / perLap;
  std::vector<double> turns(frame.length);
  for (int t = 1; t < frame.length; t++) turns[t] = turns[t - 1] + rate[t - 1] * step;
  return turns;
}
