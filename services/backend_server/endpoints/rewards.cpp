// Gifts: for watching an ad, from the lucky box, and the free gold of the week.
#include "backend/backend_rules.h"
#include "backend_server/spare_time.h"
#include "backend_server/startup_record.h"
#include "backend_server/wares.h"
#include "base/text.h"
#include "catalogue/player_customizable.h"

// The first may come at once. After that the game starts its own wait a moment before the backend hears of
// it, and clocks differ.
static void Ration(const Request& request, std::int64_t& last, double& left, double secondsBetween) {
  // With 100 seconds between gifts, 90 are enough to get one, yet Spend is still told the full
  // 100, so the leniency doesn't shorten the wait over many gifts.
  constexpr double Leniency = 0.9;
  // Zero means that there was no gift yet. Counting from one wait before the account was made, say
  // from 900 for an account of 1000 and a wait of 100, has the first wait already over.
  if (last == 0) last = request.account->info.madeAt - std::llround(secondsBetween);
  SpareTime time(request, last, left, secondsBetween * MostUnconfirmedChanges);
  // Throws before Spend, so a refused try uses up no time, and callers must ration before they
  // pay.
  if (time.Seconds() < secondsBetween * Leniency) throw Refusal{std::string(NotYet)};
  time.Spend(secondsBetween);
}

static std::string WatchedAd(Request& request) {
  const Json settings = request.shelf.Record("tuning/GameGeneralSettings").value_or(Json());
  Ration(request, request.account->lastAd, request.account->secondsLeftForAds,
         settings["timeBetweenWatchAds"].AsNumber());
  // The amounts come from the same start-up record that games are told; the form only chooses
  // between gold and credits.
  const StartupRecord promised = StartupRecordFor(request);
  const int gold = request.form.Flag("goldAd") ? promised.WatchAdGoldReward : 0;
  const int credits = request.form.Flag("goldAd") ? 0 : promised.WatchAdCreditsReward;
  request.account->Pay(gold, credits);
  // One of the two is 0, so the sum is simply the amount paid.
  return Text(gold + credits);
}

// A second boost starts the time anew and adds nothing, so this needs no ration.
static std::string GetXPMultiplier(Request& request) {
  const StartupRecord promised = StartupRecordFor(request);
  request.account->info.xpMultiplierFactor = promised.xpBoostFactor;
  // With 600 seconds, a boost at 1000 ends at 1600, and another at 1200 moves the end to 1800, not
  // to 2200.
  request.account->info.xpMultiplierEndTime = request.now + std::llround(promised.xpBoostSecondsDuration);
  return Success;
}

static void GiveCamo(Request& request, const std::string& item, const LuckyBoxRules& rules) {
  const PlayerCustomizable* camo = PartCalled(item);
  if (!camo || camo->customizationType != CustomizationType::Camo || !camo->enabledForUse)
    throw Refusal{"that is not in any box"};
  std::vector<std::string>& owned = request.account->info.unlockedCustomizables;
  // A camo that is owned already turns into credits, which keeps the list free of duplicates.
  if (std::ranges::count(owned, item))
    request.account->Pay(0, rules.creditsForOwnedItem);
  else
    owned.push_back(item);
}

static std::string OpenLuckyBox(Request& request) {
  const auto rules = request.shelf.Read<LuckyBoxRules>("backend/LuckyBox");
  Ration(request, request.account->lastLuckyBox, request.account->secondsLeftForBoxes, rules.cooldownSeconds);
  // A box holds one prize: an item goes before gold, and credits count only when there is neither.
  if (const std::string item = request.form.Text("item"); !item.empty())
    GiveCamo(request, item, rules);
  else if (const int gold = request.form.Whole("goldWon", 0, rules.mostGold))
    request.account->Pay(gold, 0);
  else
    request.account->Pay(0, request.form.Whole("creditsWon", 0, rules.mostCredits));
  return Success;
}

static std::string ClaimFreeGold(Request& request) {
  AccountInfo& info = request.account->info;
  const std::string id = request.form.Text("goldID");
  if (info.guestAccount) return "Create an account to claim free gold.";
  // An empty id is refused by itself, or it would match a record that offers no gold and has an
  // empty freeGoldID.
  if (id.empty() || id != StartupRecordFor(request).freeGoldID) return OfferHasEnded;
  if (std::ranges::count(info.claimedGoldIDs, id)) return "You have claimed this gold already.";
  const int gold = request.shelf.Read<HouseRules>("backend/House").freeGold;
  // The noted id is what makes a second claim fail; a new freeGoldID can be claimed again.
  info.claimedGoldIDs.push_back(id);
  request.account->Pay(gold, 0);
  return Text("You have received ", gold, " gold");
}

static const bool rewardsAreEntered = Endpoint::Enter({
    {"watched_ad.php", WatchedAd, LoggedIn},
    {"get_xp_multiplier.php", GetXPMultiplier, LoggedIn},
    {"open_lucky_box.php", OpenLuckyBox, LoggedIn},
    {"claim_free_gold.php", ClaimFreeGold, LoggedIn},
});
