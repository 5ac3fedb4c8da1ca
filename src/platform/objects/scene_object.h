// A thing in a scene: a place in a tree, and components that make it do something.
#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "objects/ref.h"
#include "objects/transform.h"

class Component;
class Scene;
struct ComponentType;

enum class Which { Active, InactiveToo };

// A dynamic_cast that is made once for each class, since all its instances have the part at the same place.
template <class Part>
Part* As(Component* component);

class SceneObject final : public Trackable, public Transform {
 public:
  explicit SceneObject(std::string name);
  ~SceneObject() override;

  std::string name, tag;
  int layer = 0;

  // Tree. Attaching keeps the place in the world unless asked to keep the one within the parent.
  SceneObject* Parent() const { return parent; }
  Scene* InScene() const;
  const std::vector<std::unique_ptr<SceneObject>>& Children() const { return children; }
  SceneObject& AddChild(std::string name);  // on this one's layer
  void AttachTo(SceneObject& newParent, bool keepWorldPlace = true);
  void SetPlaceAmongSiblings(size_t place);  // beyond the end is last
  // "Turret/Barrel" below this one, ".." the parent, "."
  // itself, "/Gate" in the scene. None where there is nothing.
  SceneObject* At(std::string_view path);

  // Active itself, and active in the scene: it and everything above it.
  bool IsActive() const { return isActive; }
  bool IsActiveInScene() const { return isActiveInScene; }
  void SetActive(bool active);

  // At the end of the frame, with everything below; or that many seconds later.
  void Destroy(float delay = 0);
  // The same, but it is hidden and leaves its parent at once, so that no search or layout meets it again.
  void Discard();

  // Components, in the order in which they were added.
  template <class C>
  C& Add();
  // Fills its fields before it is created: Add<Lamp>([](Lamp& lamp) { lamp.range = 3; }).
  template <class C, class Fill>
  C& Add(Fill&& fill);
  Component& Add(const ComponentType& type);
  const std::vector<std::unique_ptr<Component>>& Components() const { return components; }
  template <class C>
  C* Find() const;
  // These look at the object itself first, then on; below goes depth first.
  template <class C>
  C* FindAbove() const;
  template <class C>
  C* FindBelow(Which which = Which::Active);
  template <class C>
  std::vector<C*> AllBelow(Which which = Which::Active);
  // Calls visit for this object and all below, depth first, until it returns true; says whether it did.
  template <class Visit>
  bool Walk(Which which, Visit&& visit);

 private:
  friend class Scene;
  friend class Destruction;
  friend class SceneBuild;
  SceneObject* parent = nullptr;
  Scene* scene = nullptr;  // of a root
  std::vector<std::unique_ptr<SceneObject>> children;
  std::vector<std::unique_ptr<Component>> components;
  bool isActive = true, isActiveInScene = false;

  std::vector<std::unique_ptr<SceneObject>>& Siblings();
  std::unique_ptr<SceneObject> TakeOut();
  Component& AddUncreated(const ComponentType& type);
  static Component& Start(Component& component);
  void TellParentChanged();
  void RefreshActive();
  void SpreadActive(bool isActiveAbove, std::vector<Ref<Component>>& affected);
};

#include "objects/component.h"

template <class C>
C& SceneObject::Add() {
  return static_cast<C&>(Add(ComponentType::Of<C>()));
}

template <class C, class Fill>
C& SceneObject::Add(Fill&& fill) {
  C& component = static_cast<C&>(AddUncreated(ComponentType::Of<C>()));
  fill(component);
  return static_cast<C&>(Start(component));
}

template <class C>
C* SceneObject::Find() const {
  for (const auto& component : components)
    if (C* found = As<C>(component.get())) return found;
  return nullptr;
}

template <class C>
C* SceneObject::FindAbove() const {
  for (const SceneObject* object = this; object; object = object->parent)
    if (C* found = object->Find<C>()) return found;
  return nullptr;
}

template <class Visit>
bool SceneObject::Walk(Which which, Visit&& visit) {
  if (which == Which::Active && !isActiveInScene) return false;
  if (visit(*this)) return true;
  for (size_t i = 0; i < children.size(); i++)  // a visit may add children
    if (children[i]->Walk(which, visit)) return true;
  return false;
}

template <class C>
C* SceneObject::FindBelow(Which which) {
  C* found = nullptr;
  Walk(which, [&](SceneObject& object) { return (found = object.Find<C>()) != nullptr; });
  return found;
}

template <class C>
std::vector<C*> SceneObject::AllBelow(Which which) {
  std::vector<C*> all;
  Walk(which, [&](SceneObject& object) {
    for (const auto& component : object.components)
      if (C* found = As<C>(component.get())) all.push_back(found);
    return false;
  });
  return all;
}
