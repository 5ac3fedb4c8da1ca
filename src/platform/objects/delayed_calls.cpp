/*
 * Keeps one list of calls that components want made later, and RunDue makes those whose time has
 * come. Cancelling only marks an entry as over; entries are erased at the end of RunDue alone, so
 * indexes stay valid while a running call adds or cancels others.
 */
#include "objects/delayed_calls.h"

#include <algorithm>

#include "base/clock.h"
#include "objects/component.h"

struct DelayedCall {
  Ref<Component> owner;
  DelayedCalls::Operation operation;
  float due, interval;             // an interval of 0 doesn't repeat
  std::function<void()> action{};  // where there is no operation
  bool isOver = false;
  bool Is(const Component& other, DelayedCalls::Operation wanted) const {
    return !isOver && owner.Get() == &other && operation == wanted;
  }
};

static std::vector<DelayedCall> calls;

void DelayedCalls::Add(Component& owner, Operation operation, float seconds, bool repeats) {
  // An interval of 0 would mean no repeat, so a repeat every 0 seconds gets this one and comes
  // once in each RunDue.
  constexpr float ShortestInterval = 0.001f;
  calls.push_back(
      {owner, operation, Clock::Now() + seconds, repeats ? std::max(seconds, ShortestInterval) : 0});
}

void DelayedCalls::Add(Component& owner, std::function<void()> action, float seconds) {
  calls.push_back({owner, nullptr, Clock::Now() + seconds, 0, std::move(action)});
}

void DelayedCalls::CancelAll(const Component& owner) {
  for (DelayedCall& call : calls)
    if (call.owner.Get() == &owner) call.isOver = true;
}

void DelayedCalls::Cancel(const Component& owner, Operation operation) {
  for (DelayedCall& call : calls)
    if (call.Is(owner, operation)) call.isOver = true;
}

bool DelayedCalls::IsPending(const Component& owner, Operation operation) {
  return std::ranges::any_of(calls, [&](const DelayedCall& call) { return call.Is(owner, operation); });
}

// What a slow frame has missed isn't made up for.
static float NextDue(const DelayedCall& call) {
  // With due 1.0 and interval 0.5, a run at 1.2 gives 1.5 and keeps the rhythm; a run at 1.8 gives
  // 2.3.
  const float next = call.due + call.interval;
  return next > Clock::Now() ? next : Clock::Now() + call.interval;
}

void DelayedCalls::RunDue() {
  static std::vector<size_t> due;
  due.clear();
  for (size_t i = 0; i < calls.size(); i++)
    if (calls[i].due <= Clock::Now()) due.push_back(i);
  // Calls due at the same time run in the order in which they were added.
  std::ranges::sort(due, {}, [](size_t i) { return std::pair(calls[i].due, i); });

  for (const size_t i : due) {  // calls may grow meanwhile, but not shrink
    Component* owner = calls[i].owner;
    // Asked only now, since an earlier call of this round may have cancelled this one or destroyed
    // its owner.
    if (!owner || calls[i].isOver) continue;
    if (calls[i].interval > 0)
      calls[i].due = NextDue(calls[i]);
    else
      calls[i].isOver = true;
    if (calls[i].operation)
      (owner->*calls[i].operation)();
    else
      std::exchange(calls[i].action, nullptr)();
  }
  std::erase_if(calls, [](const DelayedCall& call) { return call.isOver || !call.owner; });
}
