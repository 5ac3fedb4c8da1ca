/*
 * Builds, compares, searches and changes JSON trees. An object keeps its values in the same kind
 * of vector as a list does, each with its key inside it, so their order lasts and lookups go
 * through them one by one. The index operators yield a null value for what is missing. Add and Set
 * first turn a value of another kind into an empty list or object.
 */
#include "base/json_tree.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "base/text.h"

Json::Json() = default;
Json::Json(const Json&) = default;
Json::Json(Json&&) noexcept = default;
Json& Json::operator=(const Json&) = default;
Json& Json::operator=(Json&&) noexcept = default;
Json::~Json() = default;

Json::Json(Kind kind, std::int64_t whole) : kind(kind), whole(whole) {}
Json::Json(std::string value) : kind(Kind::Text), text(std::move(value)) {}

Json::Json(double value) {
  // JSON has no NaN or infinity, so these stay null.
  if (!std::isfinite(value)) return;
  kind = Kind::Real;
  real = value;
}

// Going by the shortest digits, 0.1f becomes 0.1 and not 0.10000000149011612.
Json::Json(float value) : Json(NumberIn<double>(Shortest(value)).value_or(NAN)) {}

Json Json::List(std::vector<Json> elements) {
  Json list(Kind::List, 0);
  list.elements = std::move(elements);
  return list;
}

Json Json::Object() {
  return Json(Kind::Object, 0);
}

bool Json::operator==(const Json& other) const {
  // 1 and 1.0 differ in kind but count as equal.
  if (IsNumber() && other.IsNumber() && kind != other.kind) return AsNumber() == other.AsNumber();
  if (kind != other.kind || Size() != other.Size()) return false;
  if (IsObject())
    return std::all_of(begin(), end(), [&](const Json& value) {
      const Json* twin = other.Find(value.key);
      return twin && *twin == value;
    });
  return whole == other.whole && real == other.real && text == other.text && elements == other.elements;
}

const Json* Json::Find(std::string_view name) const {
  if (!IsObject()) return nullptr;
  for (const Json& value : elements)
    if (value.key == name) return &value;
  return nullptr;
}

static const Json& OrNull(const Json* json) {
  static const Json null;
  return json ? *json : null;
}

const Json& Json::operator[](std::string_view name) const {
  return OrNull(Find(name));
}

const Json& Json::operator[](size_t index) const {
  return OrNull(index < Size() ? &elements[index] : nullptr);
}

void Json::Add(Json element) {
  if (!IsList()) *this = List();
  elements.push_back(std::move(element));
}

void Json::Set(std::string_view name, Json value) {
  if (!IsObject()) *this = Object();
  value.key = name;
  // Replacing in place keeps the key where it first stood.
  if (const Json* old = Find(name))
    elements[old - begin()] = std::move(value);
  else
    elements.push_back(std::move(value));
}

void Json::SetAll(const Json& object) {
  if (!object.IsObject()) return;
  for (const Json& value : object) Set(value.key, value);
}

int Json::LineOf(std::string_view place) const {
  if (place.empty()) return line;
  place.remove_prefix(1);
  // A key may itself hold slashes, as the paths in a template's "change" do.
  for (size_t i = 0; i < Size(); i++) {
    const std::string step = IsList() ? std::to_string(i) : elements[i].key;
    // The step must end at a slash or at the end of the place, or element 1 would match "12/name".
    if (place.starts_with(step) && (place.size() == step.size() || place[step.size()] == '/'))
      return elements[i].LineOf(place.substr(step.size()));
  }
  // Nothing matched, so the enclosing value is the nearest.
  return line;
}
