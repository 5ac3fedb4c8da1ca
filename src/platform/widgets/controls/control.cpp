/*
 * Reads a call whose last argument may be a placeholder. A sample value stands in for it while
 * parsing, and Run puts the real value into a copy.
 */
#include "widgets/controls/control.h"

void CallWithValue::Read(const Json& json, const Json& sample, JsonNotes& notes) {
  constexpr std::string_view Ending = "value)";
  const std::string& text = json.AsText();
  takesValue = text.ends_with(Ending);
  // For a float, "Settings.SetVolume(value)" is read as "Settings.SetVolume(0.5)".
  ReadJson(takesValue ? Json(text.substr(0, text.size() - Ending.size()) + sample.Dump() + ")") : json, call,
           notes);
}

void CallWithValue::Run(SceneObject& from, Value value) const {
  ContentCall filled = call;
  if (takesValue && !filled.arguments.empty()) filled.arguments.back() = std::move(value);
  filled.Run(from);
}
