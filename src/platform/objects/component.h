// What makes an object do something. A class overrides the callbacks that it needs; only those cost anything.
#pragma once
#include <array>
#include <functional>

#include "objects/component_type.h"
#include "objects/delayed_calls.h"
#include "objects/scene_object.h"

class Component : public Trackable {
 public:
  SceneObject& Object() const { return *object; }
  const ComponentType& Type() const { return *type; }

  bool IsEnabled() const { return isEnabled; }
  void SetEnabled(bool enabled);
  // Created, enabled, and its object active in the scene.
  bool IsRunning() const { return isRunning; }
  void Destroy();  // at the end of the frame

  // Game time. They end with the object, not when it is hidden. An operation is known by its pointer.
  void After(float seconds, std::function<void()> action) {
    DelayedCalls::Add(*this, std::move(action), seconds);
  }
  void CancelAll() { DelayedCalls::CancelAll(*this); }
  template <class C>
  void After(float seconds, void (C::*operation)()) {
    DelayedCalls::Add(*this, static_cast<void (Component::*)()>(operation), seconds, false);
  }
  template <class C>
  void Every(float seconds, void (C::*operation)()) {
    DelayedCalls::Add(*this, static_cast<void (Component::*)()>(operation), seconds, true);
  }
  template <class C>
  void Cancel(void (C::*operation)()) {
    DelayedCalls::Cancel(*this, static_cast<void (Component::*)()>(operation));
  }
  template <class C>
  bool IsPending(void (C::*operation)()) const {
    return DelayedCalls::IsPending(*this, static_cast<void (Component::*)()>(operation));
  }

 protected:
  virtual void Created() {}     // once, in the call that places the object, or when that is first active
  virtual void Enabled() {}     // each time it begins to run
  virtual void FirstFrame() {}  // once, before its first update
  virtual void PhysicsStep() {}
  virtual void Update() {}
  virtual void LateUpdate() {}     // once all have moved
  virtual void ParentChanged() {}  // its object, or one above it, was attached elsewhere
  virtual void Disabled() {}
  virtual void Destroyed() {}  // once, if it was created

 private:
  friend class SceneObject;
  friend class FrameCallbacks;
  friend class Destruction;
  friend class SceneBuild;
  friend struct ComponentType;
  SceneObject* object = nullptr;
  const ComponentType* type = nullptr;
  bool isEnabled = true, isCreated = false, isRunning = false;
  bool hadFirstFrame = false, isListed = false;

  void CreateOnce();
  void Settle();
};

template <class Part>
Part* As(Component* component) {
  enum : int { Unknown = 0, None = -1, First = 1 };  // from there on: bytes from the component to its part
  static constinit std::array<int, ComponentType::Most> places{};
  int& place = places[component->Type().number];
  char* const start = reinterpret_cast<char*>(component);
  if (place == Unknown) {
    Part* part = dynamic_cast<Part*>(component);
    place = part ? First + static_cast<int>(reinterpret_cast<char*>(part) - start) : None;
  }
  return place == None ? nullptr : reinterpret_cast<Part*>(start + place - First);
}
