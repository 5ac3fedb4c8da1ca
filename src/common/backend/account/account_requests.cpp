/*
 * Sends what the player does to the backend, by different roads. Purchases and feedback go through
 * Change, which fetches the record again whatever came of it. Match results, rewards, the HUD
 * layout and accessories are first kept in the outbox and then posted by Send, which drops them
 * once they are confirmed or finally refused; until then SendUnconfirmed can repeat them. The
 * remaining requests are plain posts whose answers are handled on the spot. Callbacks that come
 * with a listener are skipped once that listener is gone.
 */
#include "backend/account/account_requests.h"

#include "backend/account/account_login.h"
#include "backend/account/account_manager.h"
#include "backend/account/match_report.h"
#include "backend/account/outbox.h"
#include "backend/account/play_statistics.h"
#include "backend/analytics/play_facts.h"
#include "backend/backend_client.h"
#include "backend/menu_requests.h"
#include "base/clock.h"
#include "base/json.h"
#include "base/text.h"
#include "catalogue/customization.h"
#include "catalogue/player_customizable.h"
#include "catalogue/robot_accessory.h"
#include "core/notices.h"
#include "device/device.h"
#include "objects/per_game.h"
#include "tuning/control_settings.h"
#include "tuning/game_settings.h"

static void Post(std::string_view endpoint, WebForm form, Web::Then then) {
  BackendClient::Post(AccountState::Current(), endpoint, std::move(form), std::move(then));
}

// The record is fetched after a failure too, since the change may have been made.
static void Change(std::string_view endpoint, WebForm fields, const Web::Then& then) {
  BackendClient::Change(AccountState::Current(), endpoint, std::move(fields),
                        [then](const WebAnswer& answer) {
                          // The caller hears the answer first, before the fetch of the record
                          // begins.
                          then(answer);
                          AccountLogin::RedownloadAccountInfo();
                          // The offers held here are out of date, and buying again at the same
                          // price would meet the same answer.
                          if (answer.body == PriceHasChanged)
                            MenuRequests::GetOffersAnew(AccountState::Current());
                        });
}

static Web::Then While(const Trackable& listener, Web::Then then) {
  // The handle is captured instead of the listener, because the answer may come after the listener
  // has gone. Whether it still lives is asked only when the answer is there.
  return [life = listener.OwnHandle(), then](const WebAnswer& answer) {
    if (!life.IsOver()) then(answer);
  };
}

// By this machine's clock, which the backend's may not agree with: what it is told is how long ago that was.
constexpr const char* EndKey = "endedAt";

static WebForm FieldsOf(const MatchReport& report) {
  WebForm form{{"score", Text(report.score)},
               {"rankedTier", Text(report.rankedTier)},
               {"won", TrueOrFalse(report.won)},
               {"tied", TrueOrFalse(report.tied)},
               {"playerCount", Text(report.playerCount)},
               {"winnerRankPoints", Text(report.winnerRankPoints)},
               {"loserRankPoints", Text(report.loserRankPoints)},
               {"map", report.map},
               {"xpMultiplier", Text(report.xpMultiplier)}};
  // The player's own figures are sent only where the report has them. Class scores travel as one
  // field, so 3, 0 and 5 become "3,0,5".
  if (const auto& player = report.player) {
    std::vector<std::string> scores;
    for (const int score : player->classScores) scores.push_back(Text(score));
    form.insert(form.end(), {{"classScores", Join(scores, ",")},
                             {"kills", Text(player->kills)},
                             {"deaths", Text(player->deaths)},
                             {"higheststreak", Text(PlayStatistics::HighestStreak())},
                             {"timeinmatch", Text(player->timeInMatch)}});
  }
  form.push_back({"offlinemode", Text(report.offlineMode)});
  form.push_back({"left", Text(report.left)});
  form.push_back({"replacesonline", Text(report.replacesOnlineMatch)});
  // Stored with the kept result, so that Send can still work out the age of the match when it is
  // sent much later.
  form.push_back({EndKey, Text(std::llround(Clock::Utc()))});
  return form;
}

namespace {
// Ids of the kept requests that have been posted and not yet answered. Send adds to it and the
// answer removes from it.
struct UnderWay {
  std::set<std::string> ids;
};
}  // namespace

// A film is confirmed by what it has paid.
static bool IsConfirmed(const WebAnswer& answer) {
  // A body of "25" confirms just as a plain success does, but not if the request failed.
  return BackendClient::IsDone(answer) || (!answer.Failed() && NumberIn<int>(Trimmed(answer.body)));
}

static void FetchRecordIfConfirmed(const WebAnswer& answer) {
  if (IsConfirmed(answer)) AccountLogin::RedownloadAccountInfo();
}

// What is kept stays so until the backend's own word. Only where somebody waits is it asked again at once.
static void Send(const WebRequest& kept, bool isResent, const Web::Then& awaited = {}) {
  // The request stays in the outbox for a later login. A waiting caller is answered at once,
  // before Send returns.
  if (!AccountManager::LoggedIn()) return awaited ? awaited({.error = "nobody is logged in"}) : void();
  const std::string id = kept.Field(ChangeIdField);
  // An id that is already under way is not posted a second time; it can go out again after its
  // answer has come.
  if (!PerGame<UnderWay>().ids.insert(id).second) return;
  // A copy, so that the fields added below go out with this attempt alone and the kept request
  // stays as it was.
  WebForm form = *kept.form;
  if (isResent) form.push_back({"resent", TrueOrFalse(true)});
  // Worked out afresh for each attempt: a match that ended at 1000 and is sent at 1090 gives 90.
  // If the clock has been set back since, the result is 0 and not negative.
  if (const auto end = NumberIn<double>(kept.Field(EndKey)))
    form.push_back({"secondsAgo", Text(std::llround(std::max(0., Clock::Utc() - *end)))});
  const auto post = awaited ? BackendClient::PostAgain : BackendClient::Post;
  post(AccountState::Current(), kept.address, BackendClient::Signed(std::move(form)),
       [=](const WebAnswer& answer) {
         // Freed whatever the answer, and before anything else is called, or a failed request
         // could not be sent again in this game.
         PerGame<UnderWay>().ids.erase(id);
         // What is refused right after a login will always be, and a reward beyond the ration is never owed.
         const bool isRefused =
             BackendClient::IsRefused(answer) && (isResent || answer.body.ends_with(NotYet));
         // A first refusal that does not end in NotYet leaves the request kept. It is dropped when
         // a resent one is refused too.
         if (IsConfirmed(answer) || isRefused) Outbox::Drop(id);
         // With a waiting caller, fetching the record is left to that caller.
         awaited ? awaited(answer) : FetchRecordIfConfirmed(answer);
       });
}

void AccountRequests::MatchFinished(const MatchReport& report) {
  WebForm result = FieldsOf(report);
  std::ranges::move(PlayStatistics::TakePartUse(), std::back_inserter(result));
  // Kept before it is sent, so the result outlasts a failed connection or a player who is not
  // logged in.
  Send(Outbox::Keep({ResultEndpoint, std::move(result)}), false);
}

// Rewards are rationed, so each waits until the one before it is booked.
void AccountRequests::SendUnconfirmed() {
  // Holds the addresses already used in this call. With three ads and two match results waiting,
  // one ad and both results are sent, and the other ads wait for a later call.
  std::set<std::string> asked;
  for (const WebRequest& kept : Outbox::OfPlayer())
    if (asked.insert(kept.address).second || kept.address == ResultEndpoint) Send(kept, true);
}

static Web::Then TellingBuyer(const Trackable& listener, AccountRequests::Shows show) {
  return While(listener, [show](const WebAnswer& answer) {
    show(BackendClient::HasSpoken(answer) ? answer.body : "Could not reach the shop");
  });
}

void AccountRequests::BuyCustomizable(const PlayerCustomizable& part, const Customization* option,
                                      const Trackable& listener, Shows onFinished) {
  // Without an option the part itself is bought, and identifier, price and currency are then the
  // part's own. The price sent is the one known here; if the backend answers PriceHasChanged,
  // Change fetches new offers.
  Change("buy_item.php",
         {{"item", option ? option->FullIdentifier(part) : part.FullIdentifier()},
          {"cost", Text(option ? option->cost : part.cost)},
          {"costsGold", TrueOrFalse(option ? option->costsGold : part.costsGold)},
          {"customizableCustomization", TrueOrFalse(option != nullptr)}},
         TellingBuyer(listener, onFinished));
}

void AccountRequests::BuyAccessory(const RobotAccessory& accessory, const Trackable& listener,
                                   Shows onFinished) {
  Change("buy_accessory.php",
         {{"accessoryID", Text(accessory.accessoryID)},
          {"cost", Text(accessory.price)},
          {"costsGold", TrueOrFalse(accessory.costsGold)}},
         TellingBuyer(listener, onFinished));
}

// A refusal has its reason in the body. Where no answer came through, the request is still in the
// outbox, so the player is told that the reward follows.
static std::string WhyNot(const WebAnswer& answer) {
  return BackendClient::IsRefused(answer) ? answer.body : AccountRequests::RewardFollows;
}

void AccountRequests::WatchedAd(bool gold, const Trackable& listener, std::function<void(int)> onPaid,
                                Shows onNotPaid) {
  // Counted when the ad has been watched, whether or not it is ever paid.
  AccountState::Current().adsWatchedThisSession++;
  // The listener is checked inside the callback instead of through While, which would skip the
  // fetch of the record as well, and the new balance with it.
  Send(Outbox::Keep({"watched_ad.php", WebForm{{"goldAd", TrueOrFalse(gold)}}}), false,
       [=, life = listener.OwnHandle()](const WebAnswer& answer) {
         const std::optional<int> reward = NumberIn<int>(Trimmed(answer.body));
         const bool isPaid = reward && !answer.Failed();
         if (!life.IsOver()) isPaid ? onPaid(*reward) : onNotPaid(WhyNot(answer));
         FetchRecordIfConfirmed(answer);
       });
}

void AccountRequests::GetXPMultiplier(const Trackable& listener, Shows onNotGranted) {
  // Only a failure is reported to the listener. A granted boost shows in the record that is
  // fetched next.
  Send(Outbox::Keep({"get_xp_multiplier.php", WebForm()}, 1), false,
       [=, life = listener.OwnHandle()](const WebAnswer& answer) {
         if (!IsConfirmed(answer) && !life.IsOver()) onNotGranted(WhyNot(answer));
         FetchRecordIfConfirmed(answer);
       });
}

void AccountRequests::OpenedLuckyBox(const PlayerCustomizable* customizableWon, int goldWon, int creditsWon,
                                     const Trackable& listener, Shows onAnswered) {
  WebForm prize{{"item", customizableWon ? customizableWon->FullIdentifier() : ""},
                {"goldWon", Text(goldWon)},
                {"creditsWon", Text(creditsWon)}};
  // An empty text tells the listener that the prize is booked. If the listener is gone, Send still
  // drops the confirmed request from the outbox.
  Send(Outbox::Keep({"open_lucky_box.php", std::move(prize)}), false,
       While(listener, [onAnswered](const WebAnswer& answer) {
         onAnswered(IsConfirmed(answer) ? "" : WhyNot(answer));
       }));
}

// The account counts as having it from now on, or its next record would put the old layout back.
void AccountRequests::SavedCustomizeHUD(const std::string& hud) {
  // Must be in the outbox first: ApplyAccountInfoToGame looks for the latest kept layout there and
  // lays it over the record.
  Send(Outbox::Keep({HudEndpoint, WebForm{{"hud", hud}}}, 1), false);
  if (AccountManager::LoggedIn()) AccountManager::ApplyAccountInfoToGame();
}

void AccountRequests::SaveAccessories(const std::string& totalAccessories) {
  // The edited mark stays set for a player who is not logged in, so the next record does not
  // replace the edits.
  if (!AccountManager::LoggedIn()) return;
  const WebRequest kept = Outbox::Keep({AccessoriesEndpoint, WebForm{{"accessories", totalAccessories}}}, 1);
  // Cleared only once the outbox holds the edits. From then on the kept request supplies them
  // whenever a record is applied.
  RobotAccessory::SetEditedAccessories(false);
  Send(kept, false);
}

void AccountRequests::DownloadControlSettings() {
  AccountState::Current().downloadsUnderWay++;
  Post("get_control_settings.php", {}, [](const WebAnswer& answer) {
    // Lowered on failure too, or the download would count as under way from then on.
    AccountState::Current().downloadsUnderWay--;
    if (BackendClient::IsGranted(answer)) FromText(answer.body, GameSettings::Controls());
  });
}

void AccountRequests::ProvideFeedback(int stars, const std::string& feedback, const Trackable& listener,
                                      std::function<void(bool)> onFinished) {
  Change(
      "provide_feedback.php",
      {{"stars", Text(stars)},
       {"platform", Device::PlatformName()},
       {"version", PlayFacts::Now().version},
       {"feedback", feedback}},
      While(listener, [onFinished](const WebAnswer& answer) { onFinished(BackendClient::IsDone(answer)); }));
}

// The mail list calls this whenever a record is applied. A refusal must fetch none, or the two never end.
void AccountRequests::MailRead() {
  AccountState& state = AccountState::Current();
  // The mail count is tested first, so the mark is set only when there is something to report. The
  // exchange sets it and tells whether it was set before, which lets one request through at a
  // time.
  if (state.accountInfo.newMail <= 0 || std::exchange(state.isMarkingMailRead, true)) return;
  const WebForm form =
      BackendClient::Signed({{"platform", Device::PlatformName()}, {"version", PlayFacts::Now().version}});
  Post("mail_read.php", form, [&state](const WebAnswer& answer) {
    // Cleared before the fetch, since applying the fetched record leads back into this method.
    state.isMarkingMailRead = false;
    if (BackendClient::IsDone(answer)) AccountLogin::RedownloadAccountInfo();
  });
}

void AccountRequests::TrySubmitForgotPassword(const std::string& username, const Trackable& listener,
                                              Shows onFinished) {
  Post("requestpasswordreset.php", {{"username", username}},
       While(listener, [onFinished](const WebAnswer& answer) { onFinished(BackendClient::TextOf(answer)); }));
}

void AccountRequests::SubmitIdea(const std::string& username, const std::string& command,
                                 const std::string& idea) {
  const WebForm form{
      {"platform", Device::PlatformName()}, {"username", username}, {"command", command}, {"idea", idea}};
  // No listener is needed, as the answer goes to the chat line.
  Post("submit_idea.php", form,
       [](const WebAnswer& answer) { Notices::chatLine.Raise(BackendClient::WordsFrom(answer)); });
}

void AccountRequests::RefreshPunishment() {
  Post("get_punishment.php", {{"username", AccountManager::Username()}}, [](const WebAnswer& answer) {
    // After a failure the last known punishment stands; otherwise the body replaces it, even when
    // empty.
    if (!answer.Failed()) AccountState::Current().currentPunishment = answer.body;
  });
}

void AccountRequests::PunishPlayer(const std::string& username, const std::string& punishment,
                                   const Trackable& listener, std::function<void()> onAnswered) {
  const WebForm form{{"modusername", AccountManager::Username()},
                     {"modpassword", BackendClient::OwnPasswordHash()},
                     {"punishedusername", username},
                     {"punishtype", punishment}};
  // The chat line gets the words even after the listener has gone. The callback says only that an
  // answer came through, not that the punishment was accepted.
  Post("punish_player.php", form, [life = listener.OwnHandle(), onAnswered](const WebAnswer& answer) {
    Notices::chatLine.Raise(BackendClient::WordsFrom(answer));
    if (!answer.Failed() && !life.IsOver()) onAnswered();
  });
}
