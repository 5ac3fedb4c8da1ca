#include "backend/account/account_requests.h"

#include "backend/account/account_login.h"
#include "backend/account/account_manager.h"
#include "backend/account/match_report.h"
#include "backend/account/play_statistics.h"
#include "backend/analytics/play_facts.h"
#include "backend/backend_client.h"
#include "base/digest.h"
#include "base/json.h"
#include "base/store.h"
#include "base/text.h"
#include "catalogue/customization.h"
#include "catalogue/player_customizable.h"
#include "catalogue/robot_accessory.h"
#include "core/notices.h"
#include "device/device.h"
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
               {"won", BackendClient::FlagText(report.won)},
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

static std::string KeyOfUnsentResult() {
  return Text("unsentMatchResult_", AccountManager::Info().id);
}

// It is kept if no server answers. By its id the backend knows one whose answer was lost.
static void SendResult(const WebForm& result, const SentStatistics& sent, bool isResent) {
  WebForm form = result;
  if (isResent) form.push_back({"resent", BackendClient::FlagText(true)});
  form.insert(form.end(), sent.fields.begin(), sent.fields.end());
  Change("match_finished.php", form, [result, sent, key = KeyOfUnsentResult()](const WebAnswer& answer) {
    if (!BackendClient::IsGranted(answer)) sent.PutBack();
    if (!answer.Failed()) return;
    std::vector<std::string> words;
    for (const auto& [name, value] : result) words.insert(words.end(), {name, value});
    SealedStore().Write(key, Join(words, "\n"));
  });
}

void AccountRequests::MatchFinished(const MatchReport& report) {
  WebForm result = FieldsOf(report);
  result.push_back({"resultID", NewId()});
  SendResult(result, PlayStatistics::TakePartUse(), false);
}

void AccountRequests::SendUnsentResult() {
  const std::vector<std::string> words = Split(SealedStore().Read(KeyOfUnsentResult(), ""), "\n");
  WebForm result;
  for (size_t i = 0; i + 1 < words.size(); i += 2) result.emplace_back(words[i], words[i + 1]);
  if (result.empty()) return;
  SealedStore().Remove(KeyOfUnsentResult());
  SendResult(result, {}, true);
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
          {"costsGold", BackendClient::FlagText(option ? option->costsGold : part.costsGold)},
          {"customizableCustomization", BackendClient::FlagText(option != nullptr)}},
         TellingBuyer(listener, onFinished));
}

void AccountRequests::BuyAccessory(const RobotAccessory& accessory, const Trackable& listener,
                                   Shows onFinished) {
  Change("buy_accessory.php",
         {{"accessoryID", Text(accessory.accessoryID)},
          {"cost", Text(accessory.price)},
          {"costsGold", BackendClient::FlagText(accessory.costsGold)}},
         TellingBuyer(listener, onFinished));
}

void AccountRequests::WatchedAd(bool gold, const Trackable& listener, std::function<void(int)> onPaid) {
  AccountState::Current().adsWatchedThisSession++;
  Change("watched_ad.php", {{"goldAd", BackendClient::FlagText(gold)}},
         While(listener, [onPaid](const WebAnswer& answer) {
           const std::optional<int> reward = NumberIn<int>(Trimmed(answer.body));
           if (reward && !answer.Failed()) onPaid(*reward);
         }));
}

void AccountRequests::GetXPMultiplier(const Trackable& listener, std::function<void()> onFinished) {
  Change("get_xp_multiplier.php", {}, While(listener, [onFinished](const WebAnswer&) { onFinished(); }));
}

void AccountRequests::OpenedLuckyBox(const PlayerCustomizable* customizableWon, int goldWon, int creditsWon) {
  Change("open_lucky_box.php", {{"item", customizableWon ? customizableWon->FullIdentifier() : ""},
                                {"goldWon", Text(goldWon)},
                                {"creditsWon", Text(creditsWon)}});
}

void AccountRequests::SavedCustomizeHUD(const std::string& hud) {
  if (AccountManager::LoggedIn()) Change("save_hud.php", {{"hud", hud}});
}

void AccountRequests::SaveAccessories(const std::string& totalAccessories) {
  if (AccountManager::LoggedIn()) Change("save_accessories.php", {{"accessories", totalAccessories}});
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
                     {"modpassword", BackendClient::StoredPasswordHash()},
                     {"punishedusername", username},
                     {"punishtype", punishment}};
  Post("punish_player.php", form, [life = listener.OwnHandle(), onAnswered](const WebAnswer& answer) {
    if (answer.Failed()) return;
    Notices::chatLine.Raise(answer.body);
    if (!life.IsOver()) onAnswered();
  });
}
