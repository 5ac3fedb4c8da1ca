// A record as the backend knows it: by name, with the age of its values and a way to replace them.
#pragma once
#include <functional>

#include "base/json.h"

// Reads a record and lets it judge itself.
template <class T>
void ReadChecked(const Json& json, T& record, JsonNotes& notes) {
  ReadJson(json, record, notes);
  if constexpr (requires { record.Check(notes); }) record.Check(notes);
}

// For ContentKind::Enter.
template <class T>
void CheckContent(const Json& json, JsonNotes& notes) {
  T record;
  ReadChecked(json, record, notes);
}

class TuningObject {
 public:
  // What the record holds now counts as shipped. A part's values stand under a key of their own.
  template <class T>
  TuningObject(std::string name, T& live, std::string valuesKey = "");

  std::string name;
  std::int64_t timeLastUpdated = 0;

  // All or nothing: a text that is cut or mistyped is named in the log and changes nothing. What it leaves
  // out goes back to the shipped value, unless it names one member as "parameterNameToSync".
  bool Apply(std::string_view text);
  bool Restore();  // what was shipped; says whether it held anything else

  static std::vector<TuningObject>& All();
  static TuningObject* Named(std::string_view name);
  // Fields and names that only another version knows are none.
  static const JsonNotes::Note* FirstFault(const JsonNotes& notes);

 private:
  std::string valuesKey;
  std::int64_t shippedTime = 0;
  bool isTuned = false;
  std::function<void(const Json& values, bool keepsTheRest, JsonNotes&)> CopyProperties;
};

void ListSettingsForTuning(std::vector<TuningObject>& objects);
void ListCatalogueForTuning(std::vector<TuningObject>& objects);

template <class T>
TuningObject::TuningObject(std::string name, T& live, std::string valuesKey)
    : name(std::move(name)), valuesKey(std::move(valuesKey)) {
  if constexpr (requires { live.timeLastUpdated; }) timeLastUpdated = shippedTime = live.timeLastUpdated;
  CopyProperties = [&live, shipped = live](const Json& values, bool keepsTheRest, JsonNotes& notes) {
    T fresh = keepsTheRest ? live : shipped;
    ReadChecked(values, fresh, notes);
    if (!FirstFault(notes)) CopyFields(fresh, live);
  };
}
