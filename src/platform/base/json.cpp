/*
 * Reads JSON values into plain variables and writes them back. A value that does not fit leaves
 * its variable as it was and adds a note, and the reading goes on. Each note takes the place that
 * is current in JsonNotes, which Within lengthens for one key and its destructor shortens again.
 * The templates leave whole numbers, enumerations and record fields to the functions in detail.
 */
#include "base/json.h"

#include "base/text.h"
#include "base/unknown_names.h"

// These must end in the reverse order of their making, since each cuts the place back to the
// length it found: "/objects" grows to "/objects/3" and returns to 8 characters.
JsonNotes::Within::Within(JsonNotes& notes, std::string_view key)
    : notes(notes), outerLength(notes.place.size()) {
  notes.place.append("/").append(key);
}

void JsonNotes::Add(std::string text) {
  notes.push_back({place, std::move(text)});
}

void ReadJson(const Json& json, bool& value, JsonNotes& notes) {
  if (!json.IsBool()) return notes.Add("wants true or false");
  value = json.AsBool();
}

void ReadJson(const Json& json, double& value, JsonNotes& notes) {
  if (!json.IsNumber()) return notes.Add("wants a number");
  value = json.AsNumber();
}

void ReadJson(const Json& json, float& value, JsonNotes& notes) {
  // Starts from value, so that a failed read puts the same number back.
  double number = value;
  ReadJson(json, number, notes);
  // 1e39 fits a double but is infinite as a float, and is refused here.
  if (number != value && !std::isfinite(static_cast<float>(number))) return notes.Add("is out of range");
  value = static_cast<float>(number);
}

void ReadJson(const Json& json, std::string& value, JsonNotes& notes) {
  if (!json.IsText()) return notes.Add("wants a text in quotes");
  value = json.AsText();
}

// Fills the numbers from a list of just as many, or leaves them all.
static bool ReadNumbers(const Json& json, std::initializer_list<float*> numbers, JsonNotes& notes) {
  // All elements are checked before the first is written, so a bad third number cannot leave two
  // new ones beside an old one.
  const bool fits = json.IsList() && json.Size() == numbers.size() &&
                    std::all_of(json.begin(), json.end(), [](const Json& one) {
                      return one.IsNumber() && std::isfinite(one.AsFloat());
                    });
  if (!fits) {
    notes.Add(Text("wants a list of ", numbers.size(), " numbers"));
    return false;
  }
  size_t index = 0;
  for (float* number : numbers) *number = json[index++].AsFloat();
  return true;
}

void ReadJson(const Json& json, Vector2& value, JsonNotes& notes) {
  ReadNumbers(json, {&value.x, &value.y}, notes);
}

void ReadJson(const Json& json, Vector3& value, JsonNotes& notes) {
  ReadNumbers(json, {&value.x, &value.y, &value.z}, notes);
}

void ReadJson(const Json& json, Rotation& value, JsonNotes& notes) {
  Vector3 degrees;
  if (ReadNumbers(json, {&degrees.x, &degrees.y, &degrees.z}, notes)) value = Euler(degrees);
}

void ReadJson(const Json& json, Color& value, JsonNotes& notes) {
  if (!json.IsText()) {
    ReadNumbers(json, {&value.r, &value.g, &value.b, &value.a}, notes);
    return;
  }
  bool isUnderstood;
  const Color color = FromHex(json.AsText().c_str(), &isUnderstood);
  if (!isUnderstood) return notes.Add("wants a colour such as \"#ff8800\"");
  value = color;
}

bool detail::ReadWhole(const Json& json, std::int64_t low, std::uint64_t high, std::int64_t& value,
                       JsonNotes& notes) {
  const std::int64_t whole = json.AsWhole();
  // The limits differ in signedness so that one pair serves signed and unsigned types: negatives
  // are compared with low, the rest with high. For 0 to 255, -1 fails the first test and 256 the
  // second.
  const bool fits = json.IsWhole() && (whole < 0 ? whole >= low : static_cast<std::uint64_t>(whole) <= high);
  if (!fits) {
    notes.Add(json.IsWhole() ? "is out of range" : "wants a whole number");
    return false;
  }
  value = json.AsWhole();
  return true;
}

bool detail::ReadEnumeration(const Json& json, const EnumerationNames& names, std::int64_t& value,
                             JsonNotes& notes) {
  std::optional<std::int64_t> number;
  if (json.IsText()) number = names.NumberOf(json.AsText());
  // A number counts only if it has a name; others are noted like an unknown word.
  if (json.IsWhole() && !names.NameOf(json.AsWhole()).empty()) number = json.AsWhole();
  if (!number) {
    notes.Add(Text(json.Dump(), " ", UnknownEnumerator));
    return false;
  }
  value = *number;
  return true;
}

Json detail::WriteEnumeration(const EnumerationNames& names, std::int64_t value) {
  const std::string_view name = names.NameOf(value);
  return name.empty() ? Json(value) : Json(std::string(name));
}

Json WriteJson(Vector2 value) {
  return Json::List({WriteJson(value.x), WriteJson(value.y)});
}

Json WriteJson(Vector3 value) {
  return Json::List({WriteJson(value.x), WriteJson(value.y), WriteJson(value.z)});
}

Json WriteJson(Rotation value) {
  return WriteJson(EulerOf(value));
}

Json WriteJson(Color value) {
  return Json::List({WriteJson(value.r), WriteJson(value.g), WriteJson(value.b), WriteJson(value.a)});
}

detail::FieldReader::FieldReader(const Json& json, JsonNotes& notes) : json(json), notes(notes) {
  if (!json.IsObject()) notes.Add("wants named values");
}

void detail::FieldReader::Read(const char* name, void* field, void (*read)(const Json&, void*, JsonNotes&)) {
  // Stops searching once every key has found its field. A value without elements, such as a
  // number, ends here too.
  if (found.size() == json.Size()) return;
  const Json* value = json.Find(name);
  if (!value) return;
  // Counted before the reading, so a known key with a bad value is not called unknown.
  found.push_back(name);
  const JsonNotes::Within place(notes, name);
  read(*value, field, notes);
}

void detail::FieldReader::NoteUnknown() {
  // In {"a":1,"a":2} only one of two values is found, so the loop runs. Find gives the first "a",
  // and the second is noted because its address differs.
  if (!json.IsObject() || found.size() == json.Size()) return;
  for (const Json& value : json) {
    const JsonNotes::Within place(notes, value.Key());
    if (std::ranges::find(found, value.Key()) == found.end())
      notes.Add(std::string(UnknownField));
    else if (json.Find(value.Key()) != &value)
      notes.Add("stands here twice");
  }
}
