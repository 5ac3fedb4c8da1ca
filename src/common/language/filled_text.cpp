/*
 * Finds the known sentence that a received text was made from, takes its values out again, and has
 * the sentence translated with them. A text that fits none is translated as it stands.
 */
#include "language/filled_text.h"

#include "language/language_manager.h"

namespace {
// [w] is the name of a part, which is translated too.
constexpr std::string_view FilledSentences[] = {
    // of whoever opened a room
    "[x]'s room",
    // of its master
    "[x] is on a [y] killstreak!", "[x] just ended [y]'s [c] killstreak with [w]",
    "[x] just ended [y]'s [c] killstreak", "Moved [x] for autobalance",
    // of the backend
    "Yours now: [w]", "You have received [x] gold",
    "If that account exists, a code is in the server's outbox. Enter it at [x]"};

// Fixed words and places take turns, and a value runs up to the next fixed words or to the end.
// "Al just ended Bo's 7 killstreak with Laser" gives Al, Bo, 7 and Laser.
bool ReadValues(std::string_view sentence, std::string_view key, TextValues& values) {
  constexpr size_t PlaceLength = 3;  // as of [x]
  while (true) {
    const std::string_view words = key.substr(0, key.find('['));
    if (!sentence.starts_with(words)) return false;
    sentence.remove_prefix(words.size());
    key.remove_prefix(words.size());
    if (key.empty()) return sentence.empty();

    const std::string_view place = key.substr(0, PlaceLength);
    key.remove_prefix(place.size());
    const size_t length = key.empty() ? sentence.size() : sentence.find(key.substr(0, key.find('[')));
    if (length == sentence.npos) return false;
    const std::string value(sentence.substr(0, length));
    // The place is a view into the key, so the key's text must outlive values.
    values.emplace_back(place, place == "[w]" ? Translate(value) : value);
    sentence.remove_prefix(length);
  }
}
}  // namespace

std::string TranslateFilled(const std::string& sentence) {
  // Each sentence starts with fresh values, since a failed attempt may leave some behind.
  for (const std::string_view key : FilledSentences)
    if (TextValues values; ReadValues(sentence, key, values)) return TranslateWith(std::string(key), values);
  return Translate(sentence);
}
