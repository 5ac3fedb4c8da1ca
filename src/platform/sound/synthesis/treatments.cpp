// The operations that change what a layer holds.
#include <array>

#include "sound/synthesis/operations.h"

namespace {

// Two-pole filter that stays stable while its frequency moves.
struct TwoPoles {
  float g = 0, k = 1, a = 0, low = 0, band = 0, lowOut = 0, bandOut = 0, highOut = 0;
  void Set(float frequency, float q) {
    g = float(std::tan(std::numbers::pi * std::clamp(frequency, 5.f, SampleRate * 0.45f) / SampleRate));
    k = 1 / std::max(q, 0.05f);
    a = 1 / (1 + g * (g + k));
  }
  void Step(float in) {
    highOut = (in - (g + k) * band - low) * a;
    bandOut = g * highOut + band;
    band = g * highOut + bandOut;
    lowOut = g * bandOut + low;
    low = g * bandOut + lowOut;
  }
};

// The share by which a one-pole low-pass follows its input in a sample.
float Softening(float frequency) {
  return 1 - std::exp(-float(FullTurn) * std::min(frequency, 20000.f) / SampleRate);
}

template <typename Pick>
void Filtered(Signal& signal, const SoundCall& call, Pick pick) {
  const SignalCourse frequency = call.Trace("hz");
  const float q = call.Number("q");
  TwoPoles filter;
  filter.Set(frequency[0], q);
  for (size_t t = 0; t < signal.size(); t++) {
    if (t % 16 == 0 && !frequency.moving.empty()) filter.Set(frequency[t], q);
    filter.Step(signal[t]);
    signal[t] = pick(filter, signal[t]);
  }
}
void Lowpass(Signal& s, const SoundCall& c) {
  Filtered(s, c, [](const TwoPoles& f, float) { return f.lowOut; });
}
void Highpass(Signal& s, const SoundCall& c) {
  Filtered(s, c, [](const TwoPoles& f, float) { return f.highOut; });
}
void Bandpass(Signal& s, const SoundCall& c) {
  Filtered(s, c, [](const TwoPoles& f, float) { return f.bandOut * f.k; });
}
void Peak(Signal& s, const SoundCall& c) {
  const float more = FromDecibels(c.Number("db")) - 1;
  Filtered(s, c, [more](const TwoPoles& f, float in) { return in + more * f.bandOut * f.k; });
}

void Decay(Signal& signal, const SoundCall& call) {
  const float attack = std::max(1.f, call.Number("attack") / 1000 * SampleRate),
              hold = call.Number("hold") / 1000 * SampleRate;
  const double fall = FallPerSample(call.Number("fall"));
  double level = 1;
  for (size_t now = 0; now < signal.size(); now++) {
    const size_t t = call.frame.lap ? now % call.frame.lap : now;
    const float rise = t < attack ? 0.5f - 0.5f * std::cos(float(std::numbers::pi) * t / attack) : 1;
    if (t == 0) level = 1;
    if (t > attack + hold) level *= fall;
    signal[now] *= rise * float(level);
  }
}

void Level(Signal& signal, const SoundCall& call) {
  const SignalCourse level = call.Trace("factor");
  for (size_t t = 0; t < signal.size(); t++) signal[t] *= level[t];
}
void Gain(Signal& signal, const SoundCall& call) {
  const float factor = FromDecibels(call.Number("db"));
  for (float& s : signal) s *= factor;
}

void Drive(Signal& signal, const SoundCall& call) {  // loud parts flatten, quiet ones come up
  float top = 1e-6f;
  for (const float s : signal) top = std::max(top, std::abs(s));
  const float push = FromDecibels(call.Number("db")), lean = call.Number("lean"), rest = std::tanh(lean),
              out = 1 / std::tanh(push);
  for (float& s : signal) s = (std::tanh(s / top * push + lean) - rest) * out;
}

void Crush(Signal& signal, const SoundCall& call) {
  const SignalCourse rate = call.Trace("hz");
  const float steps = std::exp2(call.Number("bits") - 1);
  float held = 0;
  double due = 1;
  for (size_t t = 0; t < signal.size(); due += rate[t++] / SampleRate) {
    if (due >= 1) {
      due -= std::floor(due);
      held = std::round(signal[t] * steps) / steps;
    }
    signal[t] = held;
  }
}

void Ring(Signal& signal, const SoundCall& call) {
  const std::vector<double> turns = TurnsOf(call.Trace("hz"), call.frame);
  const float share = call.Number("share");
  for (size_t t = 0; t < signal.size(); t++)
    signal[t] *= 1 - share + share * float(std::sin(FullTurn * turns[t]));
}

void Chop(Signal& signal, const SoundCall& call) {
  const std::vector<double> turns = TurnsOf(call.Trace("hz"), call.frame);
  const float open = call.Number("open"), depth = call.Number("depth");
  float gate = 1;
  for (size_t t = 0; t < signal.size(); t++) {
    const double phase = turns[t] - std::floor(turns[t]);
    gate += ((phase < open ? 1 : 1 - depth) - gate) * 0.012f;  // 2 ms edges
    signal[t] *= gate;
  }
}

void Echo(Signal& signal,
          const SoundCall& call) {  // with a few ms it is a pipe, with a moving time a flanger
  const SignalCourse delay = call.Trace("ms");
  const float feedback = std::clamp(call.Number("feedback"), -0.98f, 0.98f), wet = call.Number("wet");
  const float soft = Softening(call.Number("tone"));
  Signal line(signal.size());
  float dulled = 0;
  for (size_t t = 0; t < signal.size(); t++) {
    const double back = t - std::max(1.0, delay[t] / 1000.0 * SampleRate);
    float heard = 0;
    if (back >= 0) {
      const size_t i = size_t(back);
      const float part = float(back - i);
      heard = line[i] * (1 - part) + line[std::min(i + 1, t ? t - 1 : 0)] * part;
    }
    dulled += soft * (heard - dulled);
    line[t] = signal[t] + dulled * feedback;
    signal[t] += dulled * wet;
  }
}

// What comes back from rocks and walls far away: single reflections, later ones weaker and duller.
void Reflections(Signal& signal, const SoundCall& call) {
  const float first = call.Number("first") / 1000, last = call.Number("last") / 1000,
              wet = call.Number("wet"), tone = call.Number("tone");
  const int count = std::max(1, int(call.Number("count")));
  constexpr int Bands = 4;
  std::array<Signal, Bands> bands;
  for (Signal& band : bands) band.assign(signal.size(), 0);
  if (first <= 0 || last < first) throw std::runtime_error("reflections want 0 < first <= last");
  Random random = call.ChanceOfChannel();
  for (int r = 0; r < count; r++) {
    const float share = (r + random.Real()) / count, time = first * std::pow(last / first, share);
    const float level =
        wet * std::pow(10.f, -1.6f * share) * (random.Real() < 0.5f ? -1 : 1) * random.Real(0.5f, 1);
    const int shift = int(time * SampleRate);
    Signal& band = bands[std::min(Bands - 1, int(share * Bands))];
    for (size_t t = shift; t < signal.size(); t++) band[t] += signal[t - shift] * level;
  }
  for (int b = 0; b < Bands; b++) {
    TwoPoles filter;
    filter.Set(tone * std::pow(0.6f, float(b)), 0.6f);
    for (size_t t = 0; t < signal.size(); t++) {
      filter.Step(bands[b][t]);
      signal[t] += filter.lowOut;
    }
  }
}

void Reverberate(Signal& signal, const SoundCall& call) {
  constexpr int Lines = 8;
  static constexpr float lengths[Lines] = {0.0297f, 0.0371f, 0.0411f, 0.0437f,
                                           0.0533f, 0.0597f, 0.0671f, 0.0739f};
  const float seconds = call.Number("seconds"), wet = call.Number("wet"), size = call.Number("size"),
              wide = call.frame.channel ? 1.037f : 1.f;
  const float soft = Softening(call.Number("tone"));
  const int wait = int(call.Number("wait") / 1000 * SampleRate);
  std::array<Signal, Lines> lines;
  std::array<size_t, Lines> at{};
  std::array<float, Lines> keep{}, dulled{};
  for (int i = 0; i < Lines; i++) {
    lines[i].assign(std::max(8, int(lengths[i] * size * wide * SampleRate)), 0);
    keep[i] = std::pow(10.f, -3.f * lines[i].size() / SampleRate / std::max(0.02f, seconds));
  }
  std::array<Signal, 4> spread;  // smears the input, so that no single repeat is heard
  std::array<size_t, 4> spreadAt{};
  for (int i = 0; i < 4; i++) spread[i].assign(int((0.0047f + 0.0031f * i) * wide * SampleRate), 0);
  const Signal dry = signal;
  for (size_t t = 0; t < signal.size(); t++) {
    float in = t >= size_t(wait) ? dry[t - wait] : 0;
    for (int i = 0; i < 4; i++) {
      float& cell = spread[i][spreadAt[i]];
      const float out = cell - 0.6f * in;
      cell = in + 0.6f * out;
      in = out;
      spreadAt[i] = (spreadAt[i] + 1) % spread[i].size();
    }
    std::array<float, Lines> out;
    float sum = 0, heard = 0;
    for (int i = 0; i < Lines; i++) {
      dulled[i] += soft * (lines[i][at[i]] - dulled[i]);
      out[i] = dulled[i] * keep[i];
      sum += out[i];
      heard += i % 2 ? -dulled[i] : dulled[i];
    }
    for (int i = 0; i < Lines; i++) {
      lines[i][at[i]] = in + out[i] - sum * (2.f / Lines);
      at[i] = (at[i] + 1) % lines[i].size();
    }
    signal[t] = dry[t] + wet * heard * 0.5f;
  }
}

// Passes by at `speed` metres a second, `near` metres away at the closest, half-way through the sound.
void Pass(Signal& signal, const SoundCall& call) {
  const float speed = call.Number("speed"), near = call.Number("near"),
              middle = signal.size() / 2.f / SampleRate;
  constexpr float SoundSpeed = 340;
  const Signal still = signal;
  const float offset = std::hypot(middle * speed, near) / SoundSpeed;
  for (size_t t = 0; t < signal.size(); t++) {
    const double along = (t / double(SampleRate) - middle) * speed, far = std::hypot(along, near);
    const double from = t - (far / SoundSpeed - offset) * SampleRate;
    const size_t i = size_t(std::max(0.0, from));
    signal[t] =
        i + 1 < still.size() ? float((still[i] + (still[i + 1] - still[i]) * (from - i)) * near / far) : 0;
  }
}

void Pan(Signal& signal, const SoundCall& call) {
  const float angle = (call.Number("side") + 1) * float(std::numbers::pi) / 4;
  const float level = (call.frame.channel ? std::sin(angle) : std::cos(angle)) * std::numbers::sqrt2_v<float>;
  for (float& s : signal) s *= level;
}

}  // namespace

std::span<const SoundOperation> SoundTreatments() {
  static const std::vector<SoundOperation> treatments{
      {"lowpass", {{"hz"}, {"q", "0.7"}}, Lowpass},
      {"highpass", {{"hz"}, {"q", "0.7"}}, Highpass},
      {"bandpass", {{"hz"}, {"q", "1"}}, Bandpass},
      {"peak", {{"hz"}, {"q", "1"}, {"db", "6"}}, Peak},
      {"decay", {{"attack"}, {"fall"}, {"hold", "0"}}, Decay},
      {"level", {{"factor"}}, Level},
      {"gain", {{"db"}}, Gain},
      {"drive", {{"db"}, {"lean", "0"}}, Drive},
      {"crush", {{"hz"}, {"bits", "8"}}, Crush},
      {"ring", {{"hz"}, {"share", "1"}}, Ring},
      {"chop", {{"hz"}, {"open", "0.5"}, {"depth", "1"}}, Chop},
      {"echo", {{"ms"}, {"feedback", "0.4"}, {"wet", "0.5"}, {"tone", "6000"}}, Echo},
      {"reflections", {{"first"}, {"last"}, {"count", "8"}, {"wet", "0.5"}, {"tone", "3000"}}, Reflections},
      {"room", {{"seconds"}, {"wet", "0.2"}, {"tone", "5000"}, {"size", "1"}, {"wait", "0"}}, Reverberate},
      {"pass", {{"speed"}, {"near"}}, Pass},
      {"pan", {{"side"}}, Pan},
  };
  return treatments;
}
