#include "backend/account/account_requests.h"

#include "backend/account/account_login.h"
#include "backend/account/account_manager.h"
#include "backend/account/match_report.h"
#include "backend/account/play_statistics.h"
#include "backend/account/unsent_results.h"
#include "backend/analytics/play_facts.h"
#include "backend/backend_client.h"
#include "backend/backend_protocol.h"
#include "base/digest.h"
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

static void Change(std::string_view endpoint, WebForm fields, Web::Then then = {}) {
  Post(endpoint, BackendClient::Signed(std::move(fields)), [then](const WebAnswer& answer) {
    if (then) then(answer);
    if (!answer.Failed()) AccountLogin::RedownloadAccountInfo();
  });
}

static Web::Then While(const Trackable& listener, Web::Then then) {
  return [life = listener.OwnHandle(), then](const WebAnswer& answer) {
    if (!life.IsOver()) then(answer);
  };
}

static WebForm FieldsOf(const MatchReport& report) {
  WebForm form{{"score", Text(report.score)},
               {"rankedTier", Text(report.rankedTier)},
               {"won", TrueOrFalse(report.won)},
               {"playerCount", Text(report.playerCount)},
               {"winnerRankPoints", Text(report.winnerRankPoints)},
               {"loserRankPoints", Text(report.loserRankPoints)},
               {"map", report.map},
               {"xpMultiplier", Text(report.xpMultiplier)}};
  if (const auto& player = report.player) {
    std::vector<std::string> scores;
    for (const int score : player->classScores) scores.push_back(Text(score));
    form.insert(form.end(), {{"classScores", Join(scores, ",")},
                             {"kills", Text(player->kills)},
                             {"deaths", Text(player->deaths)},
                             {"timeinmatch", Text(player->timeInMatch)}});
  }
  form.push_back({"offlinemode", Text(report.offlineMode)});
  return form;
}

namespace {
struct ResultsUnderWay {
  std::set<std::string> ids;
};
}  // namespace

// It is kept until the backend's own word: some proxy's page is none. By its id the backend knows one whose
// answer was lost.
static void SendResult(WebForm result, bool isResent) {
  const std::string id = WebRequest{.form = result}.Field("resultID");
  if (!PerGame<ResultsUnderWay>().ids.insert(id).second) return;
  if (isResent) result.push_back({"resent", TrueOrFalse(true)});
  Post("match_finished.php", BackendClient::Signed(std::move(result)), [=](const WebAnswer& answer) {
    PerGame<ResultsUnderWay>().ids.erase(id);
    const bool isBooked = !answer.Failed() && answer.body == "success";
    // What is refused right after a login will always be.
    const bool isRefused = isResent && BackendClient::IsRefused(answer);
    if (isBooked || isRefused) UnsentResults::Drop(id);
    if (isBooked) AccountLogin::RedownloadAccountInfo();
  });
}

void AccountRequests::MatchFinished(const MatchReport& report) {
  WebForm result = FieldsOf(report);
  result.push_back({"resultID", NewId()});
  std::ranges::move(PlayStatistics::TakePartUse(), std::back_inserter(result));
  UnsentResults::Keep(result);
  if (AccountManager::LoggedIn()) SendResult(result, false);
}

void AccountRequests::SendUnsentResults() {
  for (const WebForm& result : UnsentResults::OfPlayer()) SendResult(result, true);
}

// Silence, or some proxy's page, holds no "not" and would pass for a receipt.
static Web::Then TellingBuyer(const Trackable& listener, AccountRequests::Shows show) {
  return While(listener, [show](const WebAnswer& answer) {
    const std::string_view reply = Trimmed(answer.body);
    const bool isReadable = !answer.Failed() && !reply.empty() && !reply.starts_with('<');
    show(isReadable ? answer.body : "Could not reach the shop");
  });
}

void AccountRequests::BuyCustomizable(const PlayerCustomizable& part, const Customization* option,
                                      const Trackable& listener, Shows onFinished) {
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

void AccountRequests::WatchedAd(bool gold, const Trackable& listener, std::function<void(int)> onPaid,
                                Shows onRefused) {
  AccountState::Current().adsWatchedThisSession++;
  Change("watched_ad.php", {{"goldAd", TrueOrFalse(gold)}},
         While(listener, [onPaid, onRefused](const WebAnswer& answer) {
           const std::optional<int> reward = NumberIn<int>(Trimmed(answer.body));
           if (reward && !answer.Failed())
             onPaid(*reward);
           else if (onRefused)
             onRefused(BackendClient::TextOf(answer));
         }));
}

void AccountRequests::GetXPMultiplier(const Trackable& listener, std::function<void()> onFinished) {
  Change("get_xp_multiplier.php", {}, While(listener, [onFinished](const WebAnswer&) { onFinished(); }));
}

void AccountRequests::OpenedLuckyBox(const PlayerCustomizable* customizableWon, int goldWon, int creditsWon,
                                     const Trackable& listener, Web::Then onAnswered) {
  Post("open_lucky_box.php",
       BackendClient::Signed({{"item", customizableWon ? customizableWon->FullIdentifier() : ""},
                              {"goldWon", Text(goldWon)},
                              {"creditsWon", Text(creditsWon)}}),
       While(listener, std::move(onAnswered)));
}

void AccountRequests::SavedCustomizeHUD(const std::string& hud) {
  if (AccountManager::LoggedIn()) Change("save_hud.php", {{"hud", hud}});
}

void AccountRequests::SaveAccessories(const std::string& totalAccessories) {
  if (!AccountManager::LoggedIn()) return;
  RobotAccessory::SetEditedAccessories(false);
  Change("save_accessories.php", {{"accessories", totalAccessories}}, [](const WebAnswer& answer) {
    if (!BackendClient::IsGranted(answer)) RobotAccessory::SetEditedAccessories(true);
  });
}

void AccountRequests::DownloadControlSettings() {
  AccountState::Current().downloadsUnderWay++;
  Post("get_control_settings.php", {}, [](const WebAnswer& answer) {
    AccountState::Current().downloadsUnderWay--;
    if (BackendClient::IsGranted(answer)) FromText(answer.body, GameSettings::Controls());
  });
}

void AccountRequests::ProvideFeedback(int stars, const std::string& feedback, const Trackable& listener,
                                      std::function<void(bool)> onFinished) {
  Change("provide_feedback.php",
         {{"stars", Text(stars)},
          {"platform", Device::PlatformName()},
          {"version", PlayFacts::Now().version},
          {"feedback", feedback}},
         While(listener,
               [onFinished](const WebAnswer& answer) { onFinished(BackendClient::IsGranted(answer)); }));
}

// The mail list calls this whenever a record is applied. A refusal must fetch none, or the two never end.
void AccountRequests::MailRead() {
  AccountState& state = AccountState::Current();
  if (state.accountInfo.newMail <= 0 || std::exchange(state.isMarkingMailRead, true)) return;
  const WebForm form =
      BackendClient::Signed({{"platform", Device::PlatformName()}, {"version", PlayFacts::Now().version}});
  Post("mail_read.php", form, [&state](const WebAnswer& answer) {
    state.isMarkingMailRead = false;
    if (BackendClient::IsGranted(answer)) AccountLogin::RedownloadAccountInfo();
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
  Post("submit_idea.php", form, [](const WebAnswer& answer) {
    if (!answer.Failed()) Notices::chatLine.Raise(answer.body);
  });
}

void AccountRequests::RefreshPunishment() {
  Post("get_punishment.php", {{"username", AccountManager::Username()}}, [](const WebAnswer& answer) {
    if (!answer.Failed()) AccountState::Current().currentPunishment = answer.body;
  });
}

void AccountRequests::PunishPlayer(const std::string& username, const std::string& punishment,
                                   const Trackable& listener, std::function<void()> onAnswered) {
  const WebForm form{{"modusername", AccountManager::Username()},
                     {"modpassword", BackendClient::OwnPasswordHash()},
                     {"punishedusername", username},
                     {"punishtype", punishment}};
  Post("punish_player.php", form, [life = listener.OwnHandle(), onAnswered](const WebAnswer& answer) {
    if (answer.Failed()) return;
    Notices::chatLine.Raise(answer.body);
    if (!life.IsOver()) onAnswered();
  });
}
