/*
 * Reads objects from JSON into recipes and makes scene objects from these. A recipe starts as a
 * copy of its template, then takes the object's own keys, its short keys and at last its "change",
 * so later steps win over earlier ones. AddParts builds the hidden tree of objects, FillFields
 * reads the kept JSON into their components, and Activate shows them. The checks for scenes and
 * templates take the first two steps in a trial scene to find references that lead nowhere.
 */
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
  // On the returns above the type stays as it was, null in a new recipe, which is why later steps
  // skip components without a type.
  recipe = {type, fields};
  type->read(*type->make(), fields, notes);  // only to find what is wrong
}

template <class T>
static void PutBefore(std::vector<T>& list, std::vector<T> earlier) {
  list.insert(list.begin(), std::make_move_iterator(earlier.begin()), std::make_move_iterator(earlier.end()));
}

static void StartFromTemplate(const Json& from, ObjectRecipe& recipe, JsonNotes& notes) {
  if (const Asset<Template> start = Assets::Find<Template>(from.AsText())) {
    // A copy, so what the object changes afterwards doesn't reach the template or others made from
    // it.
    recipe = start->recipe;
    return;
  }
  const JsonNotes::Within place(notes, "from");
  notes.Add(Text("names no template: ", from.Dump()));
}

static void Change(ObjectRecipe& recipe, const std::string& path, const Json& fields, JsonNotes& notes) {
  const JsonNotes::Within changes(notes, "change"), place(notes, path);
  // A component is looked for first, so it wins over a child of the same name.
  if (ComponentRecipe* component = recipe.ComponentAt(path)) {
    component->type->read(*component->type->make(), fields, notes);
    component->fields.SetAll(fields);
  } else if (ObjectRecipe* child = recipe.ChildAt(path)) {
    // The child is read like a whole object, on top of what it already holds, so a change may
    // itself use short keys or "change".
    ReadJson(fields, *child, notes);
  } else {
    notes.Add("is no component or child of this object");
  }
}

static ObjectRecipe::Offers& CommonShortKeys() {
  // Made at the first call, so keys can be entered while other files' statics are still being set
  // up.
  static ObjectRecipe::Offers all;
  return all;
}

bool ShortKey::Enter(std::string key, std::string fields) {
  // The first entry for a key stays; entering the key again changes nothing and returns false.
  return CommonShortKeys().emplace(std::move(key), std::move(fields)).second;
}

static const std::string* FieldsOfShortKey(const ObjectRecipe& recipe, const std::string& key) {
  // The template's own short keys come before the common ones, so a template can give a common key
  // another meaning.
  if (const auto own = recipe.offers.find(key); own != recipe.offers.end()) return &own->second;
  const auto common = CommonShortKeys().find(key);
  return common == CommonShortKeys().end() ? nullptr : &common->second;
}

// A child that is reached this way is wanted, so a template can keep its optional parts hidden.
static void AddOrChange(ObjectRecipe& recipe, std::string_view path, const Json& fields, JsonNotes& notes) {
  const size_t slash = path.rfind('/');
  ObjectRecipe* owner = slash == path.npos ? &recipe : recipe.ChildAt(path.substr(0, slash));
  // "Wing/Door" gives the owner Wing and the name "Door". Without a slash, npos + 1 is 0, and the
  // name is the whole path.
  const std::string_view name = path.substr(slash + 1);
  const ComponentType* type = ComponentType::Named(name);
  if (!owner || !type || !type->make) return notes.Add(Text("leads to no component: ", path));
  // For "Left/Wing/Door" this shows "Left" and then "Left/Wing". ChildAt can't return null here,
  // since the owner was found along the same path.
  for (size_t end = path.find('/'); end != path.npos; end = path.find('/', end + 1))
    recipe.ChildAt(path.substr(0, end))->active = true;
  if (!owner->ComponentAt(name)) owner->components.push_back({type, Json::Object()});
  type->read(*type->make(), fields, notes);
  // Looked up again, because the component may have been added just above and adding can move the
  // list.
  owner->ComponentAt(name)->fields.SetAll(fields);
}

static void ReadShortForm(const Json& value, ObjectRecipe& recipe, JsonNotes& notes) {
  const JsonNotes::Within place(notes, value.Key());
  const std::string* fields = FieldsOfShortKey(recipe, value.Key());
  if (!fields) return AddOrChange(recipe, value.Key(), value, notes);
  std::vector<std::string> target;
  // If no component is found, target keeps the last field, whose component is then added. For
  // "Wing/Door.speed" the front is "Wing/Door" and the back is "speed", so a value of 2 becomes
  // {"speed": 2} for that door.
  for (const std::string& field : Split(*fields, " "))
    if (target = Split(field, "."); recipe.ComponentAt(target.front())) break;
  Json set;
  set.Set(target.back(), value);
  AddOrChange(recipe, target.front(), set, notes);
}

static bool IsShortForm(const Json& value, const ObjectRecipe& recipe) {
  return FieldsOfShortKey(recipe, value.Key()) || ComponentType::Named(value.Key());
}

// Whoever looks for one would find the template's, and never what stands here.
static void RefuseSecondOnes(const std::vector<ComponentRecipe>& added,
                             const std::vector<ComponentRecipe>& ofTemplate, JsonNotes& notes) {
  const JsonNotes::Within place(notes, "components");
  for (const ComponentRecipe& one : added)
    if (one.type && std::ranges::count(ofTemplate, one.type, &ComponentRecipe::type) > 0)
      notes.Add(Text("adds a second ", one.type->name, ": \"change\" reaches the template's"));
}

static void ReadOwnKeys(const Json& json, ObjectRecipe& recipe, JsonNotes& notes) {
  Json longForms = json.IsObject() ? Json::Object() : json;
  std::vector<const Json*> shortForms;
  for (const Json& value : json) {
    const JsonNotes::Within place(notes, value.Key());
    if (!json.IsObject()) break;
    // Find gives one entry for a key, so another entry with the same key is noted and left out.
    if (json.Find(value.Key()) != &value)
      notes.Add("stands here twice");
    else if (IsShortForm(value, recipe))
      shortForms.push_back(&value);
    else
      longForms.Set(value.Key(), value);
  }

  // The template's holder, kept because the object's own keys may name another for those that
  // start from it in turn.
  const std::string holder = recipe.holder;
  // The template's components and children are set aside, so that the lists read next hold just
  // what the object itself adds.
  std::vector<ComponentRecipe> components = std::exchange(recipe.components, {});
  std::vector<ObjectRecipe> children = std::exchange(recipe.children, {});
  ObjectRecipe::Offers offers = recipe.offers;
  ReadFields(longForms, recipe, notes);
  RefuseSecondOnes(recipe.components, components, notes);
  PutBefore(recipe.components, std::move(components));
  // merge moves over only keys that aren't there yet, so the object's own offers win over the
  // template's.
  recipe.offers.merge(offers);
  // From here recipe.children are the template's again and children are the object's own. The
  // holder is looked up among the former: with "Body" the new children go into the child Body,
  // without a holder beside the template's.
  std::swap(recipe.children, children);
  ObjectRecipe* parent = holder.empty() ? &recipe : recipe.ChildAt(holder);
  if (!parent) return notes.Add(Text("has no holder ", holder));
  std::ranges::move(children, std::back_inserter(parent->children));
  // Short forms come last, since they must find the template's components as well as the new ones
  // to change them instead of adding more.
  for (const Json* value : shortForms) ReadShortForm(*value, recipe, notes);
}

void ReadJson(const Json& json, ObjectRecipe& recipe, JsonNotes& notes) {
  if (json["from"].IsText()) StartFromTemplate(json["from"], recipe, notes);
  ReadOwnKeys(json, recipe, notes);
  if (!recipe.layer.empty() && Layers::Number(recipe.layer) < 0) {
    const JsonNotes::Within place(notes, "layer");
    // The unknown name is cleared, so AddParts doesn't set the layer to -1.
    notes.Add(Text("names no layer: ", std::exchange(recipe.layer, "")));
  }
  // The changes are taken out of the recipe as they are made, so objects that start from this one
  // don't make them again.
  for (const auto& [path, fields] : std::exchange(recipe.change, {})) Change(recipe, path, fields, notes);
}

ObjectRecipe* ObjectRecipe::ChildAt(std::string_view path) {
  const size_t slash = path.find('/');
  // Of several children with the same name, the first is found. The pointer leads into the list
  // and holds until that list changes.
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
  // FillFields counts on this order and on the same components being skipped.
  for (const ComponentRecipe& component : components)
    if (component.type) object.Add(*component.type);
  for (const ObjectRecipe& child : children) {
    SceneObject& added = object.AddChild(child.name);
    child.AddParts(added);
    child.Activate(added);
  }
}

void ObjectRecipe::FillFields(SceneObject& object, JsonNotes& notes) const {
  // References in this object's fields are followed from here. Each child sets its own start in
  // turn, and the old one returns when it is done.
  const PathsFrom paths(object);
  const JsonNotes::Within within(notes, object.name);
  // Components and children are matched by their place, so the object must come from AddParts of
  // this same recipe and have had none before.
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

// References can only be followed in objects that stand,
// so the bake sets them up, hidden: nothing is created.
static void CheckReferences(const std::vector<ObjectRecipe>& objects, JsonNotes& notes) {
  if (!notes.All().empty()) return;
  Scene trial("trial", false);
  for (const ObjectRecipe& object : objects) object.AddParts(trial.Add(object.name));
  // Fields are filled only once all objects stand, since one may refer to another that comes later
  // in the list.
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
  // Must live until CheckReferences has returned, as paths are excused only meanwhile.
  const PathsFrom::MayLeave leaving;
  CheckReferences({object}, notes);
}

static const bool scenesAreKnown = ContentKind::Enter("scenes", CheckScene) &&
                                   ContentKind::Enter("templates", CheckTemplate) &&
                                   ContentKind::Enter("layouts", CheckTemplate);
