#include "core/bad_words.h"

#include "base/content.h"
#include "base/json_templates.h"
#include "base/text.h"
#include "objects/per_game.h"

namespace {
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
  const auto isLetter = [](unsigned char byte) { return byte > 127 || std::isalnum(byte); };
  for (size_t start = 0; start < text.size();) {
    size_t end = start;
    while (end < text.size() && isLetter(text[end])) end++;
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
  size_t copied = 0;
  EachBadWord(text, badWords, [&](size_t start, size_t length) {
    masked += text.substr(copied, start - copied);
    masked.append(LettersIn(text.substr(start, length)), '*');
    copied = start + length;
  });
  return masked.append(text.substr(copied));
}
