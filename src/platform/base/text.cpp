/*
 * Turns numbers into text and back, and cuts, joins, cleans and recases UTF-8. Work on bytes finds
 * the borders of letters by the top bits of each byte. Work on whole letters goes through
 * LettersOf, which calls TakeLetter until nothing is left, and returns through TextOf.
 */
#include "base/text.h"

#include <fribidi.h>

#include <algorithm>
#include <bit>
#include <charconv>
#include <clocale>
#include <cmath>
#include <cwctype>

template <class Number, class... Format>
static std::string Digits(Number number, Format... format) {
  char digits[512];  // the longest double with no exponent has 309 digits before its point
  const auto end = std::to_chars(digits, digits + sizeof digits, number, format...).ptr;
  return {digits, end};
}

std::string Shortest(float number) {
  return Digits(number);
}
std::string Shortest(double number) {
  return Digits(number);
}
std::string Fixed(double number, int places) {
  return Digits(number, std::chars_format::fixed, places);
}

template <class Number>
std::optional<Number> NumberIn(std::string_view text) {
  Number number{};
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  // All of the text must be used up, so "12a" gives none. The last test is there because
  // from_chars accepts "inf" and "nan".
  const bool isNumber = error == std::errc() && end == text.data() + text.size() && std::isfinite(number);
  return isNumber ? std::optional(number) : std::nullopt;
}
// The template's body is seen only here, so a further type needs its own line, or callers won't
// link.
template std::optional<int> NumberIn(std::string_view);
template std::optional<std::int64_t> NumberIn(std::string_view);
template std::optional<float> NumberIn(std::string_view);
template std::optional<double> NumberIn(std::string_view);

std::vector<std::string> Split(std::string_view text, std::string_view separator) {
  std::vector<std::string> parts;
  // An empty separator would be found at 0 for ever, so it leaves the text in one piece. "a,,b"
  // split at "," gives "a", "" and "b".
  for (size_t at; !separator.empty() && (at = text.find(separator)) != text.npos;) {
    parts.emplace_back(text.substr(0, at));
    text.remove_prefix(at + separator.size());
  }
  parts.emplace_back(text);
  return parts;
}

std::vector<std::string> FilledParts(std::string_view text, std::string_view separator) {
  std::vector<std::string> parts = Split(text, separator);
  std::erase(parts, "");
  return parts;
}

std::string Join(const std::vector<std::string>& parts, std::string_view separator) {
  std::string text;
  // Compares addresses, not contents, to know the first part: a later part with the same text
  // still gets its separator.
  for (const std::string& part : parts) text.append(&part == parts.data() ? "" : separator).append(part);
  return text;
}

std::string Replaced(std::string_view text, std::string_view old, std::string_view with) {
  // An empty `old` changes nothing, since Split then returns the whole text as one part.
  return Join(Split(text, old), with);
}

static bool IsWithinLetter(char byte) {
  // In UTF-8 each byte of a letter after its first has the top bits 10.
  return (byte & 0xC0) == 0x80;
}

size_t LettersIn(std::string_view text) {
  return std::ranges::count_if(text, [](char byte) { return !IsWithinLetter(byte); });
}

std::string_view FromLetter(std::string_view text, size_t byte) {
  while (byte < text.size() && IsWithinLetter(text[byte])) byte++;
  return text.substr(std::min(byte, text.size()));
}

std::string_view FirstBytes(std::string_view text, size_t most) {
  // Steps back while the first byte left out belongs to a letter begun earlier. Of "é", which is
  // C3 A9, at most 1 byte leaves nothing.
  size_t length = std::min(text.size(), most);
  while (length > 0 && length < text.size() && IsWithinLetter(text[length])) length--;
  return text.substr(0, length);
}

std::string TwoDigits(std::int64_t number) {
  // Negative numbers get no zero: 7 gives "07", but -7 stays "-7".
  return Text(number >= 0 && number < 10 ? "0" : "", number);
}

std::string_view Trimmed(std::string_view text) {
  constexpr std::string_view Blanks = " \t\r\n";
  const size_t first = text.find_first_not_of(Blanks), last = text.find_last_not_of(Blanks);
  return first == text.npos ? std::string_view{} : text.substr(first, last - first + 1);
}

// The text must not be empty, as its first byte is read at once. At least that byte is removed, so
// loops over a text come to an end.
char32_t TakeLetter(std::string_view& text) {
  constexpr char32_t Replacement = 0xFFFD, Last = 0x10FFFF;
  const auto lead = static_cast<unsigned char>(text.front());
  // The leading ones of the first byte tell the length: none for ASCII, 2 to 4 for longer letters.
  // A single one marks a byte from within a letter.
  const int length = std::countl_one(lead);
  text.remove_prefix(1);
  if (length == 0) return lead;
  if (length == 1 || length > 4) return Replacement;
  // Keeps the payload of the first byte, to which each later one adds 6 bits. E2 82 AC gives 2,
  // then 0x82, then 0x20AC.
  char32_t code = lead & (0x7F >> length);
  for (int i = 1; i < length; i++) {
    // The byte that doesn't fit stays in the text, since it may begin the next letter.
    if (text.empty() || (text.front() & 0xC0) != 0x80) return Replacement;
    code = code << 6 | (text.front() & 0x3F);
    text.remove_prefix(1);
  }
  return code > Last ? Replacement : code;
}

std::u32string LettersOf(std::string_view text) {
  std::u32string letters;
  while (!text.empty()) letters += TakeLetter(text);
  return letters;
}

std::string TextOf(std::u32string_view letters) {
  std::string text;
  for (const char32_t code : letters) {
    const int following = code < 0x80 ? 0 : code < 0x800 ? 1 : code < 0x10000 ? 2 : 3;
    // The shift makes the length marker, of which the cast keeps the low byte: with 2 following,
    // 0xFF80 becomes 0x3FE0, thus E0. For 0x20AC the top bits add 2, which gives E2.
    text += static_cast<char>((following ? 0xFF80 >> following : 0) | code >> 6 * following);
    for (int i = following; i-- > 0;) text += static_cast<char>(0x80 | (code >> 6 * i & 0x3F));
  }
  return text;
}

// Letters of all languages change case, whatever language the system is set to.
static std::string WithCase(std::string_view text, wint_t (*change)(wint_t, locale_t)) {
  static const locale_t everyLanguage = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
  std::u32string letters = LettersOf(text);
  // Changes one letter into one letter, so the number of letters stays the same.
  for (char32_t& letter : letters) letter = change(letter, everyLanguage);
  return TextOf(letters);
}

std::string Upper(std::string_view text) {
  return WithCase(text, towupper_l);
}
std::string Lower(std::string_view text) {
  return WithCase(text, towlower_l);
}

bool IsNamed(std::string_view thing, std::string_view name) {
  return Lower(thing) == Lower(name);
}

std::string StripTags(std::string_view text) {
  std::string stripped;
  while (!text.empty()) {
    // With no "<" left, the search for ">" starts at the end and fails, which ends the loop. A ">"
    // before any "<" is kept, and so is a "<" that is never closed.
    const size_t open = text.find('<'), close = text.find('>', std::min(open, text.size()));
    if (close == text.npos) break;
    stripped += text.substr(0, open);
    text.remove_prefix(close + 1);
  }
  return stripped.append(text);
}

std::string WithinItsLine(std::string_view text) {
  constexpr int MostMarks = 2;  // on one letter
  std::u32string letters = LettersOf(text);
  int marks = 0;
  std::erase_if(letters, [&](char32_t letter) {
    const FriBidiCharType type = fribidi_get_bidi_type(letter);
    // Counts marks in a row, and any other letter starts again from 0: of five marks on one letter
    // the first two stay.
    marks = type == FRIBIDI_TYPE_NSM ? marks + 1 : 0;
    // Drops embeddings, overrides and isolates together with the signs that end them. The plain
    // marks U+200E and U+200F have other types and stay.
    return marks > MostMarks || FRIBIDI_IS_EXPLICIT(type) || FRIBIDI_IS_ISOLATE(type);
  });
  return TextOf(letters);
}
