#include "sound/synthesis/rendering.h"

#include "sound/synthesis/loudness.h"
#include "sound/synthesis/operations.h"

static void RunSteps(const SoundLayer& layer, Signal& signal, SignalFrame frame, std::uint64_t variant) {
  std::uint64_t seed = layer.seed + variant * 1000003;
  for (const SoundStep& step : layer.steps) try {
      frame.random.Seed(std::exchange(seed, seed + 8191));
      step.operation->run(signal, {step, frame});
    } catch (const std::exception& error) {
      throw BakeError{step.file, step.line, error.what()};
    }
}

// What no loudspeaker plays only eats headroom.
static void RemoveDrift(Signal& signal) {
  constexpr float Keep = 0.9985f;  // 11 Hz
  for (int pass = 0; pass < 2; pass++) {
    float before = 0, out = 0;
    for (float& sample : signal) {
      out = sample - before + Keep * out;
      before = std::exchange(sample, out);
    }
  }
}

// A loop is rendered for several laps of endlessly repeating sources, and only the last one is kept: by then
// every filter, echo and room has settled into the same repetition, so its ends meet exactly.
Signal MixLayers(const SoundRecipe& recipe, int variant, int channel, float note) {
  constexpr float SecondsToSettle = 4;
  const int span = int(recipe.length * SampleRate);
  const int laps = recipe.loops ? 1 + int(std::ceil(SecondsToSettle / recipe.length)) : 1;
  SignalFrame frame{span * laps, recipe.loops ? span : 0, channel, note, Random()};
  Signal mix(frame.length);
  for (const SoundLayer& layer : recipe.layers) {
    Signal signal(frame.length);
    RunSteps(layer, signal, frame, variant);
    frame.random.Seed(layer.seed + variant);
    AddAt(mix, signal, size_t(std::max(0.f, layer.at.Draw(frame)) * SampleRate));
  }
  RunSteps(recipe.mix, mix, frame, variant);
  RemoveDrift(mix);
  mix.erase(mix.begin(), mix.end() - span);
  return mix;
}

static float PeakOf(const std::vector<Signal>& channels, const SoundRecipe& recipe) {
  float peak = 0;
  for (const Signal& channel : channels)
    for (const float sample : channel) {
      if (!std::isfinite(sample)) throw BakeError{recipe.file, recipe.line, recipe.name + " runs away"};
      peak = std::max(peak, std::abs(sample));
    }
  if (peak < 1e-6f) throw BakeError{recipe.file, recipe.line, recipe.name + " is silent"};
  return peak;
}

static void CutSilentEnd(std::vector<Signal>& channels, float silence) {
  size_t end = 0;
  for (const Signal& channel : channels)
    for (size_t t = end; t < channel.size(); t++)
      if (std::abs(channel[t]) > silence) end = t + 1;
  const size_t fade = std::min<size_t>(end, SampleRate / 60);
  for (Signal& channel : channels) {
    channel.resize(end);
    for (size_t t = 0; t < fade; t++)
      channel[end - 1 - t] *= 0.5f - 0.5f * std::cos(std::numbers::pi_v<float> * t / fade);
  }
}

// Holds peaks below the ceiling without a bend in the wave: the gain dips smoothly around each of them.
static void Limit(std::vector<Signal>& channels, float ceiling, bool loops) {
  constexpr int Reach = SampleRate / 500;
  const int size = int(channels[0].size());
  const auto within = [&](int t) { return loops ? (t % size + size) % size : std::clamp(t, 0, size - 1); };
  Signal allowed(size, 1);
  for (const Signal& channel : channels)
    for (int t = 0; t < size; t++) {
      if (std::abs(channel[t]) <= ceiling) continue;
      for (int near = t - Reach; near <= t + Reach; near++)
        allowed[within(near)] = std::min(allowed[within(near)], ceiling / std::abs(channel[t]));
    }
  double sum = 0;
  for (int t = -Reach; t <= Reach; t++) sum += allowed[within(t)];
  for (int t = 0; t < size; t++) {
    for (Signal& channel : channels) channel[t] *= float(sum / (2 * Reach + 1));
    sum += allowed[within(t + Reach + 1)] - allowed[within(t - Reach)];
  }
}

std::vector<Signal> RenderSound(const SoundRecipe& recipe, int variant) {
  constexpr float SilenceBelowPeak = -64, Ceiling = -1;  // dB
  std::vector<Signal> channels{MixLayers(recipe, variant, 0, recipe.note)};
  if (recipe.isStereo) channels.push_back(MixLayers(recipe, variant, 1, recipe.note));
  const float peak = PeakOf(channels, recipe);
  if (!recipe.loops) CutSilentEnd(channels, peak * FromDecibels(SilenceBelowPeak));
  const float gain = FromDecibels(recipe.loudness - LoudnessOf(channels, recipe.loops));
  for (Signal& channel : channels)
    for (float& sample : channel) sample *= gain;
  Limit(channels, FromDecibels(Ceiling), recipe.loops);
  return channels;
}
