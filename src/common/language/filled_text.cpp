#include "language/filled_text.h"

#include <map>

#include "language/language_manager.h"

namespace {
constexpr size_t PlaceLength = 3;  // as of [x]
using ValuesByPlace = std::map<std::string_view, std::string_view>;

bool ReadValues(std::string_view sentence, std::string_view key, ValuesByPlace& values) {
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
    values[place] = sentence.substr(0, length);
    sentence.remove_prefix(length);
  }
}

// In one pass, since a player's name may look like a place.
std::string WithValues(std::string_view text, const ValuesByPlace& values) {
  std::string filled;
  while (!text.empty()) {
    const auto found = values.find(text.substr(0, PlaceLength));
    filled += found == values.end() ? text.substr(0, 1) : found->second;
    text.remove_prefix(found == values.end() ? 1 : PlaceLength);
  }
  return filled;
}
}  // namespace

std::string TranslateFilled(const std::string& sentence, std::span<const std::string_view> keys) {
  for (const std::string_view key : keys)
    if (ValuesByPlace values; ReadValues(sentence, key, values))
      return WithValues(Translate(std::string(key), "[x]"), values);
  return sentence;
}
