#include "core/bad_words.h"

#include "base/content.h"
#include "base/json_templates.h"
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
