// Objects as content writes them:
//
//   { "name": "Gate", "from": "Frame", "position": [0, 0, 12],
//     "components": [ {"Door": {"speed": 2, "wing": "Left/Wing"}} ],
//     "change": { "Lamp/Flicker": {"rate": 0.5}, "Sign": {"active": false} },
//     "children": [ ... ] }
//
// "from" starts from a template: what stands here changes it or is added to it. "change" reaches the
// template's components and children; a child is changed as "from" changes the whole. A field that refers to
// an object or component holds the path to it from the field's own object.
//
// In short, "Door": {"speed": 2} adds or changes a component, and a short key sets one field of one.
#pragma once
#include "base/json.h"
#include "objects/scene_object.h"

struct ComponentRecipe {
  const ComponentType* type = nullptr;
  Json fields;
};

struct ObjectRecipe {
  MEMBERS(ObjectRecipe);
  FIELD(std::string, name);
  FIELD(std::string, from);
  FIELD(std::string, tag);
  FIELD(std::string, layer);  // that of its parent unless it is named
  FIELD(bool, active) = true;
  FIELD(Vector3, position);
  FIELD(Rotation, rotation);
  FIELD(Vector3, scale){1, 1, 1};
  FIELD(std::vector<ComponentRecipe>, components);
  FIELD(std::vector<ObjectRecipe>, children);
  using Changes = std::map<std::string, Json>;
  FIELD(Changes, change);  // already made once the recipe is read
  // For whoever starts from this template: short keys of its own, as in "speed": "Wing/Door.speed", and the
  // path of the child that takes further children.
  using Offers = std::map<std::string, std::string>;
  FIELD(Offers, offers);
  FIELD(std::string, holder);

  // The three steps that make a new object what the recipe says. Where several refer to each other, each step
  // is taken for all in turn.
  void AddParts(SceneObject& object) const;  // hides the object meanwhile
  void FillFields(SceneObject& object) const;
  void FillFields(SceneObject& object, JsonNotes& notes) const;
  void Activate(SceneObject& object) const { object.SetActive(active); }

  ObjectRecipe* ChildAt(std::string_view path);
  ComponentRecipe* ComponentAt(std::string_view path);  // "Lamp/Flicker"
};

// A short key that every object has: Enter("speed", "Door.speed"). Of several fields, as in "Door.speed
// Lift.speed", it sets the first whose component is there, or else adds the last one's.
struct ShortKey {
  static bool Enter(std::string key, std::string fields);
};

struct SceneRecipe {
  MEMBERS(SceneRecipe);
  FIELD(bool, lasting) = false;
  FIELD(std::vector<ObjectRecipe>, objects);
};

void ReadJson(const Json& json, ComponentRecipe& recipe, JsonNotes& notes);
void ReadJson(const Json& json, ObjectRecipe& recipe, JsonNotes& notes);
