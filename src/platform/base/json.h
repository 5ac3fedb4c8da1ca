// Values to JSON and back. Absent keys keep their value and unknown ones are passed over, so that old files
// and newer servers stay readable; whatever is odd is noted with its place, and content is refused for it.
#pragma once
#include <concepts>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "base/enumeration.h"
#include "base/json_tree.h"
#include "base/members.h"
#include "base/space.h"

class JsonNotes {
 public:
  struct Note {
    std::string place;  // such as "/objects/3/name"
    std::string text;
  };
  // Notes made while this lives are about the value under the key.
  class Within {
   public:
    Within(JsonNotes& notes, std::string_view key);
    Within(JsonNotes& notes, size_t index) : Within(notes, std::to_string(index)) {}
    ~Within() { notes.place.resize(outerLength); }
    Within(const Within&) = delete;

   private:
    JsonNotes& notes;
    size_t outerLength;
  };

  void Add(std::string text);
  const std::vector<Note>& All() const { return notes; }

 private:
  std::string place;
  std::vector<Note> notes;
};

template <class T>
concept WholeNumber = std::integral<T> && !std::same_as<T, bool>;

void ReadJson(const Json& json, bool& value, JsonNotes& notes);
void ReadJson(const Json& json, float& value, JsonNotes& notes);
void ReadJson(const Json& json, double& value, JsonNotes& notes);
void ReadJson(const Json& json, std::string& value, JsonNotes& notes);
void ReadJson(const Json& json, Vector2& value, JsonNotes& notes);   // [x, y]
void ReadJson(const Json& json, Vector3& value, JsonNotes& notes);   // [x, y, z]
void ReadJson(const Json& json, Rotation& value, JsonNotes& notes);  // [pitch, yaw, roll] in degrees
void ReadJson(const Json& json, Color& value,
              JsonNotes& notes);  // "#rrggbb" as seen, or [r, g, b, a] as light
inline void ReadJson(const Json& json, Json& value, JsonNotes&) {
  value = json;
}
// Fills the listed fields. A record with a reading of its own may begin with this.
template <HasMembers T>
void ReadFields(const Json& json, T& record, JsonNotes& notes);
template <WholeNumber T>
void ReadJson(const Json& json, T& value, JsonNotes& notes);
template <Enumerated T>
void ReadJson(const Json& json, T& value, JsonNotes& notes);
template <class T>
void ReadJson(const Json& json, std::vector<T>& list, JsonNotes& notes);
template <class T>
void ReadJson(const Json& json, std::map<std::string, T>& entries, JsonNotes& notes);
template <class T>
void ReadJson(const Json& json, std::optional<T>& value, JsonNotes& notes);  // null is none
template <HasMembers T>
void ReadJson(const Json& json, T& record, JsonNotes& notes) {
  ReadFields(json, record, notes);
}

inline Json WriteJson(bool value) {
  return value;
}
inline Json WriteJson(float value) {
  return value;
}
inline Json WriteJson(const Json& value) {
  return value;
}
inline Json WriteJson(double value) {
  return value;
}
inline Json WriteJson(const std::string& value) {
  return value;
}
Json WriteJson(Vector2 value);
Json WriteJson(Vector3 value);
Json WriteJson(Rotation value);
Json WriteJson(Color value);
template <WholeNumber T>
Json WriteJson(T value) {
  return value;
}
template <Enumerated T>
Json WriteJson(T value);
template <class T>
Json WriteJson(const std::vector<T>& list);
template <class T>
Json WriteJson(const std::map<std::string, T>& entries);
template <class T>
Json WriteJson(const std::optional<T>& value);
template <HasMembers T>
Json WriteJson(const T& record);

// For text from outside: what cannot be read leaves the
// value as it is. Says whether the text was JSON at all.
template <class T>
bool FromText(std::string_view text, T& value) {
  const std::optional<Json> json = Json::Parse(text);
  if (!json) return false;
  JsonNotes ignored;
  ReadJson(*json, value, ignored);
  return true;
}

#include "base/json_templates.h"
