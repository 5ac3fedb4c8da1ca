/*
 * Takes a text apart into letters, each with the size, weight and colour in force where it stands.
 * StyledLetters reads from the front and hands what lies between angle brackets to OpenTags, whose
 * counts and stacks hold the tags still open. The letters that follow take their style from the
 * top of those stacks.
 */
#include "widgets/text/letters.h"

#include "base/text.h"

namespace {
struct OpenTags {
  int bold = 0, italic = 0;  // the game has no slanted type, but texts from its servers may ask for it
  std::vector<float> sizes;
  std::vector<Tint> colors;

  // Tells whether the tag was understood. If not, nothing has changed, and the caller shows it as
  // text.
  bool Take(const std::string& tag) {
    constexpr float LargestSize = 200;
    const size_t equals = tag.find('=');
    const std::string name = tag.substr(0, equals);
    // Quotes are dropped, so size="30" reads as size=30.
    const std::string value = equals == tag.npos ? "" : Replaced(tag.substr(equals + 1), "\"", "");
    if (tag == "b") return ++bold;
    if (tag == "i") return ++italic;
    if (tag == "/b") return bold > 0 && bold--;
    if (tag == "/i") return italic > 0 && italic--;
    if (tag == "/size") return Close(sizes);
    if (tag == "/color") return Close(colors);
    if (name == "color") return Open(colors, Tint::Parse(value));
    const std::optional<float> size = NumberIn<float>(value);
    // Sizes are kept from 1 to 200: 500 becomes 200 and 0 becomes 1.
    return name == "size" && size && Open(sizes, std::optional(std::clamp(*size, 1.f, LargestSize)));
  }
  template <class T>
  static bool Open(std::vector<T>& open, const std::optional<T>& value) {
    if (value) open.push_back(*value);
    return value.has_value();
  }
  template <class T>
  static bool Close(std::vector<T>& open) {
    if (open.empty()) return false;
    open.pop_back();
    return true;
  }
};
}  // namespace

std::vector<StyledLetter> StyledLetters(std::string_view text, float size, bool isBold, bool readsTags) {
  constexpr size_t LongestTag = 40;
  std::vector<StyledLetter> letters;
  OpenTags open;
  while (!text.empty()) {
    char32_t code = TakeLetter(text);
    // The closing bracket must come within the next 40 bytes; otherwise this one is a plain
    // letter.
    if (const size_t end = readsTags && code == '<' ? text.substr(0, LongestTag).find('>') : text.npos;
        end != text.npos) {
      const std::string tag = Lower(text.substr(0, end));
      const bool isTaken = open.Take(tag);
      // OpenTags doesn't know br, so it is removed here but goes on below as a line break. Of an
      // unknown tag only the bracket is added now; the rest follows letter by letter.
      if (isTaken || tag == "br") text.remove_prefix(end + 1);
      if (isTaken) continue;
      if (tag == "br") code = '\n';
    }
    if (code == '\t') code = ' ';
    if (code == '\r' && readsTags) continue;
    letters.push_back({code, open.sizes.empty() ? size : open.sizes.back(), isBold || open.bold > 0,
                       open.colors.empty() ? std::nullopt : std::optional(open.colors.back())});
  }
  return letters;
}

std::string WithTagsDefused(std::string_view text) {
  // With the joiner behind the bracket, the tag's name no longer matches any that OpenTags knows.
  return Replaced(WithinItsLine(text), "<", "<\u2060");  // a joiner, which has no width
}
