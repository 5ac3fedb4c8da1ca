// A call written in content, as buttons and animation events have it: "HUD.VoteForMap(2)".
// Texts may stand in single quotes.
#pragma once
#include "base/json.h"
#include "base/value.h"

class SceneObject;

struct ContentCall {
  std::string text;  // as written
  std::string component, operation;
  std::vector<Value> arguments;

  // On the nearest such component above the object, or else on the first one in the scenes.
  void Run(SceneObject& from) const;
};

void ReadJson(const Json& json, ContentCall& call, JsonNotes& notes);
inline Json WriteJson(const ContentCall& call) {
  return call.text;
}
