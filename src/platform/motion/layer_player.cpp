#include "motion/layer_player.h"

#include "base/easing.h"

constexpr float ShortestClip = 1e-3f;

// Each clip counts fully at its own point and not at all
// at or beyond any other, however the points are spread.
static std::span<const float> BlendWeights(const AnimatorState& state, std::span<const float> parameters) {
  static std::vector<float> weights;
  const auto read = [&](int parameter) { return parameter < 0 ? 0 : parameters[parameter]; };
  const Vector2 place{read(state.blendParameters[0]), read(state.blendParameters[1])};
  weights.clear();
  float sum = 0;
  for (const BlendPoint& point : state.blend) {
    float weight = 1;
    for (const BlendPoint& other : state.blend)
      if (const Vector2 way = other.at - point.at; way != Vector2())
        weight = std::min(weight, Clamp01(1 - Dot(place - point.at, way) / Dot(way, way)));
    sum += weights.emplace_back(weight);
  }
  for (float& weight : weights) weight /= sum;
  return weights;
}

static bool Holds(const AnimatorTransition::Condition& condition, std::span<const float> parameters) {
  const float value = parameters[condition.parameter];
  switch (condition.test) {
    using enum AnimatorTransition::Condition::Test;
    case IsSet:
      return value != 0;
    case IsClear:
      return value == 0;
    case Above:
      return value > condition.number;
    case Below:
      return value < condition.number;
    case Equal:
      return value == condition.number;
  }
  return false;
}

LayerPlayer::LayerPlayer(const AnimatorLayer& played) : weight(played.weight), layer(&played) {
  Enter(0, 0);
}

void LayerPlayer::Enter(int state, float fadeSeconds) {
  if (fadeSeconds <= 0) playing.clear();
  playing.push_back({&layer->states[state], playing.empty() ? 1.f : 0.f});
  fadeTime = fadeSeconds;
}

void LayerPlayer::TakeTransition(std::span<float> parameters, const AnimatorGraph& graph) {
  const auto now = &Newest() - layer->states.data();
  const auto isTrigger = [&](const auto& condition) {
    return graph.parameters[condition.parameter].isTrigger;
  };
  for (const AnimatorTransition& way : layer->transitions) {
    // From any state into the same one only by a trigger: a bool would restart it in every frame.
    const bool startsHere = way.fromState < 0
                                ? way.toState != now || std::ranges::any_of(way.conditions, isTrigger)
                                : way.fromState == now;
    if (!startsHere || std::abs(Progress()) < way.after) continue;
    if (!std::ranges::all_of(way.conditions, [&](const auto& one) { return Holds(one, parameters); }))
      continue;
    for (const auto& condition : way.conditions)
      if (isTrigger(condition)) parameters[condition.parameter] = 0;
    return Enter(way.toState, way.fade);
  }
}

void LayerPlayer::Fade(float seconds) {
  constexpr float Unnoticed = 1e-4f;
  if (!IsFading()) return;
  Playing& newest = playing.back();
  const float others = 1 - newest.weight, othersNow = std::max(0.f, others - seconds / fadeTime);
  for (Playing& one : playing) one.weight *= othersNow / others;
  newest.weight = 1 - othersNow;
  playing.erase(std::remove_if(playing.begin(), playing.end() - 1,
                               [](const Playing& one) { return one.weight < Unnoticed; }),
                playing.end() - 1);
  if (!IsFading()) playing[0].weight = 1;
}

// Blended clips run in step, and only the strongest has its events: a foot comes down once.
void LayerPlayer::Run(Playing& one, float seconds, std::span<const float> parameters,
                      std::vector<DueClipEvent>& due) const {
  const AnimatorState& state = *one.state;
  const std::span<const float> weights = BlendWeights(state, parameters);
  float length = 0;
  for (size_t i = 0; i < weights.size(); i++) length += weights[i] * state.blend[i].found->length;
  const float speed = state.speed * (state.speedParameter < 0 ? 1 : parameters[state.speedParameter]);
  // A hair before the start, so that an event at 0 is passed too.
  const double before = std::exchange(one.hasBegun, true) ? one.progress : -1e-9;
  one.progress += seconds * speed / std::max(length, ShortestClip);
  if (weights.empty()) return;

  const AnimationClip& clip = *state.blend[std::ranges::max_element(weights) - weights.begin()].found;
  for (const ClipEvent& event : clip.events) {
    const double at = event.time / std::max(clip.length, ShortestClip);
    const bool isPassed = clip.loops ? std::floor(before - at) != std::floor(one.progress - at)
                                     : (before < at) != (one.progress < at);
    if (isPassed) due.push_back({&event.call, one.weight * weight});
  }
}

void LayerPlayer::Advance(float seconds, std::span<float> parameters, const AnimatorGraph& graph,
                          std::vector<DueClipEvent>& due) {
  TakeTransition(parameters, graph);
  Fade(seconds);
  for (Playing& one : playing) Run(one, seconds, parameters, due);
}

void LayerPlayer::AddTo(std::span<BoundChannel> channels, std::span<const float> parameters) const {
  if (weight <= 0) return;
  for (const Playing& one : playing) {
    const std::span<const float> weights = BlendWeights(*one.state, parameters);
    for (size_t i = 0; i < weights.size(); i++) {
      if (weights[i] * one.weight <= 0) continue;
      const AnimationClip& clip = *one.state->blend[i].found;
      const float time = clip.length * static_cast<float>(clip.loops ? one.progress - std::floor(one.progress)
                                                                     : one.progress);
      for (const ClipTrack& track : clip.tracks)
        channels[track.channel].Add(track.At(time, clip.loops), track.isRelative, weights[i] * one.weight);
    }
  }
  for (BoundChannel& channel : channels) channel.EndLayer(weight);
}
