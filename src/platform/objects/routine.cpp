/*
 * Keeps a list of all routines and resumes each when its wait is over. A suspended routine has its
 * wait set and a running one has none; Continue and Stop both rely on this.
 */
#include "objects/routine.h"

#include "base/clock.h"

static auto& routines = *new std::vector<RoutineState*>;  // a place is emptied when its routine ends

void RoutineState::Enter() {
  routines.push_back(this);
}
RoutineState::~RoutineState() {
  *std::ranges::find(routines, this) = nullptr;
}

void Wait::await_suspend(std::coroutine_handle<RoutineState> routine) const {
  // The wait is part of the suspended coroutine, so the pointer holds until the routine goes on.
  // Continue clears it before resuming.
  routine.promise().wait = this;
}

Seconds::Seconds(float seconds) : end(Clock::Now() + seconds), frame(Clock::FrameNumber()) {}
bool Seconds::IsOver() const {
  // The frame is compared too, so even a wait of 0 seconds lasts until a later frame.
  return Clock::Now() >= end && Clock::FrameNumber() > frame;
}

UnscaledSeconds::UnscaledSeconds(float seconds) : end(Clock::Unscaled() + seconds) {}
bool UnscaledSeconds::IsOver() const {
  return Clock::Unscaled() >= end;
}

NextFrame::NextFrame() : frame(Clock::FrameNumber()) {}
bool NextFrame::IsOver() const {
  return Clock::FrameNumber() > frame;
}

Routine::Routine(RoutineState& state) : state(&state), life(state.OwnHandle()) {}

static std::coroutine_handle<RoutineState> HandleOf(RoutineState& state) {
  return std::coroutine_handle<RoutineState>::from_promise(state);
}

void Routine::Stop() {
  if (!IsRunning()) return;
  // With a wait set the coroutine is suspended and can be destroyed at once, which a running one
  // can't.
  if (state->wait)
    HandleOf(*state).destroy();
  else
    state->isStopped = true;  // it stops itself, so it must first come to its next wait
}

void Routine::StopAllOf(const Component& owner) {
  for (size_t i = 0; i < routines.size(); i++)
    if (routines[i] && routines[i]->owner.Get() == &owner) Routine(*routines[i]).Stop();
}

void Routine::Continue(bool atFrameEnd) {
  const size_t count = routines.size();  // those that start meanwhile have just run
  for (size_t i = 0; i < count; i++) {
    RoutineState* state = routines[i];
    if (!state) continue;
    if (state->isStopped) {
      // Destroying the coroutine also destroys its state, which empties its place in the list.
      HandleOf(*state).destroy();
    } else if (state->wait->IsForFrameEnd() == atFrameEnd && state->wait->IsOver()) {
      state->wait = nullptr;
      HandleOf(*state).resume();
    }
  }
  std::erase(routines, nullptr);
}
