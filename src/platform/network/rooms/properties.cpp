#include "network/rooms/properties.h"

void Properties::Change(const std::string& key, const Value& value) {
  if (value.IsNothing())
    erase(key);
  else
    insert_or_assign(key, value);
}

static size_t WeightOf(const Value& value) {
  size_t weight = 1 + sizeof(Vector3);
  if (const auto* text = std::get_if<std::string>(&value)) weight += text->size();
  if (const auto* list = std::get_if<std::vector<Value>>(&value))
    for (const Value& element : *list) weight += WeightOf(element);
  return weight;
}

size_t Properties::Weight(std::string_view key, const Value& value) {
  return key.size() + WeightOf(value);
}

size_t Properties::Weight() const {
  size_t weight = 0;
  for (const auto& [key, value] : *this) weight += Weight(key, value);
  return weight;
}
