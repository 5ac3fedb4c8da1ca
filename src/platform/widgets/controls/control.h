// A control that holds a value. Set raises 'changed' when the value differs, as a click does; Show is silent.
#pragma once
#include "objects/content_call.h"
#include "widgets/controls/pressable.h"

// A call whose last argument may be the word value: "Settings.SetVolume(value)".
struct CallWithValue {
  ContentCall call;
  bool takesValue = false;
  void Read(const Json& json, const Json& sample, JsonNotes& notes);
  void Run(SceneObject& from, Value value) const;
};

template <class T>
struct CallWith : CallWithValue {
  friend void ReadJson(const Json& json, CallWith& call, JsonNotes& notes) {
    call.Read(json, std::is_floating_point_v<T> ? Json(0.5f) : WriteJson(T{}), notes);
  }
};

template <class T>
class Control : public Pressable {
  MEMBERS(Control, Pressable);
  FIELD(CallWith<T>, onChange);
  Event<T> changed;

  const T& Get() const { return value; }
  void Show(T shown) {
    value = Allowed(std::move(shown));
    ValueShown();
  }
  void Set(T wanted) {
    if (Allowed(wanted) == value) return;
    Show(std::move(wanted));
    const T now = value;  // a listener may change it again
    changed.Raise(now);
    onChange.Run(Object(), now);
  }

 protected:
  virtual T Allowed(T wanted) const { return wanted; }
  virtual void ValueShown() {}
  void Created() override { Show(value); }

 private:
  FIELD(T, value){};
};
