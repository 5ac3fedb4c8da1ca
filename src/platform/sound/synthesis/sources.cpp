// The operations that add something to a layer.
#include <map>

#include "base/text.h"
#include "sound/synthesis/operations.h"
#include "sound/synthesis/rendering.h"
#include "sound/synthesis/speech.h"

namespace {

void Sine(Signal& signal, const SoundCall& call) {
  const std::vector<double> turns = TurnsOf(call.Trace("hz"), call.frame);
  const double start = call.frame.lap ? 0 : call.Number("start");
  for (size_t t = 0; t < signal.size(); t++) signal[t] += float(std::sin(FullTurn * (turns[t] + start)));
}

// Rounds off the jump of a saw or square, so that no tone folds back from above the range.
double Rounding(double phase, double step) {
  if (phase < step) {
    const double x = phase / step;
    return x + x - x * x - 1;
  }
  if (phase > 1 - step) {
    const double x = (phase - 1) / step;
    return x * x + x + x + 1;
  }
  return 0;
}

void Stacked(Signal& signal, const SoundCall& call, bool square) {
  const SignalCourse rate = call.Trace("hz");
  const int voices = std::clamp(int(call.Number("voices")), 1, 16);
  const float cents = call.Number("cents"), width = square ? call.Number("width") : 0;
  // Left and right begin a little apart, which spreads the overtones and leaves the bass in the middle.
  const float aside = 0.07f * call.frame.channel;
  Random starts(NextSeed(call.frame.random));
  for (int v = 0; v < voices; v++) {
    const float place = voices > 1 ? (2.f * v / (voices - 1) - 1) / 2 : 0,
                factor = std::exp2(cents * place / 1200);
    const std::vector<double> turns = TurnsOf(rate, call.frame, factor);
    const double start = voices > 1 ? starts.Real() + aside * place : 0;
    const float level = 1 / std::sqrt(float(voices));
    for (size_t t = 0; t < signal.size(); t++) {
      const double turned = turns[t] + start, phase = turned - std::floor(turned),
                   step = std::max(1e-6f, rate[t] * factor / SampleRate);
      double height = 2 * phase - 1 - Rounding(phase, step);
      if (square) {
        double second = phase + 1 - width;
        second -= std::floor(second);
        height -= 2 * second - 1 - Rounding(second, step);
      }
      signal[t] += float(height) * level;
    }
  }
}
void Saw(Signal& signal, const SoundCall& call) {
  Stacked(signal, call, false);
}
void Square(Signal& signal, const SoundCall& call) {
  Stacked(signal, call, true);
}

void FrequencyModulated(Signal& signal, const SoundCall& call) {
  const SignalCourse rate = call.Trace("hz"), index = call.Trace("index");
  const std::vector<double> carrier = TurnsOf(rate, call.frame),
                            modulator = TurnsOf(rate, call.frame, call.Number("ratio"));
  for (size_t t = 0; t < signal.size(); t++)
    signal[t] += float(std::sin(FullTurn * carrier[t] + index[t] * std::sin(FullTurn * modulator[t])));
}

void Noise(Signal& signal, const SoundCall& call) {
  const std::string& colour = call.Text("colour");
  const bool isPink = colour == "pink", isBrown = colour == "brown";
  if (colour != "white" && !isPink && !isBrown)
    throw std::runtime_error("noise is white, pink or brown, not " + colour);
  Random random = call.ChanceOfChannel();
  const int span = call.frame.lap ? call.frame.lap : int(signal.size());
  Signal white(span);
  for (float& w : white) w = random.Real(-1, 1);
  float a = 0, b = 0, c = 0, brown = 0;
  const int warmUp = call.frame.lap ? std::min(span, SampleRate) : 0;
  for (int t = -warmUp; t < int(signal.size()); t++) {
    const float w = white[(t + span) % span];
    float sample = w;
    if (isPink) {
      a = 0.99765f * a + w * 0.0990460f;
      b = 0.96300f * b + w * 0.2965164f;
      c = 0.57000f * c + w * 1.0526913f;
      sample = (a + b + c + w * 0.1848f) * 0.33f;
    } else if (isBrown) {
      brown = brown * 0.998f + w * 0.06f;
      sample = brown;
    }
    if (t >= 0) signal[t] += sample;
  }
}

// Places short events; those of a loop come back in every lap, and ring across its end.
template <typename Draw>
void Scatter(Signal& signal, const SignalFrame& about, double start, Draw draw) {
  const int laps = about.lap ? int(signal.size()) / about.lap + 1 : 1;
  for (int lap = 0; lap < laps; lap++) draw(start + double(lap) * about.lap);
}

// Pops of an engine, slaps of a blade, links of a track: one pressure pulse per turn of `rate`.
void Pulses(Signal& signal, const SoundCall& call) {
  const int pattern = std::max(1, int(call.Number("pattern")));
  const float uneven = call.Number("uneven"), rough = call.Number("rough"), width = call.Number("ms") / 1000,
              breath = call.Number("breath");
  const std::vector<double> turns = TurnsOf(call.Trace("rate"), call.frame, 1, pattern);
  Random& random = call.frame.random;
  std::vector<float> strengths(pattern), delays(pattern);
  for (int p = 0; p < pattern; p++) {
    strengths[p] = 1 + uneven * random.Real(-1, 1);
    delays[p] = uneven * 0.12f * random.Real(-1, 1);
  }
  const int span = call.frame.lap ? call.frame.lap : int(signal.size());
  int count = 0;
  for (int t = 1; t <= span; t++) {
    const double before = turns[t - 1], now = t < int(turns.size()) ? turns[t] : before;
    if (std::floor(now + 1e-9) == std::floor(before + 1e-9) && t > 1) continue;
    const double interval = 1 / std::max(1e-7, (now - before));
    const double at = t + interval * (delays[count % pattern] + rough * 0.05f * random.Real(-1, 1));
    const float strength = strengths[count % pattern] * (1 + rough * random.Real(-1, 1)),
                wide = width * SampleRate * (1 + 0.3f * rough * random.Real(-1, 1));
    const uint64_t seed = NextSeed(random);
    count++;
    Scatter(signal, call.frame, at, [&](double start) {
      Random air(seed);
      for (int s = std::max(0, int(std::ceil(start))); s < std::min<double>(signal.size(), start + wide * 9);
           s++) {
        const float x = float(s - start) / wide,
                    push = (x - x * x / 2) * std::exp(1 - x) * 1.6f;  // pressure, then suction
        signal[s] += strength * push * (1 + breath * 3 * air.Real(-1, 1));
      }
    });
  }
}

// A cloud of tiny ringing bits: gravel, sparks, debris, crackle.
void Grains(Signal& signal, const SoundCall& call) {
  const SignalCourse rate = call.Trace("rate");
  const SoundArgument &pitch = call.Given("hz"), &ring = call.Given("ms");
  const float contrast = call.Number("contrast");
  Random& random = call.frame.random;
  const SignalCourse pitches = pitch.value.Moves() ? call.Trace("hz") : SignalCourse();
  const int span = call.frame.lap ? call.frame.lap : int(signal.size());
  const float most = std::max(
      0.1f, rate.moving.empty() ? rate.still : *std::max_element(rate.moving.begin(), rate.moving.end()));
  for (double t = 0;;) {
    t += -std::log(1 - random.Real()) * SampleRate / most;
    if (t >= span) break;
    if (random.Real() * most > rate[int(t)]) continue;
    const float frequency =
        pitches.moving.empty() ? pitch.value.Draw(call.frame) : pitches[int(t)] * random.Real(0.6f, 1.6f);
    const float ringing = ring.value.Draw(call.frame) / 1000,
                strength = std::pow(random.Real(), contrast) * (random.Real() < 0.5f ? -1 : 1);
    const double turn = FullTurn * std::min(frequency, 20000.f) / SampleRate, fall = FallPerSample(ringing);
    Scatter(signal, call.frame, t, [&](double start) {
      double level = strength;
      const int first = int(start) + 1,
                last = std::min<int>(signal.size(), first + int(ringing * SampleRate));
      for (int s = first; s < last; s++, level *= fall)
        signal[s] += float(level * std::sin(turn * (s - start)));
    });
  }
}

// What rings when a thing is struck: the partials of a bar, plate, pipe or bell, high ones dying first.
void Struck(Signal& signal, const SoundCall& call) {
  static const std::map<std::string, std::vector<float>> bodies{
      {"bar", {1, 2.756f, 5.404f, 8.933f, 13.34f, 18.64f}},
      {"plate",
       {1, 1.72f, 2.11f, 2.83f, 3.36f, 3.91f, 4.62f, 5.24f, 5.95f, 6.71f, 7.33f, 8.42f, 9.61f, 10.9f, 12.3f,
        14.1f}},
      {"pipe", {1, 2.01f, 3.04f, 4.1f, 5.2f, 6.33f, 7.5f}},
      {"bell", {0.5f, 1, 1.19f, 1.5f, 2, 2.51f, 2.66f, 3.01f, 4.1f, 5.43f}},
  };
  const auto body = bodies.find(call.Text("body"));
  if (body == bodies.end())
    throw std::runtime_error("struck knows bar, plate, pipe and bell, not " + call.Text("body"));
  const float pitch = call.Number("hz"), ringing = call.Number("ring"), dull = call.Number("dull");
  Random& random = call.frame.random;
  int partial = 0;
  for (const float ratio : body->second) {
    const float frequency = pitch * ratio * (1 + 0.02f * random.Real(-1, 1));
    const float level = std::pow(float(++partial), -dull) * random.Real(0.35f, 1), start = random.Real();
    const float lasting = ringing * std::pow(ratio, -0.45f) * random.Real(0.55f, 1.1f);
    if (frequency > 18000) continue;
    const double turn = FullTurn * frequency / SampleRate, fall = FallPerSample(lasting);
    constexpr double Rise = SampleRate * 0.0004;
    Scatter(signal, call.frame, 0, [&](double when) {
      double height = level;
      for (size_t t = 0, s = size_t(when); s < signal.size() && height > 1e-5; t++, s++, height *= fall)
        signal[s] += float(height * std::min(1.0, t / Rise) * std::sin(turn * t + start * FullTurn));
    });
  }
}

void Speech(Signal& signal, const SoundCall& call) {
  AddAt(signal, Speak(call.Text("text"), call.Text("voice"), call.Number("pace")), 0);
}

// Plays another sound as an instrument. Each word is one beat: notes joined by +, or - for none.
void Tune(Signal& signal, const SoundCall& call) {
  const double beat = std::max(0.f, call.Number("beat")) * SampleRate;
  const SoundRecipe& instrument = *call.step.instrument;
  std::map<std::string, Signal> tones;
  int beats = 0;
  for (const std::string& chord : Split(call.Text("notes"), " ")) {
    if (chord.empty()) continue;
    const double when = beats++ * beat;
    if (chord == "-") continue;
    for (const std::string& note : Split(chord, "+")) {
      Signal& tone = tones[note];
      if (tone.empty())
        tone = MixLayers(instrument, 0, instrument.isStereo ? call.frame.channel : 0, NoteFrequency(note));
      Scatter(signal, call.frame, when, [&](double start) { AddAt(signal, tone, size_t(start)); });
    }
  }
}

}  // namespace

std::span<const SoundOperation> SoundSources() {
  static const std::vector<SoundOperation> sources{
      {"sine", {{"hz"}, {"start", "0"}}, Sine},
      {"saw", {{"hz"}, {"voices", "1"}, {"cents", "12"}}, Saw},
      {"square", {{"hz"}, {"voices", "1"}, {"cents", "12"}, {"width", "0.5"}}, Square},
      {"fm", {{"hz"}, {"ratio"}, {"index"}}, FrequencyModulated},
      {"noise", {{"colour", "white", true}}, Noise},
      {"pulses",
       {{"rate"}, {"pattern", "1"}, {"uneven", "0.1"}, {"rough", "0.1"}, {"ms", "2"}, {"breath", "0"}},
       Pulses},
      {"grains", {{"rate"}, {"hz"}, {"ms"}, {"contrast", "2"}}, Grains},
      {"struck", {{"hz"}, {"body", nullptr, true}, {"ring"}, {"dull", "0.7"}}, Struck},
      {"speech", {{"text", nullptr, true}, {"voice", "rms", true}, {"pace", "1"}}, Speech},
      {"tune", {{"instrument", nullptr, true}, {"beat"}, {"notes", nullptr, true}}, Tune},
  };
  return sources;
}
