// ENUMERATION(Team, Red, Blue, Nobody = 9) declares an enumeration that knows its names. Within a class it is
// written INNER_ENUMERATION. Numbers are plain decimals.
#pragma once
#include <cstdint>
#include <optional>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

class EnumerationNames {
 public:
  // Reads what the macro was given.
  explicit EnumerationNames(std::string_view list);
  std::string_view NameOf(std::int64_t number) const;  // empty where no name has this number
  std::optional<std::int64_t> NumberOf(std::string_view name) const;
  const std::vector<std::pair<std::string_view, std::int64_t>>& All() const { return names; }

 private:
  std::vector<std::pair<std::string_view, std::int64_t>> names;
};

#define ENUMERATION_(standing, Name, list, ...)    \
  enum class Name : int { __VA_ARGS__ };           \
  standing const EnumerationNames& NamesOf(Name) { \
    static const EnumerationNames names(list);     \
    return names;                                  \
  }                                                \
  static_assert(true)
#define ENUMERATION(Name, ...) ENUMERATION_(inline, Name, #__VA_ARGS__, __VA_ARGS__)
#define INNER_ENUMERATION(Name, ...) ENUMERATION_(friend, Name, #__VA_ARGS__, __VA_ARGS__)

template <class T>
concept Enumerated = std::is_enum_v<T> && requires(T value) {
  NamesOf(value);
};

template <Enumerated T>
std::string_view NameOf(T value) {
  return NamesOf(value).NameOf(static_cast<std::int64_t>(value));
}

// For numbers and names from outside: none where the enumeration has no such value.
template <Enumerated T>
std::optional<T> EnumeratorOf(std::int64_t number) {
  return NamesOf(T{}).NameOf(number).empty() ? std::nullopt : std::optional(static_cast<T>(number));
}
template <Enumerated T>
std::optional<T> EnumeratorOf(std::string_view name) {
  const std::optional<std::int64_t> number = NamesOf(T{}).NumberOf(name);
  return number ? std::optional(static_cast<T>(*number)) : std::nullopt;
}

template <Enumerated T>
std::vector<T> Enumerators() {
  std::vector<T> all;
  for (const auto& [name, number] : NamesOf(T{}).All()) all.push_back(static_cast<T>(number));
  return all;
}
