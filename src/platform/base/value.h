// A value whose kind is known only at run time: arguments of calls by name, properties of rooms and members.
#pragma once
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "base/enumeration.h"
#include "base/space.h"

class Value;
using Nothing = std::monostate;
using ValueKinds = std::variant<Nothing, bool, std::int32_t, std::int64_t, float, double, std::string,
                                Vector3, std::vector<Value>>;

class Value : public ValueKinds {
 public:
  using ValueKinds::ValueKinds;
  Value(const char* text) : ValueKinds(std::string(text)) {}
  template <Enumerated T>
  Value(T value) : ValueKinds(static_cast<std::int32_t>(value)) {}
  // Out of line, since copying a variant is much code, and values are handed about everywhere.
  Value();
  Value(const Value&);
  Value(Value&&) noexcept;
  Value& operator=(const Value&);
  Value& operator=(Value&&) noexcept;
  ~Value();
  bool operator==(const Value& other) const;

  bool IsNothing() const { return index() == 0; }
  // The value as a T where its kind allows that: whole numbers also serve as wider and as broken ones.
  template <class T>
  std::optional<T> As() const;
};

using Values = std::map<std::string, Value, std::less<>>;

template <class T>
struct IsList : std::false_type {};
template <class T>
struct IsList<std::vector<T>> : std::true_type {};

template <class T>
std::optional<T> Value::As() const {
  if constexpr (std::is_same_v<T, Value>) {
    return *this;
  } else if constexpr (Enumerated<T>) {
    const std::optional<std::int32_t> number = As<std::int32_t>();
    return number ? EnumeratorOf<T>(*number) : std::nullopt;
  } else if constexpr (IsList<T>::value && !std::is_same_v<T, std::vector<Value>>) {
    const auto* values = std::get_if<std::vector<Value>>(this);
    if (!values) return std::nullopt;
    T list;
    for (const Value& value : *values) {
      auto element = value.As<typename T::value_type>();
      if (!element) return std::nullopt;
      list.push_back(std::move(*element));
    }
    return list;
  } else {
    if (const T* exact = std::get_if<T>(this)) return *exact;
    if constexpr (std::is_same_v<T, std::int64_t> || std::is_floating_point_v<T>)
      if (const auto* whole = std::get_if<std::int32_t>(this)) return static_cast<T>(*whole);
    if constexpr (std::is_same_v<T, double>)
      if (const auto* number = std::get_if<float>(this)) return *number;
    return std::nullopt;
  }
}
