// Named values of a room or a member, and changes to them. In a change, nothing removes its key.
#pragma once
#include "base/recycling.h"
#include "base/value.h"

// Each hit sends some on their way through the room.
template <class Key, class T>
using RecycledMap = std::map<Key, T, std::less<>, Recycling<std::pair<const Key, T>>>;

class Properties : public RecycledMap<std::string, Value> {
 public:
  using map::map;

  bool Has(std::string_view key) const { return contains(key); }
  // None where the key is missing or a peer has put another kind there.
  template <class T>
  std::optional<T> Find(std::string_view key) const {
    const auto found = find(key);
    return found == end() ? std::nullopt : found->second.As<T>();
  }
  template <class T>
  T Read(std::string_view key, T otherwise) const {
    return Find<T>(key).value_or(std::move(otherwise));
  }
  std::string Read(std::string_view key, const char* otherwise) const {
    return Read<std::string>(key, otherwise);
  }

  void Change(const std::string& key, const Value& value);
  // Roughly the bytes that it takes to keep and to send.
  size_t Weight() const;
  static size_t Weight(std::string_view key, const Value& value);
};

// As a Value, which also takes lists of plain values.
template <class T>
Value ToValue(const T& plain) {
  if constexpr (IsList<T>::value)
    return std::vector<Value>(plain.begin(), plain.end());
  else
    return Value(plain);
}
