/*
 * Parses the enumerators' source text into pairs of name and number, which lookups search in
 * declared order.
 */
#include "base/enumeration.h"

#include <algorithm>
#include <charconv>

#include "base/text.h"

EnumerationNames::EnumerationNames(std::string_view list) {
  // Counts as the language does: "Red, Blue, Nobody = 9" gives 0, 1 and 9, and a next name would
  // get 10.
  std::int64_t number = 0;
  while (!list.empty()) {
    const std::string_view entry = list.substr(0, list.find(','));
    // The last entry has no comma to remove.
    list.remove_prefix(std::min(list.size(), entry.size() + 1));
    const size_t equals = entry.find('=');
    if (equals != entry.npos) {
      const std::string_view digits = Trimmed(entry.substr(equals + 1));
      std::from_chars(digits.data(), digits.data() + digits.size(), number);
    }
    // Skips what follows a trailing comma.
    if (!Trimmed(entry).empty()) names.emplace_back(Trimmed(entry.substr(0, equals)), number++);
  }
}

std::string_view EnumerationNames::NameOf(std::int64_t number) const {
  // Where names share a number, the first one is found.
  const auto found = std::ranges::find(names, number, &std::pair<std::string_view, std::int64_t>::second);
  return found == names.end() ? std::string_view{} : found->first;
}

std::optional<std::int64_t> EnumerationNames::NumberOf(std::string_view name) const {
  const auto found = std::ranges::find(names, name, &std::pair<std::string_view, std::int64_t>::first);
  if (found == names.end()) return std::nullopt;
  return found->second;
}
