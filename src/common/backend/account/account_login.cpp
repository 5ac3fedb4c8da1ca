#include "backend/account/account_login.h"

#include "backend/account/account_manager.h"
#include "backend/account/account_requests.h"
#include "backend/account/play_statistics.h"
#include "backend/backend_client.h"
#include "backend/backend_protocol.h"
#include "backend/known_backend.h"
#include "base/clock.h"
#include "base/json.h"
#include "base/log.h"
#include "base/store.h"
#include "core/passwords.h"
#include "objects/per_game.h"

namespace {
struct Login {
  std::string username, password;
  auto operator<=>(const Login&) const = default;
};

struct Attempts {
  int last = 0;
  int automatic = 0;        // that is under way
  int inForce = 0;          // the one that logged in who is logged in, or the logging out
  int latestRecord = 0;     // the request that brought the record in force
  std::set<Login> refused;  // as remembered, but not by the backend
  // A registration that waits to hear who the player is, if the backend has said so.
  std::function<void(const WebAnswer&, bool isAnswered)> afterAutomatic;
};

enum class LoginKind {
  Typed,
  Remembered,
  NewGuest,  // since the backend has let in none that is remembered
  NewName,   // for the guest who plays
  Refresh    // of the record
};

struct Attempt {
  LoginKind kind{};
  Login login;  // a guest's name is the backend's choice
  int number = ++PerGame<Attempts>().last;
  int refreshed = PerGame<Attempts>().inForce;  // by a refresh

  // A late reply may bring back neither who was logged in before, nor what they had before a purchase.
  bool IsOutdated() const {
    const Attempts& attempts = PerGame<Attempts>();
    return kind == LoginKind::Refresh ? refreshed != attempts.inForce || number < attempts.latestRecord
                                      : number < attempts.inForce;
  }
};

struct AccountReply {
  std::string username;
  Json record;
};
}  // namespace

constexpr std::string_view NothingNew = "new_account";
// Older games kept one login for all backends.
constexpr std::string_view OldNameKey = "username", OldPasswordKey = "password";

// The first to be tried, and those to fall back on: a backend that refuses an account today, since it was
// started on the wrong folder, may know it again tomorrow, and nobody but the game knows a guest's password.
constexpr const char *LastLoginKey = "login", *OtherLoginsKey = "otherLogins";

static std::vector<Login> LoginsIn(const char* key) {
  std::vector<Login> logins;
  const auto words = SealedStore().Read<std::vector<std::string>>(KnownBackend::Key(key), {});
  for (size_t i = 0; i + 1 < words.size(); i += 2) logins.push_back({words[i], words[i + 1]});
  return logins;
}

static std::vector<Login> RememberedLogins() {
  std::vector<Login> logins = LoginsIn(LastLoginKey);
  std::ranges::copy(LoginsIn(OtherLoginsKey), std::back_inserter(logins));
  return logins;
}

static void Keep(const char* key, std::span<const Login> logins) {
  std::vector<Value> words;
  for (const Login& known : logins) words.insert(words.end(), {known.username, known.password});
  SealedStore().Write(KnownBackend::Key(key), words);
}

// Who logs in has no other password any more. As long as the backend may refuse that, the old one is kept.
static void Remember(const Login& login, bool isFirst) {
  std::vector<Login> logins = RememberedLogins();
  std::erase_if(logins, [&](const Login& known) {
    return known == login || (isFirst && IsNamed(known.username, login.username));
  });
  logins.insert(isFirst ? logins.begin() : logins.end(), login);
  Keep(OtherLoginsKey, std::span(logins).subspan(1));  // before, so that a kill loses none
  Keep(LastLoginKey, std::span(logins).first(1));
  if (!isFirst || !IsNamed(SealedStore().Read(OldNameKey, ""), login.username)) return;
  SealedStore().Remove(OldNameKey);
  SealedStore().Remove(OldPasswordKey);
}

static void Forget(const Login& login) {
  for (const char* key : {LastLoginKey, OtherLoginsKey}) {
    std::vector<Login> logins = LoginsIn(key);
    if (std::erase(logins, login) > 0) Keep(key, logins);
  }
}

static std::optional<Login> NextRemembered() {
  for (const Login& login : RememberedLogins())
    if (!PerGame<Attempts>().refused.contains(login)) return login;
  return std::nullopt;
}

static std::optional<AccountReply> AccountIn(const std::string& reply, const Attempt& attempt) {
  const std::vector<std::string> pieces = Split(reply, Separator::Account);
  if (pieces.size() < 2 || pieces[0].empty()) return std::nullopt;
  const std::string& wanted = attempt.login.username;
  if (!wanted.empty() && !IsNamed(pieces[0], wanted)) return std::nullopt;
  Json record = Json::Parse(pieces[1]).value_or(Json());
  return record.IsObject() ? std::optional(AccountReply{pieces[0], std::move(record)}) : std::nullopt;
}

static void Take(const AccountReply& reply) {
  AccountState& state = AccountState::Current();
  state.loggedInUsername = reply.username;
  JsonNotes ignored;
  ReadJson(reply.record, state.accountInfo, ignored);
  // These are by the backend's clock, and this machine's may be hours off.
  AccountInfo& info = state.accountInfo;
  if (const double time = reply.record["time"].AsNumber(); time > 0)
    for (std::int64_t* moment : {&info.xpMultiplierEndTime, &info.lastAd, &info.lastLuckyBox})
      *moment += static_cast<std::int64_t>(std::floor(Clock::Utc() - time));
}

static void Adopt(const AccountReply& reply, const Attempt& attempt) {
  const bool wasLoggedIn = AccountManager::LoggedIn();
  Take(reply);
  AccountState::Current().password = attempt.login.password;
  PerGame<Attempts>().latestRecord = attempt.number;
  if (attempt.kind == LoginKind::Refresh) return;
  PerGame<Attempts>().inForce = attempt.number;
  const std::vector<Login> last = LoginsIn(LastLoginKey);
  // Who is that guest already has been told, and may just be registering.
  const bool isGuestInstead = !wasLoggedIn && attempt.kind != LoginKind::Typed &&
                              AccountManager::Info().guestAccount && !last.empty() &&
                              PerGame<Attempts>().refused.contains(last[0]);
  AccountState::Current().refusedUsername = isGuestInstead ? last[0].username : "";
  Remember({reply.username, attempt.login.password}, attempt.kind != LoginKind::NewGuest || last.empty());
}

static void TryRemembered(Attempt attempt);

// Says whether the backend has taken the request.
static bool Conclude(const WebAnswer& answer, const Attempt& attempt) {
  Attempts& attempts = PerGame<Attempts>();
  const bool isRefused = BackendClient::IsRefused(answer);
  if (isRefused && attempt.kind == LoginKind::Remembered) {
    attempts.refused.insert(attempt.login);
    if (!attempt.IsOutdated()) {
      TryRemembered(attempt);
      return false;
    }
  }
  std::function<void(const WebAnswer&, bool)> next;
  if (attempt.number == attempts.automatic) {
    attempts.automatic = 0;
    next = std::exchange(attempts.afterAutomatic, {});
  }
  const bool isGranted = BackendClient::IsGranted(answer);
  const std::optional<AccountReply> reply = isGranted ? AccountIn(answer.body, attempt) : std::nullopt;
  const bool success = reply || (isGranted && answer.body == NothingNew);
  if (attempt.IsOutdated()) return success;
  const std::string text = success ? "Success!" : BackendClient::WordsFrom(answer);
  if (isGranted && !success)
    Log::Warning("dropped a reply of ", answer.body.size(), " bytes that is not that account");
  const bool isNewName = attempt.kind == LoginKind::NewName;
  if (isNewName && isRefused) Forget(attempt.login);
  if (reply) Adopt(*reply, attempt);
  if (success) AccountManager::ApplyAccountInfoToGame();
  if (success) AccountRequests::SendUnconfirmed();
  const bool isNewAccount = isNewName || attempt.kind == LoginKind::NewGuest;
  const int numberToTell = attempt.kind == LoginKind::Refresh ? 0 : attempt.number;
  AccountLogin::finished.Raise({success, text, isNewAccount, numberToTell});
  if (next) next(answer, success || isRefused);
  if (isNewName && !success && !isRefused)
    AccountLogin::LogInAsRemembered();  // as the guest, or as who that has become
  return success;
}

// Until the backend has said who plays, nobody knows whose the figures are.
static void GetAccountInfo(const Attempt& attempt) {
  const SentStatistics sent = attempt.kind == LoginKind::Refresh ? PlayStatistics::SendCounters()
                                                                 : SentStatistics{{{"timeplayed", "0"}}};
  WebForm form{{"username", attempt.login.username}, {"password", PasswordHash(attempt.login.password)}};
  form.insert(form.end(), sent.fields.begin(), sent.fields.end());
  AccountState& state = AccountState::Current();
  state.downloadsUnderWay++;
  BackendClient::PostAgain(state, "get_account_info.php", form,
                           [&state, sent, attempt, player = state.accountInfo.id](const WebAnswer& answer) {
                             state.downloadsUnderWay--;
                             // What one player did is not for the account of the next.
                             sent.Settle(Conclude(answer, attempt) || state.accountInfo.id != player);
                           });
}

static void PostRegistration(const Attempt& attempt, const std::string& email, bool isGuest) {
  const Login& login = attempt.login;
  WebForm form{{"username", login.username},
               {"email", email},
               {"password", PasswordHash(login.password)},
               {"guest", TrueOrFalse(isGuest)}};
  if (!isGuest && AccountManager::LoggedIn() && AccountManager::Info().guestAccount) {
    form.push_back({"guestAccountUsername", AccountManager::Username()});
    form.push_back({"guestAccountPassword", BackendClient::OwnPasswordHash()});
  }
  if (!isGuest) Remember(login, false);  // the game may end before the answer comes
  BackendClient::Post(AccountState::Current(), "register.php", form,
                      [attempt](const WebAnswer& answer) { Conclude(answer, attempt); });
}

static void RegisterNewGuestAccount(Attempt attempt) {
  constexpr int PasswordLength = 16;
  attempt.kind = LoginKind::NewGuest;
  attempt.login = {"", RandomString(PasswordLength)};
  PostRegistration(attempt, "", true);
}

// The login that an older game left goes only to a backend that has an account of that name.
static void LogInAsOlderGame(Attempt attempt) {
  attempt.login = {SealedStore().Read(OldNameKey, ""), SealedStore().Read(OldPasswordKey, "")};
  if (attempt.login.username.empty() || PerGame<Attempts>().refused.contains(attempt.login))
    return RegisterNewGuestAccount(attempt);
  KnownBackend::AskFor(attempt.login.username, [attempt](const WebAnswer& answer, bool hasAccount) {
    if (answer.Failed()) {
      Conclude(answer, attempt);
    } else if (hasAccount) {
      GetAccountInfo(attempt);
    } else {
      RegisterNewGuestAccount(attempt);
    }
  });
}

static void TryRemembered(Attempt attempt) {
  const std::optional<Login> login = NextRemembered();
  if (!login) return LogInAsOlderGame(attempt);
  attempt.login = *login;
  GetAccountInfo(attempt);
}

// Does it once it is clear which backend is there.
static int Begin(const Attempt& attempt, const std::function<void()>& work) {
  KnownBackend::Meet([=](const WebAnswer& answer) {
    if (answer.Failed())
      Conclude(answer, attempt);
    else
      work();
  });
  return attempt.number;
}

int AccountLogin::LogInAsRemembered() {
  int& automatic = PerGame<Attempts>().automatic;
  if (automatic != 0) return automatic;
  const Attempt attempt{LoginKind::Remembered};
  automatic = attempt.number;
  return Begin(attempt, [attempt] { TryRemembered(attempt); });
}

int AccountLogin::TryGetAccountInfo(const std::string& username, const std::string& password) {
  const Attempt attempt{LoginKind::Typed, {username, password}};
  return Begin(attempt, [=] { GetAccountInfo(attempt); });
}

// It takes the guest that the player is, so the backend has to say first who that is: the login may still be
// under way, or an earlier registration have come through without an answer.
int AccountLogin::TryRegister(const std::string& username, const std::string& email,
                              const std::string& password) {
  LogInAsRemembered();
  const Attempt attempt{LoginKind::NewName, {username, password}};
  PerGame<Attempts>().afterAutomatic = [=](const WebAnswer& answer, bool isAnswered) {
    if (!isAnswered)
      finished.Raise({false, BackendClient::TextOf(answer), true, attempt.number});
    else if (!AccountManager::LoggedIn() || AccountManager::Info().guestAccount)
      PostRegistration(attempt, email, false);
    else if (IsNamed(AccountManager::Username(), attempt.login.username))
      finished.Raise({true, "Success!", true, attempt.number});
    else
      finished.Raise(
          {false, "error: you are logged in. Log out to register another account", true, attempt.number});
  };
  return attempt.number;
}

void AccountLogin::RedownloadAccountInfo() {
  if (!AccountManager::LoggedIn()) return;
  GetAccountInfo({LoginKind::Refresh, {AccountManager::Username(), AccountState::Current().password}});
}

void AccountLogin::DownloadAccountInfo(const std::string& idToken) {
  BackendClient::Post(AccountState::Current(), "update_account.php", {{"id_token", idToken}},
                      [attempt = Attempt()](const WebAnswer& answer) {
                        if (!BackendClient::IsGranted(answer)) return;
                        if (const auto reply = AccountIn(answer.body, attempt)) Take(*reply);
                      });
}

void AccountLogin::LogOut() {
  RedownloadAccountInfo();
  Attempts& attempts = PerGame<Attempts>();
  attempts.inForce = ++attempts.last;
  attempts.automatic = 0;
  attempts.afterAutomatic = {};
  AccountState& state = AccountState::Current();
  Forget({state.loggedInUsername, state.password});
  state.loggedInUsername.clear();
  state.password.clear();
  state.currentPunishment.clear();
  AccountManager::ResetAccountInfo();
  AccountManager::ApplyAccountInfoToGame();
}
