/*
 * Finds and masks unwanted words, and judges whether a name can be read and what it resembles.
 * Both word functions go through EachBadWord, which cuts the text into runs of letters and digits
 * and reports places in bytes. ShowsEachLetter and AtFirstSight work on whole code points instead,
 * and don't use the word list.
 */
#include "core/bad_words.h"

#include <fribidi/fribidi.h>

#include <clocale>
#include <cwctype>

#include "base/content.h"
#include "base/json_templates.h"
#include "base/text.h"
#include "objects/per_game.h"

static bool IsLetter(unsigned char byte) {
  // Bytes above 127 belong to longer UTF-8 characters, so words in other scripts stay whole. The
  // unsigned parameter matters: isalnum isn't defined for negative values.
  return byte > 127 || std::isalnum(byte);
}

namespace {
// Chat and names are looked through word by word, so "go away" would never be found.
void Check(const Json& json, JsonNotes& notes) {
  std::vector<std::string> words;
  ReadJson(json, words, notes);
  // An entry must be a single word: one with a space could match nothing, and an empty one would
  // match between two separators.
  for (size_t place = 0; place < words.size(); place++) {
    const JsonNotes::Within within(notes, place);
    if (words[place].empty() || !std::ranges::all_of(words[place], IsLetter))
      notes.Add(Text("is not one word: \"", words[place], "\""));
  }
}
const bool wordsAreKnown = ContentKind::Enter("bad_words", Check);

struct WordList {
  std::vector<std::string> words;
  WordList() { Content::Read("bad_words", words); }
};
}  // namespace

const std::vector<std::string>& BadWords() {
  return PerGame<WordList>().words;
}

// Calls found(start, length) for each bad word, in bytes.
template <class Found>
static void EachBadWord(std::string_view text, const std::vector<std::string>& badWords, Found found) {
  for (size_t start = 0; start < text.size();) {
    size_t end = start;
    while (end < text.size() && IsLetter(text[end])) end++;
    // Just this copy is lowered; start and length still refer to the original text.
    const std::string word = Lower(text.substr(start, end - start));
    if (std::ranges::any_of(badWords, [&](const std::string& bad) { return Lower(bad) == word; }))
      found(start, end - start);
    start = end + 1;
  }
}

bool HasBadWord(std::string_view text, const std::vector<std::string>& badWords) {
  bool has = false;
  EachBadWord(text, badWords, [&](size_t, size_t) { has = true; });
  return has;
}

std::string MaskBadWords(std::string_view text, const std::vector<std::string>& badWords) {
  std::string masked;
  // Where the text not yet copied begins. It moves past each masked word, and the rest is added at
  // the end.
  size_t copied = 0;
  EachBadWord(text, badWords, [&](size_t start, size_t length) {
    masked += text.substr(copied, start - copied);
    // One star a letter, not a byte: four Cyrillic letters take eight bytes but give four stars.
    masked.append(LettersIn(text.substr(start, length)), '*');
    copied = start + length;
  });
  return masked.append(text.substr(copied));
}

// The game's fonts have these. What they lack shows as a gap.
static bool IsDrawn(char32_t letter) {
  constexpr std::pair<char32_t, char32_t> Drawn[] = {
      {0x20, 0x7E},     {0xA1, 0x556},    {0x561, 0x587},   {0x5D0, 0x5EA},   {0x621, 0x63A},
      {0x641, 0x6FF},   {0x10D0, 0x10FA}, {0x1E00, 0x1FFF}, {0x2010, 0x20BE}, {0x2100, 0x2149},
      {0x2190, 0x22FF}, {0x2500, 0x267F}, {0x3041, 0x30FF}, {0x4E00, 0x9FEF}, {0xAC00, 0xD7A3}};
  return std::ranges::any_of(
      Drawn, [&](const auto& range) { return letter >= range.first && letter <= range.second; });
}

bool ShowsEachLetter(std::string_view text) {
  // A fixed locale, so the answer doesn't depend on the machine's language.
  static const locale_t everyLanguage = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
  return std::ranges::all_of(LettersOf(text), [&](char32_t letter) {
    const FriBidiCharType type = fribidi_get_bidi_type(letter);
    const bool isSign = type == FRIBIDI_TYPE_ON || type == FRIBIDI_TYPE_ET;
    const bool isLetter = iswalnum_l(letter, everyLanguage) && type != FRIBIDI_TYPE_NSM;
    // Being in a drawn range isn't enough: U+202E, which reverses the line, lies in one but is
    // neither sign nor letter, so it is refused. Combining marks fail through NSM.
    return IsDrawn(letter) && (letter < 128 || isSign || isLetter);
  });
}

std::u32string AtFirstSight(std::string_view name) {
  constexpr std::u32string_view Twins = U"аαвβсеεнηһјкκмμνоοрρѕтτхχуυіιӏi10",
                                Latin = U"aabbceehhhjkkmmnooppsttxxyylllllo";
  static_assert(Twins.size() == Latin.size());
  // Lowered first, as the table has small letters. "Bill" and "B1ll" both become "blll", which is
  // meant for comparing, not for showing.
  std::u32string letters = LettersOf(Lower(name));
  for (char32_t& letter : letters)
    if (const size_t twin = Twins.find(letter); twin != Twins.npos) letter = Latin[twin];
  return letters;
}
