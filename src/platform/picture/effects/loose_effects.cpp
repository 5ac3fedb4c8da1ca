/*
 * Plays effects that nobody holds on to, in a list whose places are used again. Play takes a place
 * from RoomFor, starts the run there and hands nothing back; AddLooseEffects then moves and draws
 * those whose layer is shown. A place is free once its time is up or its scene is gone.
 */
#include "picture/effects/loose_effects.h"

#include "base/clock.h"
#include "base/log.h"
#include "objects/scene.h"
#include "picture/display.h"
#include "picture/effects/effect_run.h"

namespace {

constexpr float EndlessSeconds = 1;
constexpr int MostOfOneEffect = 64;  // for those that name no pool

struct LooseEffect {
  EffectRun run;
  Ref<Scene> scene;
  int layer = 0;
  float endsAt = 0;
  bool IsFree() const { return !scene || Clock::Now() >= endsAt; }
};

// They advance only when they are drawn, and their memory is used again.
std::vector<LooseEffect> looseEffects;

// A free place that last ran the same effect is preferred. At the limit, the running one that ends
// soonest is taken over: with a pool of 3, the fourth replaces it. The reference holds until the
// list next grows.
LooseEffect& RoomFor(const EffectFacts& effect) {
  LooseEffect *free = nullptr, *oldest = nullptr;
  int count = 0;
  for (LooseEffect& one : looseEffects) {
    const bool isSame = one.run.recipe == &effect;
    if (one.IsFree()) {
      if (!free || isSame) free = &one;
    } else if (isSame) {
      count++;
      if (!oldest || one.endsAt < oldest->endsAt) oldest = &one;
    }
  }
  if (count >= (effect.pool > 0 ? effect.pool : MostOfOneEffect)) return *oldest;
  return free ? *free : looseEffects.emplace_back();
}

}  // namespace

void Effects::Play(const EffectFacts& effect, const Pose& pose, const EffectStyle& style, int layer) {
  if (!Display::IsOpen() || !IsFinite(pose.position)) return;
  LooseEffect& loose = RoomFor(effect);
  loose.scene = &Scenes::Active();
  loose.layer = layer;
  // In the game's time: 2 seconds at a life factor of 1.5, endless, at tempo 2, make (3 + 1) / 2 =
  // 2. A factor below 1 doesn't shorten it.
  loose.endsAt =
      Clock::Now() +
      (effect.seconds * std::max(1.f, style.lifeFactor) + effect.isEndless * EndlessSeconds) / style.tempo;
  loose.run.Reset(&effect);
  loose.run.hasMover = false;
  loose.run.Start(pose, style);
  // Has to follow Start, which sets the stop to infinity. Reset put the run's time at 0, so this
  // is one second in.
  if (effect.isEndless) loose.run.stoppedAt = EndlessSeconds;
}

void Effects::Play(std::string_view name, const Pose& pose, const EffectStyle& style, int layer) {
  if (const EffectFacts* effect = EffectFacts::Find(name))
    Play(*effect, pose, style, layer);
  else
    Log::WarnOnce("there is no effect ", name);
}

void Effects::Clear() {
  // Without a scene a place counts as free, and its run keeps its memory.
  for (LooseEffect& one : looseEffects) one.scene = nullptr;
}

void AddLooseEffects(EffectQuads& quads) {
  for (LooseEffect& one : looseEffects) {
    if (one.IsFree() || !quads.Shows(one.layer)) continue;
    // One that wasn't shown for a while makes up the whole time here.
    one.run.Drift();
    one.run.AddQuads(quads);
  }
}
