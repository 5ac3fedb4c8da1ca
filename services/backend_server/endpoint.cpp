/*
 * Holds the list of endpoints, which other files fill through Enter as their statics are
 * initialized and in which Backend looks names up. Beside it stand helpers that endpoints share.
 */
#include "backend_server/endpoint.h"

#include <ctime>

#include "backend/backend_rules.h"
#include "base/text.h"
#include "core/bad_words.h"

// The house speaks in the lobby too, and a blank is soon taken for an underscore.
bool Request::IsNameForPlayers(const std::string& name) const {
  const auto seen = [](std::string text) {
    // Bytes from 128 up stay, being parts of UTF-8 letters. "The_House" and "The House" both
    // become "TheHouse".
    std::erase_if(text, [](unsigned char letter) { return letter < 128 && !std::isalnum(letter); });
    return AtFirstSight(text);
  };
  return !HasBadWord(name) && seen(name) != seen(shelf.Read<HouseRules>("backend/House").name);
}

void Request::KeepHighestStreak() {
  constexpr double Longest = 1000;
  int& streak = account->info.highestStreak;
  streak = std::max(streak, static_cast<int>(form.NumberOrZero("higheststreak", Longest)));
}

static std::vector<Endpoint>& All() {
  // Made at first use, so Enter works whichever file is initialized first.
  static std::vector<Endpoint> all;
  return all;
}

bool Endpoint::Enter(std::vector<Endpoint> endpoints) {
  std::ranges::move(endpoints, std::back_inserter(All()));
  return true;
}

const Endpoint* Endpoint::Named(std::string_view name) {
  const auto found = std::ranges::find(All(), name, &Endpoint::name);
  // Points into the vector, so a later Enter could make it dangle.
  return found == All().end() ? nullptr : &*found;
}

std::string UtcText(std::int64_t time, const char* format) {
  const std::time_t seconds = time;
  std::tm parts{};
  gmtime_r(&seconds, &parts);
  char text[64];
  return {text, std::strftime(text, sizeof text, format, &parts)};
}
