/*
 * Notes which draw states are new, passes them to CacheFillers and tries what comes back, ahead of
 * their first real use. While Begin runs its draw, TakesDraw turns every draw away. Continue then
 * takes a frame's share of the work, and Finish or FinishSoon wait for the rest. The lists and
 * flags are plain globals without a lock, so the calls belong on one thread.
 */
#include "picture/gl/shader_warm_up.h"

#include <memory>
#include <set>

#include "base/content.h"
#include "picture/gl/cache_fillers.h"
#include "picture/gl/draw_state.h"
#include "picture/gl/software_heap.h"

namespace {
std::set<DrawState> known;
std::unique_ptr<CacheFillers> fillers;  // while a warm-up runs
std::vector<DrawState> forNextFrames;
bool isNoting = false;
FirstDraws* watcher = nullptr;

void TryAll(const std::vector<DrawState>& states) {
  for (const DrawState& state : states) state.Try(state.program);
}
}  // namespace

void ShaderWarmUp::Begin(const std::function<void()>& draw) {
  isNoting = true;
  draw();
  isNoting = false;
  // All that was needed is on the card by now, and compiling takes more memory than anything else.
  Content::All().ReleasePages();
}

void ShaderWarmUp::Continue() {
  SoftwareHeap::HandBackWhenDue();
  if (!forNextFrames.empty()) {
    TryAll({forNextFrames.back()});
    forNextFrames.pop_back();
  }
  if (!fillers) return;
  TryAll(fillers->TakeCached());
  if (fillers->IsIdle()) Finish();
}

void ShaderWarmUp::Finish() {
  if (!fillers) return;
  while (fillers->AwaitNext()) TryAll(fillers->TakeCached());
  TryAll(fillers->End());
  fillers.reset();
}

void ShaderWarmUp::FinishSoon() {
  if (!fillers) return;
  const auto leave = [](const std::vector<DrawState>& states) {
    forNextFrames.insert(forNextFrames.end(), states.begin(), states.end());
  };
  while (fillers->AwaitNext()) leave(fillers->TakeCached());
  leave(fillers->End());
  fillers.reset();
}

bool ShaderWarmUp::IsRunning() {
  return fillers != nullptr;
}

bool ShaderWarmUp::TakesDraw() {
  if (!isNoting && !watcher) return false;
  const auto [state, isNew] = known.insert(DrawState::Current());
  // While noting, a state that is known or has no program still has its draw left out; it just
  // isn't handed on again.
  if (!isNew || !state->program) return isNoting;
  if (watcher) watcher->programs += "[" + Program::NameOf(state->program) + "] ";
  if (!isNoting) return false;
  if (!fillers) fillers = std::make_unique<CacheFillers>();
  fillers->Add(*state);
  return true;
}

FirstDraws::FirstDraws() {
  // States drawn earlier must count as new again, or the list would miss them.
  known.clear();
  watcher = this;
}

FirstDraws::~FirstDraws() {
  watcher = nullptr;
}
