// What is known of a component's class at run time.
#pragma once
#include <memory>
#include <string_view>

#include "base/call.h"
#include "base/json.h"

class Component;

// The floats of a field that is a float, a vector or a colour; a count of 0 for any other.
struct FieldNumbers {
  void* first = nullptr;
  int count = 0;
};

struct ComponentType {
  static constexpr int Most = 1024;  // classes of components; what is kept for each has so many places
  static inline int count = 0;
  std::string_view name;
  int number = count++;    // no other's
  int order = 0;           // within a phase of the frame, lower ones first
  bool takesLong = false;  // to create: a scene that loads in steps draws a frame after it
  bool hasPhysicsStep = false, hasUpdate = false, hasLateUpdate = false;
  std::unique_ptr<Component> (*make)() = nullptr;  // none for an abstract class
  void (*read)(Component&, const Json&, JsonNotes&) = nullptr;
  // With no component, says what the call would come to.
  CallResult (*call)(Component*, std::string_view name, const std::vector<Value>&, CallableFrom) = nullptr;
  FieldNumbers (*numbers)(Component*, std::string_view field) = nullptr;  // with no component, only the count

  template <class C>
  static const ComponentType& Of();  // undefined at the link where COMPONENT(C) is missing
  static const ComponentType* Named(std::string_view name);
  static bool Enter(const ComponentType& type);
};
