#include "objects/scene_object.h"

#include "base/log.h"
#include "base/recycling.h"
#include "objects/destruction.h"
#include "objects/scene.h"

SceneObject::SceneObject(std::string name) : name(std::move(name)) {}
SceneObject::~SceneObject() = default;

Scene* SceneObject::InScene() const {
  const SceneObject* root = this;
  while (root->parent) root = root->parent;
  return root->scene;
}

SceneObject& SceneObject::AddChild(std::string childName) {
  SceneObject& child = *children.emplace_back(std::make_unique<SceneObject>(std::move(childName)));
  child.parent = this;
  child.layer = layer;
  child.Attach(this, false);
  child.RefreshActive();
  return child;
}

std::vector<std::unique_ptr<SceneObject>>& SceneObject::Siblings() {
  return parent ? parent->children : scene->roots;
}

std::unique_ptr<SceneObject> SceneObject::TakeOut() {
  auto& siblings = Siblings();
  // From the end, where the short-lived ones are and where a scene is taken apart.
  const auto place = std::find_if(siblings.rbegin(), siblings.rend(),
                                  [this](const auto& sibling) { return sibling.get() == this; });
  std::unique_ptr<SceneObject> taken = std::move(*place);
  siblings.erase(std::next(place).base());
  parent = nullptr;
  scene = nullptr;
  return taken;
}

void SceneObject::AttachTo(SceneObject& newParent, bool keepWorldPlace) {
  for (const SceneObject* above = &newParent; above; above = above->parent)
    if (above == this) return Log::Error(name, " can't be attached below itself");
  newParent.children.push_back(TakeOut());
  parent = &newParent;
  Attach(parent, keepWorldPlace);
  TellParentChanged();
  RefreshActive();
}

void SceneObject::TellParentChanged() {
  for (Component* component : AllBelow<Component>(Which::InactiveToo))
    if (component->isCreated) component->ParentChanged();
}

void SceneObject::SetPlaceAmongSiblings(size_t place) {
  auto& siblings = Siblings();
  const auto from = std::ranges::find(siblings, this, &std::unique_ptr<SceneObject>::get);
  const auto to = siblings.begin() + static_cast<std::ptrdiff_t>(std::min(place, siblings.size() - 1));
  if (from < to)
    std::rotate(from, from + 1, to + 1);
  else
    std::rotate(to, from, from + 1);
}

static SceneObject* Named(std::string_view name, const std::vector<std::unique_ptr<SceneObject>>& objects) {
  const auto found =
      std::ranges::find(objects, name, [](const auto& object) -> const std::string& { return object->name; });
  return found == objects.end() ? nullptr : found->get();
}

SceneObject* SceneObject::At(std::string_view path) {
  SceneObject* object = this;
  bool isAtScene = path.starts_with('/') && InScene();
  if (isAtScene) path.remove_prefix(1);
  while (object && !path.empty()) {
    const std::string_view step = path.substr(0, path.find('/'));
    path.remove_prefix(std::min(path.size(), step.size() + 1));
    if (std::exchange(isAtScene, false))
      object = Named(step, InScene()->Roots());
    else if (step == "..")
      object = object->parent;
    else if (step != ".")
      object = Named(step, object->children);
  }
  return object;
}

void SceneObject::SetActive(bool active) {
  if (isActive == active) return;
  isActive = active;
  RefreshActive();
}

void SceneObject::RefreshActive() {
  using Affected = std::vector<Ref<Component>>;
  Affected affected = Spares<Affected>::Take();
  SpreadActive(parent ? parent->isActiveInScene : scene != nullptr, affected);
  for (const Ref<Component>& component : affected)
    if (component) component->CreateOnce();
  for (const Ref<Component>& component : affected)
    if (component) component->Settle();
  Spares<Affected>::Give(std::move(affected));
}

void SceneObject::SpreadActive(bool isActiveAbove, std::vector<Ref<Component>>& affected) {
  const bool active = isActive && isActiveAbove;
  if (active == isActiveInScene) return;
  isActiveInScene = active;
  for (const auto& component : components) affected.push_back(*component);
  for (const auto& child : children) child->SpreadActive(active, affected);
}

void SceneObject::Destroy(float delay) {
  Destruction::Plan(*this, delay);
}

void SceneObject::Discard() {
  SetActive(false);
  if (Scene* home = InScene(); home && parent) Scenes::Move(*this, *home);
  Destroy();
}

Component& SceneObject::Add(const ComponentType& type) {
  return Start(AddUncreated(type));
}

Component& SceneObject::AddUncreated(const ComponentType& type) {
  Component& component = *components.emplace_back(type.make());
  component.object = this;
  component.type = &type;
  return component;
}

Component& SceneObject::Start(Component& component) {
  component.CreateOnce();
  component.Settle();
  return component;
}
