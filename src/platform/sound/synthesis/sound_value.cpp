#include "sound/synthesis/sound_value.h"

#include <charconv>

#include "base/text.h"

namespace {
struct ValueReader {
  const std::string_view whole;
  std::string_view rest = whole;

  [[noreturn]] void Fail(std::string_view why) const {
    throw std::runtime_error(Text(why, " in \"", whole, "\""));
  }
  bool Takes(std::string_view sign) {
    if (!rest.starts_with(sign)) return false;
    rest.remove_prefix(sign.size());
    return true;
  }
  float Number() {
    float number = 0;
    const auto [end, error] = std::from_chars(rest.begin(), rest.end(), number);
    if (error != std::errc() || !std::isfinite(number)) Fail("a number is missing");
    rest = {end, rest.end()};
    return number;
  }
  float NumberBefore(std::string_view sign) {
    const float number = Number();
    if (!Takes(sign)) Fail(Text("\"", sign, "\" is missing"));
    return number;
  }
};
}  // namespace

SoundValue::SoundValue(std::string_view text) {
  ValueReader reader{text};
  do {
    Point point;
    point.low = reader.Number();
    point.high = reader.Takes("~") ? reader.Number() : point.low;
    point.isOfNote = reader.Takes("n");
    if (reader.Takes("@")) point.time = reader.Number();
    if (points.empty() ? point.time < 0 : point.time <= points.back().time) reader.Fail("times must grow");
    points.push_back(point);
  } while (reader.Takes(">"));
  while (!reader.rest.empty()) {
    Swing* swing = reader.Takes("*wave(") ? &wave : reader.Takes("*wander(") ? &wander : nullptr;
    if (!swing) reader.Fail(Text("cannot read \"", reader.rest, "\""));
    *swing = {reader.NumberBefore(","), reader.NumberBefore(")")};
  }
}

Signal SoundValue::ThroughPoints(SignalFrame& frame, int span) const {
  std::vector<double> heights;
  for (const Point& point : points) heights.push_back(point.Draw(frame));
  Signal course(span, float(heights.back()));
  std::fill_n(course.begin(), std::min(span, int(points[0].time * SampleRate)), float(heights[0]));
  for (size_t i = 0; i + 1 < points.size(); i++) {
    const int from = int(points[i].time * SampleRate),
              to = std::max(from + 1, int(points[i + 1].time * SampleRate));
    const double first = heights[i], last = heights[i + 1];
    const bool byRatio = first > 0 && last > 0;  // as ears hear it
    const double step = byRatio ? std::pow(last / first, 1.0 / (to - from)) : (last - first) / (to - from);
    double height = first;
    for (int t = from; t < std::min(to, span); t++) {
      course[t] = float(height);
      height = byRatio ? height * step : height + step;
    }
  }
  return course;
}

void SoundValue::AddWave(Signal& course, const SignalFrame& frame) const {
  const double rate = ClosingRate(wave.rate, frame) / SampleRate;
  for (size_t t = 0; t < course.size(); t++)
    course[t] *= 1 + wave.depth * float(std::sin(FullTurn * rate * t));
}

void SoundValue::AddWander(Signal& course, SignalFrame& frame) const {
  constexpr int Sines = 5;
  constexpr double UsualTop = 2.6;  // of their sum
  double rates[Sines], starts[Sines];
  for (int i = 0; i < Sines; i++) {
    rates[i] = ClosingRate(wander.rate * frame.random.Real(0.35f, 1.6f), frame) / SampleRate;
    starts[i] = frame.random.Real();
  }
  for (size_t t = 0; t < course.size(); t++) {
    double drift = 0;
    for (int i = 0; i < Sines; i++) drift += std::sin(FullTurn * (rates[i] * t + starts[i]));
    course[t] *= 1 + wander.depth * float(drift / UsualTop);
  }
}

SignalCourse SoundValue::Trace(SignalFrame& frame) const {
  if (!Moves()) return {{}, Draw(frame)};
  const int span = frame.lap ? frame.lap : frame.length;
  Signal course = ThroughPoints(frame, span);
  if (wave.depth != 0) AddWave(course, frame);
  if (wander.depth != 0) AddWander(course, frame);
  course.resize(frame.length);
  for (int t = span; t < frame.length; t++) course[t] = course[t - span];
  return {std::move(course)};
}
