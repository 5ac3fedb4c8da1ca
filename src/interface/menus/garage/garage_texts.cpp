/*
 * Turns the garage's parts, prices, ranks and times into the text that its screens show. The
 * functions keep no state: they work from their arguments and from what the account, match, room
 * and ownership code reports at that moment. Many return an empty string where there is nothing to
 * say, so a caller can test for that. PriceNote and WhyNotForSale both ask CamoThatBrings first,
 * because a part that comes with a camo is described by that camo and not by a price.
 */
#include "menus/garage/garage_texts.h"

#include <cctype>
#include <cmath>

#include "backend/account/account_manager.h"
#include "base/text.h"
#include "catalogue/body_class.h"
#include "catalogue/cosmetics.h"
#include "catalogue/ownership.h"
#include "catalogue/player_customizables.h"
#include "core/session.h"
#include "language/language_manager.h"
#include "match/match_manager.h"
#include "menus/widgets/screen_helpers.h"
#include "network/rooms/room_client.h"
#include "room/room_state.h"

std::string CategoryName(CategoryType category) {
  std::string words;
  // Only what follows the last underscore counts, and each capital but the first gets a space
  // before it: "HeatSeeking" becomes "Heat Seeking". A run of capitals is split letter by letter.
  for (const char letter : std::string(Split(NameOf(category), "_").back())) {
    if (!words.empty() && std::isupper(letter)) words += ' ';
    words += letter;
  }
  return Translate(words);
}

std::string RespawnCountdown(float seconds) {
  if (seconds <= 0) return "";
  // Adding one keeps "00:00" from appearing while time is left: 0.4 gives "00:01" and 61.5 gives
  // "01:02". A whole number also goes up, so exactly 5 reads "00:06".
  const int whole = int(seconds) + 1;
  return TwoDigits(whole / 60) + ":" + TwoDigits(whole % 60);
}

// Offline the match waits for nobody but the one who would read it.
std::string MatchStartText() {
  const bool isWaiting = MatchManager::Warmup();
  if (!MatchManager::MatchStartingSoon() || Session::Current().inTutorial ||
      (isWaiting && RoomClient::IsOffline()))
    return "";
  if (isWaiting)
    return Translate("WAITING FOR PLAYERS...\n ([x])",
                     Text(MatchManager::PlayersReady(), "/", MatchManager::PlayersNeeded()));
  const double seconds = RoomState::Current().MatchStartTime - RoomClient::Time();
  // Rounded up, so 2.1 seconds read as 3 and the last second reads as 1.
  return Translate("MATCH STARTING IN\n[x]", Text(int(std::ceil(seconds))));
}

std::string SaleCountdown(std::int64_t seconds) {
  // These are totals, and the remainders are taken as they are written. 8049 seconds are 134
  // minutes, 2 hours and 0 days, written as "2h 14m 9s". Days appear only from one upwards, the
  // other units even when they are zero.
  const std::int64_t minutes = seconds / 60, hours = minutes / 60, days = hours / 24;
  return Translate("ENDS IN [x]", Text(days > 0 ? Text(days, "d ") : "", hours % 24, "h ", minutes % 60, "m ",
                                       seconds % 60, "s"));
}

std::string MinutesAndSeconds(double seconds) {
  // Fractions are cut off, so 185.9 gives "3:05". Hours aren't split off: 3661 gives "61:01".
  const int whole = static_cast<int>(seconds);
  return Text(whole / 60, ":", TwoDigits(whole % 60));
}

std::string HoursAndMinutes(float seconds) {
  const int minutes = static_cast<int>(seconds) / 60;
  std::string text;
  if (minutes >= 60) text = Translate("[x]h", Text(minutes / 60)) + " ";
  if (minutes % 60 > 0) text += Translate("[x]m", Text(minutes % 60));
  return text;
}

std::string StatNumber(float value) {
  // One decimal is kept by rounding tenths: 1.25 becomes 12.5, then 13, then 1.3. Anything smaller
  // than 0.05 comes out as zero.
  return Shortest(std::round(value * 10) / 10);
}

std::string AbilityStats(const BodyClass& bodyClass, int level) {
  const ClassAbility& ability = bodyClass.GetAbilityAtLevel(level);
  // "<rr>" is the radius doubled and "<pp>" the power as a percentage. Both are scaled before
  // rounding: a power of 0.125 gives 12.5, whereas rounding first would leave 0.1 and so 10.
  return TranslateWith(bodyClass.statsDescription, {{"<t>", StatNumber(ability.abilityTime)},
                                                    {"<r>", StatNumber(ability.abilityTeamRadius)},
                                                    {"<rr>", StatNumber(ability.abilityTeamRadius * 2)},
                                                    {"<p>", StatNumber(ability.abilityPower)},
                                                    {"<pp>", StatNumber(ability.abilityPower * 100)}});
}

std::string ClassesOf(const PlayerCustomizable& part) {
  std::vector<std::string> names;
  for (const ClassType classType : part.supportedClasses)
    names.push_back(Translate(std::string(NameOf(classType))));
  // ItemStats replaces this exact separator to put each class on its own line, so the two have to
  // change together.
  return Join(names, ", ");
}

const Camo* CamoThatBrings(const PlayerCustomizable& part) {
  using enum CustomizationType;
  const CustomizationType kind = part.customizationType;
  if (kind != Effects && kind != Trail && kind != Dust) return nullptr;
  // The cast holds only for the three kinds that the check above lets through. Of several camos
  // the first one stands for all.
  const std::vector<CamoType>& camos = static_cast<const CamoReward&>(part).camosThatCanUnlockThis;
  return camos.empty() ? nullptr : &PlayerCustomizables::Get(camos.front());
}

std::string PriceNote(const PlayerCustomizable& part) {
  if (const Camo* camo = CamoThatBrings(part)) return Translate(camo->name);
  const std::vector<UnlockRequirement> unmet = Ownership::UnmetUnlockRequirements(part);
  // A cost goes before a number of kills, and of several unmet requirements only the first is
  // named. A free part with none gives an empty price.
  const std::string price =
      part.cost > 0    ? Translate(part.costsGold ? "[x] GOLD" : "[x] CREDITS", InThousands(part.cost))
      : !unmet.empty() ? Translate("[x] kills", Shortest(unmet[0].minToUnlock))
                       : "";
  // The account's rank counts one lower than minLevel, so rank 4 is enough for a minLevel of 5.
  // The same comparison stands in WhyNotForSale.
  if (AccountManager::Rank() >= part.minLevel - 1) return price;
  const std::string rank = Translate("Rank [x]", Text(part.minLevel));
  return price.empty() ? rank : rank + "  " + price;
}

std::string WhyNotForSale(const PlayerCustomizable& part) {
  if (const Camo* camo = CamoThatBrings(part))
    return Translate("Comes with the camo [x]", Translate(camo->name));
  // The first reason found is the only one given, so a missing rank is mentioned only when no
  // unlock requirement is open.
  const std::string unmet = Ownership::UnlockRequirementsString(part);
  if (!unmet.empty()) return std::string(Trimmed(unmet));
  const int rank = AccountManager::Rank();
  if (rank >= part.minLevel - 1) return "";
  return TranslateWith("REQUIRES RANK [x]\nYOUR RANK: [y]",
                       {{"[x]", Text(part.minLevel)}, {"[y]", AccountManager::GetRankName(rank)}});
}
