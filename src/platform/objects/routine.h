// Work of a component that goes on over many frames:
//
//   Routine Door::Close() {
//     co_await Seconds(2);
//     while (speed > 0) { ...; co_await NextFrame(); }
//   }
//
// It runs at once up to its first wait, and ends with its component; its locals are cleaned up however it
// ends. Pass arguments by value, and wait in statements of their own: g++ 12 frees some temporaries twice.
#pragma once
#include <coroutine>
#include <functional>

#include "objects/component.h"

struct RoutineState;

class Wait {
 public:
  virtual ~Wait() = default;
  virtual bool IsOver() const = 0;
  virtual bool IsForFrameEnd() const { return false; }

  bool await_ready() const { return false; }
  void await_suspend(std::coroutine_handle<RoutineState> routine) const;
  void await_resume() const {}
};

class Seconds : public Wait {  // game time; at least until the next frame
 public:
  explicit Seconds(float seconds);
  bool IsOver() const override;

 private:
  float end;
  std::int64_t frame;
};

class UnscaledSeconds : public Wait {  // as the player's watch runs
 public:
  explicit UnscaledSeconds(float seconds);
  bool IsOver() const override;

 private:
  double end;
};

class NextFrame : public Wait {
 public:
  NextFrame();
  bool IsOver() const override;

 private:
  std::int64_t frame;
};

class FrameEnd : public Wait {  // once the frame is drawn
 public:
  FrameEnd() {}
  bool IsOver() const override { return true; }
  bool IsForFrameEnd() const override { return true; }
};

class Until : public Wait {
 public:
  explicit Until(std::function<bool()> condition) : condition(std::move(condition)) {}
  bool IsOver() const override { return condition(); }

 private:
  std::function<bool()> condition;
};

class Routine {
 public:
  using promise_type = RoutineState;
  Routine() = default;
  bool IsRunning() const { return !life.IsOver(); }
  void Stop();

  static void StopAllOf(const Component& owner);
  static void Continue(bool atFrameEnd);  // for the frame loop

 private:
  friend struct RoutineState;
  explicit Routine(RoutineState& state);
  RoutineState* state = nullptr;
  WeakHandle life;
};

class EndOf : public Wait {  // another routine
 public:
  explicit EndOf(Routine routine) : routine(routine) {}
  bool IsOver() const override { return !routine.IsRunning(); }

 private:
  Routine routine;
};

struct RoutineState : Trackable {
  // The component whose operation this is. g++ 12 hands it
  // over as an rvalue, so a plain reference won't take it.
  template <class Owner, class... Arguments>
  RoutineState(Owner&& owner, const Arguments&...) : owner(owner) {
    Enter();
  }
  ~RoutineState() override;
  Routine get_return_object() { return Routine(*this); }
  std::suspend_never initial_suspend() { return {}; }
  std::suspend_never final_suspend() noexcept { return {}; }
  void return_void() {}
  void unhandled_exception() { throw; }

  const Ref<Component> owner;
  const Wait* wait = nullptr;  // none while it runs
  bool isStopped = false;

 private:
  void Enter();
};
