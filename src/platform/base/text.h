// Texts in UTF-8.
#pragma once
#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// The fewest digits that bring the same number back, with a point whatever the language.
std::string Shortest(float number);
std::string Shortest(double number);
std::string Fixed(double number, int places);
inline const char* TrueOrFalse(bool value) {  // as logs, developers' views and the backend know it
  return value ? "True" : "False";
}

// The number that the whole text is; none for anything else,
// also for "nan" and "inf". For int, int64, float and double.
template <class Number>
std::optional<Number> NumberIn(std::string_view text);

std::vector<std::string> Split(std::string_view text, std::string_view separator);        // keeps empty parts
std::vector<std::string> FilledParts(std::string_view text, std::string_view separator);  // drops them
std::string Join(const std::vector<std::string>& parts, std::string_view separator);
std::string Replaced(std::string_view text, std::string_view old, std::string_view with);
std::string_view Trimmed(std::string_view text);
size_t LettersIn(std::string_view text);
std::string_view FromLetter(std::string_view text, size_t byte);  // the rest, never from within a letter
std::string_view FirstBytes(std::string_view text, size_t most);  // never ends within a letter
std::string TwoDigits(std::int64_t number);                       // 07

// Bytes that are no UTF-8 become U+FFFD.
char32_t TakeLetter(std::string_view& text);  // the first one, which the text then lacks
std::u32string LettersOf(std::string_view text);
std::string TextOf(std::u32string_view letters);
// An invisible mark that only says which way the writing runs. Translations may begin and end with one.
constexpr bool IsMarkOfWay(char32_t code) {
  return code == 0x200E || code == 0x200F;
}

std::string Upper(std::string_view text);
std::string Lower(std::string_view text);
bool IsNamed(std::string_view thing, std::string_view name);  // whatever the case
// Without "<...>", each up to the nearest ">".
std::string StripTags(std::string_view text);

// What a stranger wrote, without what reaches over the lines around
// it: piles of marks, and signs that turn the writing round.
std::string WithinItsLine(std::string_view text);

// One text of several parts: Text("round ", 3, " of ", rounds).
inline void AppendTo(std::string& text, std::string_view part) {
  text += part;
}
inline void AppendTo(std::string& text, char part) {
  text += part;
}
inline void AppendTo(std::string& text, std::same_as<bool> auto part) {
  text += part ? "true" : "false";
}
inline void AppendTo(std::string& text, std::floating_point auto part) {
  text += Shortest(part);
}
template <std::integral Number>
requires(!std::same_as<Number, bool>) void AppendTo(std::string& text, Number part) {
  text += std::to_string(part);
}
template <class... Parts>
std::string Text(const Parts&... parts) {
  std::string text;
  (AppendTo(text, parts), ...);
  return text;
}
