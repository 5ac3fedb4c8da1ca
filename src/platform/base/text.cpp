#include "base/text.h"

#include <fribidi.h>
#include <sodium.h>

#include <algorithm>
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
  const bool isNumber = error == std::errc() && end == text.data() + text.size() && std::isfinite(number);
  return isNumber ? std::optional(number) : std::nullopt;
}
template std::optional<int> NumberIn(std::string_view);
template std::optional<std::int64_t> NumberIn(std::string_view);
template std::optional<float> NumberIn(std::string_view);
template std::optional<double> NumberIn(std::string_view);

std::vector<std::string> Split(std::string_view text, std::string_view separator) {
  std::vector<std::string> parts;
  for (size_t at; !separator.empty() && (at = text.find(separator)) != text.npos;) {
    parts.emplace_back(text.substr(0, at));
    text.remove_prefix(at + separator.size());
  }
  parts.emplace_back(text);
  return parts;
}

std::string Join(const std::vector<std::string>& parts, std::string_view separator) {
  std::string text;
  for (const std::string& part : parts) text.append(&part == parts.data() ? "" : separator).append(part);
  return text;
}

std::string Replaced(std::string_view text, std::string_view old, std::string_view with) {
  return Join(Split(text, old), with);
}

std::string_view Trimmed(std::string_view text) {
  constexpr std::string_view Blanks = " \t\r\n";
  const size_t first = text.find_first_not_of(Blanks), last = text.find_last_not_of(Blanks);
  return first == text.npos ? std::string_view{} : text.substr(first, last - first + 1);
}

using Letters = std::basic_string<FriBidiChar>;

static Letters ToLetters(std::string_view text) {
  Letters letters(text.size() + 1, 0);
  // The library reads to the end of a letter even where the text is cut within it.
  const std::string padded = std::string(text) + std::string(4, '\0');
  letters.resize(fribidi_charset_to_unicode(FRIBIDI_CHAR_SET_UTF8, padded.data(),
                                            static_cast<FriBidiStrIndex>(text.size()), letters.data()));
  return letters;
}

static std::string ToText(const Letters& letters) {
  std::string text(letters.size() * 4 + 1, 0);
  text.resize(fribidi_unicode_to_charset(FRIBIDI_CHAR_SET_UTF8, letters.data(),
                                         static_cast<FriBidiStrIndex>(letters.size()), text.data()));
  return text;
}

// Letters of all languages change case, whatever language the system is set to.
static std::string WithCase(std::string_view text, wint_t (*change)(wint_t, locale_t)) {
  static const locale_t everyLanguage = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
  Letters letters = ToLetters(text);
  for (FriBidiChar& letter : letters) letter = change(letter, everyLanguage);
  return ToText(letters);
}

std::string Upper(std::string_view text) {
  return WithCase(text, towupper_l);
}
std::string Lower(std::string_view text) {
  return WithCase(text, towlower_l);
}

std::string StripTags(std::string_view text) {
  std::string stripped;
  while (!text.empty()) {
    const size_t open = text.find('<'), close = text.find('>', std::min(open, text.size()));
    if (close == text.npos) break;
    stripped += text.substr(0, open);
    text.remove_prefix(close + 1);
  }
  return stripped.append(text);
}

// Calls found(start, length) for each bad word.
template <class Found>
static void EachBadWord(const Letters& text, const std::vector<std::string>& badWords, Found found) {
  const auto isLetter = [](FriBidiChar letter) {
    return letter > 127 || std::isalnum(static_cast<int>(letter));
  };
  for (size_t start = 0; start < text.size();) {
    size_t end = start;
    while (end < text.size() && isLetter(text[end])) end++;
    const std::string word = Lower(ToText(text.substr(start, end - start)));
    if (std::ranges::any_of(badWords, [&](const std::string& bad) { return Lower(bad) == word; }))
      found(start, end - start);
    start = end + 1;
  }
}

bool HasBadWord(std::string_view text, const std::vector<std::string>& badWords) {
  bool has = false;
  EachBadWord(ToLetters(text), badWords, [&](size_t, size_t) { has = true; });
  return has;
}

std::string MaskBadWords(std::string_view text, const std::vector<std::string>& badWords) {
  const Letters letters = ToLetters(text);
  Letters masked = letters;
  EachBadWord(letters, badWords,
              [&](size_t start, size_t length) { masked.replace(start, length, length, '*'); });
  return ToText(masked);
}

std::string ShapeArabic(std::string_view text) {
  constexpr FriBidiChar EasternZero = 0x660;
  Letters letters = ToLetters(text);
  for (FriBidiChar& letter : letters)
    if (letter >= '0' && letter <= '9') letter += EasternZero - '0';
  return ToText(letters);
}

template <size_t Size>
static std::string Hex(const unsigned char (&bytes)[Size]) {
  char hex[Size * 2 + 1];
  return sodium_bin2hex(hex, sizeof hex, bytes, Size);
}

std::string Sha256(std::string_view bytes) {
  unsigned char digest[crypto_hash_sha256_BYTES];
  crypto_hash_sha256(digest, reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size());
  return Hex(digest);
}

std::string NewId() {
  unsigned char id[16];
  randombytes_buf(id, sizeof id);
  return Hex(id);
}
