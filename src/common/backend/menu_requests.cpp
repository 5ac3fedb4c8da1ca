/*
 * Sends the menu's questions to the backend as web forms and hands the parsed replies to the
 * caller's callback. Plain text queries go through Ask, which calls on only for a granted reply.
 * The start-up record, the lobby chat and the gold claim handle their answers themselves, because
 * their callers are also told of a failure. Prices and start-up record end up in
 * Offers::Current(), which also holds the flag that stops a second price request and the id that a
 * gold claim sends. One reply can lead to another request: a record may start a language download,
 * and a claim on an ended offer fetches the record again.
 */
#include "backend/menu_requests.h"

#include "backend/account/account_login.h"
#include "backend/account/account_manager.h"
#include "backend/backend_client.h"
#include "backend/offers.h"
#include "base/log.h"
#include "device/device.h"
#include "language/language_manager.h"
#include "picture/snapshot.h"

static WebForm::value_type PlatformField() {
  return {"platform", Device::PlatformName()};
}

static WebForm::value_type LanguageField() {
  return {"language", LanguageManager::SavedLanguage()};
}

// Passes the body on only if the reply is granted. After a refusal or a failure the callback is
// not run, so a request whose caller must hear of those can't be built on this.
static void Ask(const Trackable& screen, const std::string& endpoint, WebForm form,
                MenuRequests::Then<std::string> then) {
  BackendClient::PostAgain(screen, endpoint, std::move(form), [endpoint, then](const WebAnswer& answer) {
    // A refusal may carry a whole page, so the log gets at most its first 100 characters. A
    // shorter or empty body is taken as it is.
    constexpr size_t Quoted = 100;
    BackendClient::LogReply(answer);
    if (BackendClient::IsGranted(answer))
      then(answer.body);
    else if (!answer.Failed())
      Log::WarnOnce("the backend's ", endpoint, " says ", answer.body.substr(0, Quoted));
  });
}

void MenuRequests::GetLatestVersion(const Trackable& screen, const std::string& version,
                                    const std::string& testVersion, Then<VersionVerdict> then) {
  Ask(screen, "latest-version.php", {PlatformField()}, [=](const std::string& reply) {
    const VersionVerdict verdict = VersionVerdictIn(reply, version, testVersion);
    if (!testVersion.empty()) Log::Info("TESTVERSIONSPLIT ", Split(reply, "*")[0]);
    if (verdict.isOutdated) Log::Warning("OUTDATED!!! The backend doesn't accept version ", version);
    then(verdict);
  });
}

// The callback holds its own copies of language and version. A file that comes after the player
// has chosen another language is therefore still stored under the one it was asked for.
static void GetLocalization(const Trackable& screen, const std::string& version) {
  const std::string language = LanguageManager::SavedLanguage();
  Log::Info("get localization for ", language, " ", version);
  Ask(screen, Text("Languages/", language, ".txt"), {PlatformField(), LanguageField()},
      [=](const std::string& file) { LanguageManager::TakeDownload(language, version, file); });
}

void MenuRequests::GetPrivacyPolicy(const Trackable& screen, Then<std::optional<StartupRecord>> then) {
  // The callback keeps a reference to screen for the follow-up request, so it relies on the
  // request ending together with its screen.
  BackendClient::PostAgain(
      screen, "privacy-policy.php", {PlatformField(), LanguageField()},
      [&screen, then](const WebAnswer& answer) {
        BackendClient::LogReply(answer);
        const auto record = BackendClient::IsGranted(answer) ? StartupRecordIn(answer.body) : std::nullopt;
        // Covers a refusal as well as a granted body that doesn't parse, but not an answer that
        // failed.
        if (!record && !answer.Failed()) Log::WarnOnce("dropped a reply that is no start-up record");
        // Offers takes the record before the caller's callback runs, so that callback can already
        // read the new record and sale there.
        if (record) Offers::Current().TakeStartupRecord(*record);
        if (record && LanguageManager::WantsDownload(record->languageVersion))
          GetLocalization(screen, record->languageVersion);
        then(record);
      });
}

void MenuRequests::GetPrices(const Trackable& screen) {
  // TakePrices raises this flag only once a reply has been applied, so prices can be asked for
  // again after a failure. Calls made before the first reply comes are not held back here.
  if (Offers::Current().GotPrices) return;
  Ask(screen, "get-pricesV3.php", {PlatformField()},
      [](const std::string& reply) { Offers::Current().TakePrices(reply); });
}

void MenuRequests::GetOffersAnew(const Trackable& screen) {
  // Without this GetPrices would return at once when prices have come before. The record needs no
  // callback here, since GetPrivacyPolicy itself gives it to Offers.
  Offers::Current().GotPrices = false;
  GetPrices(screen);
  GetPrivacyPolicy(screen, [](const auto&) {});
}

void MenuRequests::GetLeaderboard(const Trackable& screen, Then<std::vector<LeaderboardRow>> then) {
  Ask(screen, "get_rank_leaderboard.php", {{"username", AccountManager::Username()}},
      [then](const std::string& reply) { then(LeaderboardIn(reply)); });
}

// Unlike Ask, this runs the callback after a refusal or failure too, with none in place of a chat.
static void AskLobby(const Trackable& screen, std::string_view endpoint, const WebForm& more,
                     MenuRequests::Then<std::optional<LobbyChat>> then) {
  WebForm form = BackendClient::Signed({PlatformField(), LanguageField()});
  form.insert(form.end(), more.begin(), more.end());
  BackendClient::Post(screen, endpoint, form, [then](const WebAnswer& answer) {
    then(BackendClient::IsGranted(answer) ? std::optional(LobbyChatIn(answer.body)) : std::nullopt);
  });
}

void MenuRequests::GetLobbyChat(const Trackable& screen, Then<std::optional<LobbyChat>> then) {
  AskLobby(screen, "get_lobby_chat.php", {}, then);
}

void MenuRequests::SendLobbyChatMessage(const Trackable& screen, const std::string& message,
                                        Then<std::optional<LobbyChat>> then) {
  AskLobby(screen, "send_lobby_chat.php", {{"chat", message}}, then);
}

// Without an id in the last start-up record nothing is sent and the callback is not run.
void MenuRequests::ClaimFreeGold(const Trackable& screen, Then<std::string> then) {
  const std::string& id = Offers::Current().record.freeGoldID;
  if (id.empty()) return;
  BackendClient::Change(screen, "claim_free_gold.php", {LanguageField(), {"goldID", id}},
                        [&screen, then](const WebAnswer& answer) {
                          // Done whatever the answer, since a claim can have gone through although
                          // its answer was lost.
                          AccountLogin::RedownloadAccountInfo();
                          // The fresh record replaces the one in Offers, so the next claim sends
                          // the id that it names.
                          if (answer.body == OfferHasEnded)  // there may be a new one
                            GetPrivacyPolicy(screen, [](const auto&) {});
                          then(BackendClient::WordsFrom(answer));
                        });
}

// An empty address is passed over silently: no request, no callback and no warning.
void MenuRequests::GetPicture(const Trackable& screen, const std::string& address, Then<Snapshot> then) {
  constexpr int LongestSide = 2048;
  if (address.empty()) return;
  Web::Get(screen, address, [address, then](const WebAnswer& answer) {
    // The picture lives only until this callback returns, so a receiver that wants to keep it must
    // copy it.
    if (const auto picture = answer.Failed() ? std::nullopt : Snapshot::Decode(answer.body, LongestSide))
      then(*picture);
    else
      Log::Warning("no picture from ", address, ": ",
                   answer.Failed() ? answer.error : "it is unreadable or too large");
  });
}
