/*
 * Reads lines of source and translation into a map, and finds a translation whatever the case of
 * the source. The constructor stores lower-cased keys with line breaks still written as <br>, and
 * Find brings its source to that same form, so the two must change together. The helpers then
 * carry the source's capitals over to the result, stepping round tags and placeholders.
 */
#include "language/translation_table.h"

#include "base/text.h"

TranslationTable::TranslationTable(std::string_view file) {
  constexpr std::string_view ByteOrderMark = "\uFEFF";  // some editors write it
  if (file.starts_with(ByteOrderMark)) file.remove_prefix(ByteOrderMark.size());
  for (std::string& line : Split(file, "\n")) {
    if (line.ends_with('\r')) line.pop_back();
    // Without "==" the whole line becomes the key and its text stays empty, which Find treats as
    // no translation.
    const size_t sign = std::min(line.find("=="), line.size());
    const std::string text = sign < line.size() ? Replaced(line.substr(sign + 2), "<br>", "\n") : "";
    // emplace keeps the first of two lines with the same key.
    if (!line.empty()) texts.emplace(Lower(line.substr(0, sign)), text);
  }
}

// Of the tag, the place for a value or the written line break that the text begins with; else 0.
static size_t MarkLength(std::string_view text) {
  if (text.starts_with("\\n")) return 2;
  if (text.size() >= 3 && text[0] == '[' && text[2] == ']') return 3;
  const size_t close = text.starts_with('<') ? text.find('>') : text.npos;
  // A '<' that is never closed counts as words.
  return close == text.npos ? 0 : close + 1;
}

// Changes the words, and leaves the marks between them.
static std::string WithWords(std::string_view text, std::string (*change)(std::string_view)) {
  std::string changed;
  while (!text.empty()) {
    size_t words = 0;
    while (words < text.size() && MarkLength(text.substr(words)) == 0) words++;
    // At the end of the text the mark is empty. Otherwise words or mark has a length, so each
    // round shortens the text.
    const size_t mark = MarkLength(text.substr(words));
    changed += Text(change(text.substr(0, words)), text.substr(words, mark));
    text.remove_prefix(words + mark);
  }
  return changed;
}

static std::string InCapitals(std::string_view text) {
  return WithWords(text, [](std::string_view words) { return Upper(Replaced(words, "ß", "SS")); });
}

static std::string_view FirstLetter(std::string_view text) {
  return text.substr(0, text.size() - FromLetter(text, 1).size());
}

static bool IsCapitalised(std::string_view text) {
  const std::string_view first = FirstLetter(text), second = FirstLetter(text.substr(first.size()));
  return !second.empty() && Upper(first) == first && Lower(second) == second;
}

// The rest stays as the translator wrote it: other languages have capitals within a sentence.
static std::string Capitalised(const std::string& text) {
  const std::string plain = StripTags(text);
  if (plain.empty()) return text;
  const std::string_view first = FirstLetter(plain);
  return Replaced(text, plain, Upper(first) + plain.substr(first.size()));
}

std::optional<std::string> TranslationTable::Find(const std::string& source) const {
  const auto found = texts.find(Replaced(Lower(source), "\n", "<br>"));
  if (found == texts.end() || found->second.empty()) return std::nullopt;
  // Marks are left out of the comparison, so "[x] KILLS" counts as capitals despite its small x.
  if (InCapitals(source) == source) return InCapitals(found->second);
  return IsCapitalised(source) ? Capitalised(found->second) : found->second;
}
