#include "backend/account/account_login.h"

#include "backend/account/account_manager.h"
#include "backend/account/account_requests.h"
#include "backend/account/play_statistics.h"
#include "backend/backend_client.h"
#include "backend/backend_protocol.h"
#include "base/json.h"
#include "base/log.h"
#include "base/store.h"
#include "core/passwords.h"
#include "objects/per_game.h"

namespace {
// Goes up when somebody else is logged in, so that a late reply can't bring back who was before.
struct Tenancy {
  int number = 0;
};

struct Attempt {
  std::string password;
  bool isRegister = false, isRefresh = false;
  int tenancy = PerGame<Tenancy>().number;
  bool IsOutdated() const { return isRefresh && tenancy != PerGame<Tenancy>().number; }
};

struct AccountReply {
  std::string username;
  Json record;
};
}  // namespace

constexpr std::string_view NothingNew = "new_account";

static std::optional<AccountReply> AccountIn(const std::string& reply) {
  const std::vector<std::string> pieces = Split(reply, Separator::Account);
  if (pieces.size() < 2 || pieces[0].empty()) return std::nullopt;
  Json record = Json::Parse(pieces[1]).value_or(Json());
  return record.IsObject() ? std::optional(AccountReply{pieces[0], std::move(record)}) : std::nullopt;
}

static void Adopt(const AccountReply& reply, const std::string& password) {
  AccountState& state = AccountState::Current();
  if (std::exchange(state.loggedInUsername, reply.username) != reply.username) PerGame<Tenancy>().number++;
  JsonNotes ignored;
  ReadJson(reply.record, state.accountInfo, ignored);
  SealedStore().Write("username", reply.username);
  SealedStore().Write("password", password);
}

// Says whether the backend has taken the request.
static bool Conclude(const WebAnswer& answer, const Attempt& attempt) {
  const bool isGranted = BackendClient::IsGranted(answer);
  const std::optional<AccountReply> reply = isGranted ? AccountIn(answer.body) : std::nullopt;
  const bool success = reply || (isGranted && answer.body == NothingNew);
  if (attempt.IsOutdated()) return success;
  std::string text = success ? "Success!" : BackendClient::TextOf(answer);
  if (isGranted && !success) {
    Log::Warning("dropped a reply of ", answer.body.size(), " bytes that is no account");
    text = "error: the server's answer could not be read";
  }
  if (reply) Adopt(*reply, attempt.password);
  if (success) AccountManager::ApplyAccountInfoToGame();
  if (success) AccountRequests::SendUnsentResult();
  AccountLogin::finished.Raise({success, text, attempt.isRegister});
  return success;
}

static void GetAccountInfo(const std::string& username, const Attempt& attempt) {
  const SentStatistics sent = PlayStatistics::TakeCounters();
  WebForm form{{"username", username}, {"password", PasswordHash(attempt.password)}};
  form.insert(form.end(), sent.fields.begin(), sent.fields.end());
  AccountState& state = AccountState::Current();
  state.downloadsUnderWay++;
  BackendClient::Post(state, "get_account_info.php", form,
                      [&state, sent, attempt, player = state.accountInfo.id](const WebAnswer& answer) {
                        state.downloadsUnderWay--;
                        // What one player did is not for the account of the next.
                        if (!Conclude(answer, attempt) && state.accountInfo.id == player) sent.PutBack();
                      });
}

static void PostRegistration(const std::string& username, const std::string& email,
                             const std::string& password, bool isGuest) {
  WebForm form{{"username", username},
               {"email", email},
               {"password", PasswordHash(password)},
               {"guest", BackendClient::FlagText(isGuest)}};
  if (AccountManager::LoggedIn() && AccountManager::Info().guestAccount) {
    form.push_back({"guestAccountUsername", AccountManager::Username()});
    form.push_back({"guestAccountPassword", BackendClient::StoredPasswordHash()});
  }
  const Attempt attempt{.password = password, .isRegister = true};
  BackendClient::Post(AccountState::Current(), "register.php", form,
                      [attempt](const WebAnswer& answer) { Conclude(answer, attempt); });
}

void AccountLogin::LogInAsRemembered() {
  const std::string username = SealedStore().Read("username", "");
  if (username.empty()) return RegisterNewGuestAccount();
  LogIn(username, SealedStore().Read("password", ""));
}

void AccountLogin::LogIn(const std::string& username, const std::string& password) {
  GetAccountInfo(username, {password});
}

void AccountLogin::Register(const std::string& username, const std::string& email,
                            const std::string& password) {
  PostRegistration(username, email, password, false);
}

void AccountLogin::RegisterNewGuestAccount() {
  constexpr int PasswordLength = 16;
  PostRegistration("", "", RandomString(PasswordLength), true);
}

void AccountLogin::RedownloadAccountInfo() {
  if (!AccountManager::LoggedIn()) return;
  GetAccountInfo(AccountManager::Username(),
                 {.password = SealedStore().Read("password", ""), .isRefresh = true});
}

void AccountLogin::LogOut() {
  RedownloadAccountInfo();
  PerGame<Tenancy>().number++;
  AccountState& state = AccountState::Current();
  state.loggedInUsername.clear();
  state.currentPunishment.clear();
  state.accountInfo = {};
  SealedStore().Remove("username");
  SealedStore().Remove("password");
  PlayStatistics::SetHighestStreak(0);
  AccountManager::ApplyAccountInfoToGame();
}
