// Operations of components that run later. Components use After, Every, Cancel and IsPending.
#pragma once
#include <functional>

class Component;

class DelayedCalls {
 public:
  using Operation = void (Component::*)();
  static void Add(Component& owner, Operation operation, float seconds, bool repeats);
  static void Add(Component& owner, std::function<void()> action, float seconds);
  static void CancelAll(const Component& owner);
  static void Cancel(const Component& owner, Operation operation);
  static bool IsPending(const Component& owner, Operation operation);
  static void RunDue();
};
