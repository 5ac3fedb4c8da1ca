// COMPONENT(Door) stands once, in the source file of the class: it makes the class known to content and to
// Add<Door>(). Reading and calling by name are compiled there alone, which keeps the class's header cheap.
#pragma once
#include "objects/component.h"
#include "objects/reference.h"
#include "objects/template.h"

template <class C>
struct MemberAccess::Callbacks {
  template <class Callback>
  static constexpr bool IsOwn(Callback) {
    return !std::is_same_v<Callback, void (Component::*)()>;
  }
  static constexpr bool physicsStep = IsOwn(&C::PhysicsStep);
  static constexpr bool update = IsOwn(&C::Update);
  static constexpr bool lateUpdate = IsOwn(&C::LateUpdate);
};

template <class C>
FieldNumbers NumbersOfField(Component* component, std::string_view name) {
  FieldNumbers found;
  MemberAccess::Walk<C>([&](auto member) {
    if constexpr (member.isField) {
      using T = std::remove_reference_t<decltype(std::declval<C&>().*member.pointer)>;
      if constexpr (std::is_same_v<T, float> || std::is_same_v<T, Vector2> || std::is_same_v<T, Vector3> ||
                    std::is_same_v<T, Color>)
        if (name == member.name)
          found = {component ? &(static_cast<C*>(component)->*member.pointer) : nullptr,
                   sizeof(T) / sizeof(float)};
    }
  });
  return found;
}

template <class C>
const ComponentType& ComponentType::Of() {
  static_assert(std::is_same_v<typename C::Declares, C>, "MEMBERS is missing in this class");
  static const ComponentType type = [] {
    ComponentType made;
    made.name = C::ClassName;
    made.hasPhysicsStep = MemberAccess::Callbacks<C>::physicsStep;
    made.hasUpdate = MemberAccess::Callbacks<C>::update;
    made.hasLateUpdate = MemberAccess::Callbacks<C>::lateUpdate;
    if constexpr (requires { C::order; }) made.order = C::order;
    if constexpr (requires { C::takesLong; }) made.takesLong = C::takesLong;
    if constexpr (!std::is_abstract_v<C>)
      made.make = []() -> std::unique_ptr<Component> { return std::make_unique<C>(); };
    made.read = [](Component& component, const Json& json, JsonNotes& notes) {
      ReadJson(json, static_cast<C&>(component), notes);
    };
    made.call = [](Component* component, std::string_view name, const std::vector<Value>& arguments,
                   CallableFrom caller) {
      return CallByName(static_cast<C*>(component), name, arguments, caller);
    };
    made.numbers = NumbersOfField<C>;
    return made;
  }();
  return type;
}

#define COMPONENT(Class)                                    \
  template const ComponentType& ComponentType::Of<Class>(); \
  static const bool is##Class##Entered = ComponentType::Enter(ComponentType::Of<Class>())
