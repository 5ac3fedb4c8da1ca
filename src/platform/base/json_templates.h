// The templates of json.h.
#pragma once
#include <limits>

#include "base/json.h"

namespace detail {
// Holds json's whole number within the two limits, or says why not.
bool ReadWhole(const Json& json, std::int64_t low, std::uint64_t high, std::int64_t& value, JsonNotes& notes);
// Takes a name, or a number that has a name; value is written only when this returns true.
bool ReadEnumeration(const Json& json, const EnumerationNames& names, std::int64_t& value, JsonNotes& notes);
Json WriteEnumeration(const EnumerationNames& names, std::int64_t value);

// Looks up the fields of a record and knows in the end which keys no field asked for.
class FieldReader {
 public:
  // Keeps references to both arguments, so they must outlive the reader.
  FieldReader(const Json& json, JsonNotes& notes);
  void Read(const char* name, void* field, void (*read)(const Json&, void* field, JsonNotes&));
  // Belongs after the last Read, since a key not yet asked for would be noted as unknown.
  void NoteUnknown();

 private:
  const Json& json;
  JsonNotes& notes;
  std::vector<const char*> found;
};

// Compiled once for each type instead of once for each field.
template <class T>
void ReadAs(const Json& json, void* field, JsonNotes& notes) {
  // The cast holds only if field points to a T; ReadFields takes both from the same member.
  ReadJson(json, *static_cast<T*>(field), notes);
}
}  // namespace detail

template <WholeNumber T>
void ReadJson(const Json& json, T& value, JsonNotes& notes) {
  std::int64_t whole;
  // Unsigned types have 0 as low and may have a high beyond int64, hence the two types.
  const auto low = static_cast<std::int64_t>(std::numeric_limits<T>::min());
  const auto high = static_cast<std::uint64_t>(std::numeric_limits<T>::max());
  if (detail::ReadWhole(json, low, high, whole, notes)) value = static_cast<T>(whole);
}

template <Enumerated T>
void ReadJson(const Json& json, T& value, JsonNotes& notes) {
  std::int64_t number;
  if (detail::ReadEnumeration(json, NamesOf(value), number, notes)) value = static_cast<T>(number);
}

template <class T>
void ReadJson(const Json& json, std::vector<T>& list, JsonNotes& notes) {
  if (!json.IsList()) return notes.Add("wants a list");
  // Each element starts from T{}, not from what the list held. A bad one keeps its seat: [1,"x",3]
  // read as integers gives 1, 0, 3 and a note at index 1.
  std::vector<T> read;
  read.reserve(json.Size());
  for (const Json& element : json) {
    const JsonNotes::Within place(notes, read.size());
    T value{};
    ReadJson(element, value, notes);
    read.push_back(std::move(value));
  }
  list = std::move(read);
}

template <class T>
void ReadJson(const Json& json, std::map<std::string, T>& entries, JsonNotes& notes) {
  if (!json.IsObject()) return notes.Add("wants named values");
  // Replaces the whole map: keys missing from the JSON are gone afterwards.
  std::map<std::string, T> read;
  for (const Json& element : json) {
    const JsonNotes::Within place(notes, element.Key());
    // A key that comes twice is read into the same entry, the later value over the earlier.
    ReadJson(element, read[element.Key()], notes);
  }
  entries = std::move(read);
}

template <class T>
void ReadJson(const Json& json, std::optional<T>& value, JsonNotes& notes) {
  if (json.IsNull()) return value.reset();
  // A value already there is read over, so a record keeps the fields that the JSON leaves out;
  // otherwise reading starts from a new T.
  ReadJson(json, value ? *value : value.emplace(), notes);
}

template <HasMembers T>
void ReadFields(const Json& json, T& record, JsonNotes& notes) {
  detail::FieldReader fields(json, notes);
  MemberAccess::Walk<T>([&](auto member) {
    // The body is not even compiled for other members, which need not have a pointer.
    if constexpr (member.isField) {
      auto& field = record.*member.pointer;
      fields.Read(member.name, &field, detail::ReadAs<std::remove_reference_t<decltype(field)>>);
    }
  });
  fields.NoteUnknown();
}

template <Enumerated T>
Json WriteJson(T value) {
  return detail::WriteEnumeration(NamesOf(value), static_cast<std::int64_t>(value));
}

template <class T>
Json WriteJson(const std::vector<T>& list) {
  Json json = Json::List();
  for (const T& element : list) json.Add(WriteJson(element));
  return json;
}

template <class T>
Json WriteJson(const std::map<std::string, T>& entries) {
  Json json = Json::Object();
  for (const auto& [key, element] : entries) json.Set(key, WriteJson(element));
  return json;
}

template <class T>
Json WriteJson(const std::optional<T>& value) {
  // None becomes null, which ReadJson turns into none again.
  return value ? WriteJson(*value) : Json();
}

template <HasMembers T>
Json WriteJson(const T& record) {
  Json json = Json::Object();
  MemberAccess::Walk<T>([&](auto member) {
    if constexpr (member.isField) json.Set(member.name, WriteJson(record.*member.pointer));
  });
  return json;
}
