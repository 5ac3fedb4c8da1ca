#include "objects/object_recipe.h"

#include "base/content.h"
#include "base/log.h"
#include "objects/component.h"
#include "objects/layers.h"
#include "objects/reference.h"
#include "objects/scene.h"
#include "objects/template.h"

void ReadJson(const Json& json, ComponentRecipe& recipe, JsonNotes& notes) {
  if (!json.IsObject() || json.Size() != 1) return notes.Add("wants one component, as in {\"Door\": {}}");
  const Json& fields = *json.begin();
  const JsonNotes::Within place(notes, fields.Key());
  const ComponentType* type = ComponentType::Named(fields.Key());
  if (!type || !type->make) return notes.Add("is no component");
  recipe = {type, fields};
  type->read(*type->make(), fields, notes);  // only to find what is wrong
}

template <class T>
static void PutBefore(std::vector<T>& list, std::vector<T> earlier) {
  list.insert(list.begin(), std::make_move_iterator(earlier.begin()), std::make_move_iterator(earlier.end()));
}

static void StartFromTemplate(const Json& from, ObjectRecipe& recipe, JsonNotes& notes) {
  if (const Asset<Template> start = Assets::Find<Template>(from.AsText())) {
    recipe = start->recipe;
    return;
  }
  const JsonNotes::Within place(notes, "from");
  notes.Add(Text("names no template: ", from.Dump()));
}

static void Change(ObjectRecipe& recipe, const std::string& path, const Json& fields, JsonNotes& notes) {
  const JsonNotes::Within changes(notes, "change"), place(notes, path);
  if (ComponentRecipe* component = recipe.ComponentAt(path)) {
    component->type->read(*component->type->make(), fields, notes);
    component->fields.SetAll(fields);
  } else if (ObjectRecipe* child = recipe.ChildAt(path)) {
    ReadJson(fields, *child, notes);
  } else {
    notes.Add("is no component or child of this object");
  }
}

void ReadJson(const Json& json, ObjectRecipe& recipe, JsonNotes& notes) {
  if (json["from"].IsText()) StartFromTemplate(json["from"], recipe, notes);
  std::vector<ComponentRecipe> components = std::exchange(recipe.components, {});
  std::vector<ObjectRecipe> children = std::exchange(recipe.children, {});
  ReadFields(json, recipe, notes);
  PutBefore(recipe.components, std::move(components));
  PutBefore(recipe.children, std::move(children));

  if (!recipe.layer.empty() && Layers::Number(recipe.layer) < 0) {
    const JsonNotes::Within place(notes, "layer");
    notes.Add(Text("names no layer: ", std::exchange(recipe.layer, "")));
  }
  for (const auto& [path, fields] : std::exchange(recipe.change, {})) Change(recipe, path, fields, notes);
}

ObjectRecipe* ObjectRecipe::ChildAt(std::string_view path) {
  const size_t slash = path.find('/');
  const auto child = std::ranges::find(children, path.substr(0, slash), &ObjectRecipe::name);
  if (child == children.end()) return nullptr;
  return slash == path.npos ? &*child : child->ChildAt(path.substr(slash + 1));
}

ComponentRecipe* ObjectRecipe::ComponentAt(std::string_view path) {
  if (const size_t slash = path.rfind('/'); slash != path.npos) {
    ObjectRecipe* child = ChildAt(path.substr(0, slash));
    return child ? child->ComponentAt(path.substr(slash + 1)) : nullptr;
  }
  const auto component = std::ranges::find_if(
      components, [path](const ComponentRecipe& one) { return one.type && one.type->name == path; });
  return component == components.end() ? nullptr : &*component;
}

void ObjectRecipe::AddParts(SceneObject& object) const {
  object.SetActive(false);
  if (!name.empty()) object.name = name;
  object.tag = tag;
  if (!layer.empty()) object.layer = Layers::Number(layer);
  object.local = {position, rotation};
  object.localScale = scale;
  for (const ComponentRecipe& component : components)
    if (component.type) object.Add(*component.type);
  for (const ObjectRecipe& child : children) {
    SceneObject& added = object.AddChild(child.name);
    child.AddParts(added);
    child.Activate(added);
  }
}

void ObjectRecipe::FillFields(SceneObject& object, JsonNotes& notes) const {
  const PathsFrom paths(object);
  const JsonNotes::Within within(notes, object.name);
  size_t next = 0;
  for (const ComponentRecipe& component : components) {
    if (!component.type) continue;
    const JsonNotes::Within place(notes, component.type->name);
    component.type->read(*object.Components()[next++], component.fields, notes);
  }
  for (size_t i = 0; i < children.size(); i++) children[i].FillFields(*object.Children()[i], notes);
}

void ObjectRecipe::FillFields(SceneObject& object) const {
  JsonNotes notes;
  FillFields(object, notes);
  for (const JsonNotes::Note& note : notes.All()) Log::Error(note.place, " ", note.text);
}

// References can only be followed in objects that stand, so the bake sets them up, hidden: nothing is
// created.
static void CheckReferences(const std::vector<ObjectRecipe>& objects, JsonNotes& notes) {
  if (!notes.All().empty()) return;
  Scene trial("trial", false);
  for (const ObjectRecipe& object : objects) object.AddParts(trial.Add(object.name));
  for (size_t i = 0; i < objects.size(); i++) objects[i].FillFields(*trial.Roots()[i], notes);
}

static void CheckScene(const Json& json, JsonNotes& notes) {
  SceneRecipe scene;
  ReadJson(json, scene, notes);
  CheckReferences(scene.objects, notes);
}

static void CheckTemplate(const Json& json, JsonNotes& notes) {
  ObjectRecipe object;
  ReadJson(json, object, notes);
  const PathsFrom::MayLeave leaving;
  CheckReferences({object}, notes);
}

static const bool areKnown = ContentKind::Enter("scenes", CheckScene) &&
                             ContentKind::Enter("templates", CheckTemplate) &&
                             ContentKind::Enter("layouts", CheckTemplate);
