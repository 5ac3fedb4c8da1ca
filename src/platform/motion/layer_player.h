// Runs one layer of one animator: which states play, how far they are, and how much each counts.
#pragma once
#include <span>

#include "motion/animator_graph.h"

struct DueClipEvent {
  const ContentCall* call;
  float weight;
};

class LayerPlayer {
 public:
  explicit LayerPlayer(const AnimatorLayer& layer);
  float weight;

  void Enter(int state, float fadeSeconds);
  void Advance(float seconds, std::span<float> parameters, const AnimatorGraph& graph,
               std::vector<DueClipEvent>& due);
  void AddTo(std::span<BoundChannel> channels, std::span<const float> parameters) const;

  const AnimatorState& Oldest() const { return *playing.front().state; }
  const AnimatorState& Newest() const { return *playing.back().state; }
  bool IsFading() const { return playing.size() > 1; }
  float Progress() const { return static_cast<float>(playing.back().progress); }

 private:
  struct Playing {
    const AnimatorState* state;
    float weight = 0;
    double progress = 0;  // in lengths of its clip, and on beyond 1
    bool hasBegun = false;
  };
  const AnimatorLayer* layer;
  std::vector<Playing> playing;  // the last one fades in, all others out
  float fadeTime = 0;

  void TakeTransition(std::span<float> parameters, const AnimatorGraph& graph);
  void Fade(float seconds);
  void Run(Playing& one, float seconds, std::span<const float> parameters,
           std::vector<DueClipEvent>& due) const;
};
