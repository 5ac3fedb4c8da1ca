// Registering, logging in, and what the game saves with an account.
#include "backend/backend_protocol.h"
#include "backend/backend_rules.h"
#include "backend_server/endpoint.h"
#include "base/random.h"
#include "base/text.h"
#include "core/bad_words.h"

// With the server's time, by which the game understands the others.
static std::string AccountReply(const Request& request) {
  Json record = WriteJson(request.account->info);
  record.Set("time", request.now);
  return Text(request.account->name, Separator::Account, DumpWithout("%", record));
}

// Kills, deaths and time come here only from who shares them, so they are counted by the matches' results.
static std::string GetAccountInfo(Request& request) {
  request.KeepHighestStreak();
  return AccountReply(request);
}

// Names stand in replies between separators, in rich text, and at the start of a reply, where "error" counts.
static void CheckName(const Request& request, const std::string& name) {
  const auto isAllowed = [](unsigned char letter) {
    return std::isalnum(letter) || letter == '_' || letter == '-';
  };
  if (name.size() < 3 || name.size() > 16 || !std::ranges::all_of(name, isAllowed))
    throw Refusal{"a username has 3 to 16 letters, digits, - or _"};
  if (Lower(name).starts_with("error") || Lower(name).starts_with("guest") || !request.IsNameForPlayers(name))
    throw Refusal{"that username is not allowed"};
}

// Nobody could tell the two apart, and one would be muted and banned for what the other writes.
static bool HasTwin(Request& request, const std::string& name) {
  const std::u32string seen = AtFirstSight(name);
  const auto named = request.storage.database.Run(
      "SELECT name FROM accounts WHERE length(name) = length(?) AND name NOT LIKE 'guest%'", {name});
  return std::ranges::any_of(named,
                             [&](const Database::Row& row) { return AtFirstSight(row.Text(0)) == seen; });
}

static void CheckEmail(const std::string& email) {
  const size_t at = email.find('@');
  const bool isOneWord = OneLine(email).find_first_of(" ,<>") == email.npos;
  if (!email.empty() && (at == email.npos || at == 0 || email.ends_with('@') || !isOneWord))
    throw Refusal{"that is not an e-mail address"};
}

static std::string FreeGuestName(Storage& storage) {
  for (int below = 100'000;; below = std::min(below * 2, 1'000'000'000))
    if (std::string name = Text("Guest", Chance().Whole(1000, below)); !storage.Find(name)) return name;
}

static Account NewAccount(Request& request, std::string name) {
  const auto house = request.shelf.Read<HouseRules>("backend/House");
  Account account{.name = std::move(name)};
  account.info.madeAt = account.lastMatch = request.now;
  account.unreportedSeconds =
      request.shelf.Read<ExperienceRules>("backend/Experience").plausible.secondsBeforeAccount;
  account.info.gold = house.newGold;
  account.info.credits = house.newCredits;
  if (!house.welcomeMail.empty()) {
    account.Mail({request.now, house.name, house.welcomeMail});
    account.info.newMail = 1;
  }
  request.storage.Add(account);
  return account;
}

// A guest who registers keeps everything. Its name is there for all to see, so its password is asked for too.
static std::string Register(Request& request) {
  const bool isGuest = request.form.Flag("guest");
  const std::string name = isGuest ? FreeGuestName(request.storage) : request.form.Text("username");
  const std::string email(Trimmed(request.form.Text("email")));
  if (!isGuest) CheckName(request, name);
  CheckEmail(email);
  if (!isGuest && HasTwin(request, name)) throw Refusal{"that username is taken"};
  if (request.account && (isGuest || !request.account->info.guestAccount))
    throw Refusal{"only a guest's account can become a named one"};

  if (!request.account) request.account = NewAccount(request, name);
  Account& account = *request.account;
  for (MailMessage& mail : account.info.messages)
    if (mail.sender == account.name) mail.sender = name;
  account.name = name;
  account.email = email;
  account.passwordHash = request.newPasswordHash;
  account.info.guestAccount = isGuest;
  return AccountReply(request);
}

static std::string DigestedPassword(const Form& form) {
  constexpr size_t DigestLength = 64;
  std::string password = form.Text("password");
  if (password.size() != DigestLength) throw Refusal{"the password is not in the form that the game sends"};
  return password;
}

static std::string SaveHud(Request& request) {
  request.account->info.hudCustomization = request.form.Text("hud", 8 << 10);
  return Success;
}

static std::string SaveAccessories(Request& request) {
  constexpr size_t MostBodies = 100;
  std::vector<std::string> bodies =
      FilledParts(request.form.Text("accessories", 32 << 10), Separator::SavedBody);
  if (bodies.size() > MostBodies) throw Refusal{"there are not so many bodies"};
  request.account->info.savedAccessories = std::move(bodies);
  return Success;
}

// There is no provider of identities whose tokens this backend could check.
static std::string UpdateAccount(Request&) {
  return "new_account";
}

// Lets a game tell apart the servers that take turns at one address, before it logs in.
static std::string GetBackendID(Request& request) {
  const std::string name = request.form.Text("username");
  const bool isKnown = !name.empty() && request.storage.Find(name);
  return Text(request.storage.Id(), Separator::Piece, isKnown ? "1" : "0");
}

static const bool accountsAreEntered = Endpoint::Enter({
    {"get_backend_id.php", GetBackendID},
    {"get_account_info.php", GetAccountInfo, LoggedInOrBanned},
    {"register.php",
     Register,
     {"guestAccountUsername", "guestAccountPassword", Login::Optional},
     DigestedPassword},
    {"save_hud.php", SaveHud, LoggedIn},
    {"save_accessories.php", SaveAccessories, LoggedIn},
    {"update_account.php", UpdateAccount},
});
