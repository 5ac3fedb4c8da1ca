/*
 * Turns a text such as "Door.Open(2)" into a component name, an operation name and a list of
 * values, and later makes that call on a component in the scenes. Reading already tries the call
 * with a null target, so that unknown names and unfit arguments are noted with the content.
 * Running looks the type up again by its name, picks a target and warns in the log where none took
 * the call.
 */
#include "objects/content_call.h"

#include "base/log.h"
#include "objects/scene.h"

static Value ValueOf(const Json& json) {
  if (json.IsBool()) return json.AsBool();
  // Whole numbers are asked for before other numbers, so 2 becomes an integer and not a float.
  if (json.IsWhole()) return static_cast<std::int32_t>(json.AsWhole());
  if (json.IsNumber()) return json.AsFloat();
  if (json.IsText()) return json.AsText();
  std::vector<Value> list;
  if (json.IsList())
    for (const Json& element : json) list.push_back(ValueOf(element));
  return json.IsList() ? Value(std::move(list)) : Value();
}

void ReadJson(const Json& json, ContentCall& call, JsonNotes& notes) {
  std::string text;
  ReadJson(json, text, notes);
  const size_t point = text.find('.'), open = text.find('(');
  // npos is the largest size_t, so a text without a point fails point < open. "Open(1.5)" fails
  // too, as its point comes after the bracket.
  const bool isCall = point < open && open != text.npos && text.ends_with(')');
  const Json arguments =
      isCall ? Json::Parse("[" + Replaced(text.substr(open + 1, text.size() - open - 2), "'", "\"") + "]")
                   .value_or(Json())
             : Json(nullptr);
  if (!arguments.IsList()) return notes.Add("wants a call such as \"Door.Open(2)\"");

  // Filled before the names are checked, so a call to an unknown component keeps its text. A
  // malformed text has returned above and left the call as it was.
  call.text = text;
  call.component = text.substr(0, point);
  call.operation = text.substr(point + 1, open - point - 1);
  call.arguments = *ValueOf(arguments).As<std::vector<Value>>();
  const ComponentType* type = ComponentType::Named(call.component);
  if (!type) return notes.Add(Text("names no component: ", call.component));
  switch (type->call(nullptr, call.operation, call.arguments, CallableFrom::Content)) {
    case CallResult::Done:
      break;
    case CallResult::UnknownOperation:
      return notes.Add(Text(call.component, " has no operation ", call.operation));
    case CallResult::WrongArguments:
      return notes.Add(Text(call.operation, " takes other arguments"));
  }
}

static Component* ComponentOf(SceneObject& object, const ComponentType* type) {
  const auto& components = object.Components();
  const auto found =
      std::ranges::find_if(components, [type](const auto& one) { return &one->Type() == type; });
  return found == components.end() ? nullptr : found->get();
}

static Component* FindFor(SceneObject& from, const ComponentType* type) {
  for (SceneObject* above = &from; above; above = above->Parent())
    if (Component* found = ComponentOf(*above, type)) return found;
  Component* found = nullptr;
  for (const auto& scene : Scenes::All())
    for (const auto& root : scene->Roots())
      if (root->Walk(Which::Active,
                     [&](SceneObject& object) { return (found = ComponentOf(object, type)) != nullptr; }))
        return found;
  return nullptr;
}

void ContentCall::Run(SceneObject& from) const {
  // A call that was never filled does nothing, and without a warning.
  if (text.empty()) return;
  const ComponentType* type = ComponentType::Named(component);
  Component* target = type ? FindFor(from, type) : nullptr;
  const bool isDone =
      target && type->call(target, operation, arguments, CallableFrom::Content) == CallResult::Done;
  if (!isDone) Log::Warning("nobody answered ", component, ".", operation);
}
