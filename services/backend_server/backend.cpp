/*
 * Turns a path and a form into a Reply. Answer bills the caller's network, which may first sleep
 * off its debt, then lets Run call the endpoint of that name, or looks for a file. Run does the
 * slow work with passwords before it takes the lock for the storage, and therefore looks at the
 * account once more under it. Whatever is thrown on the way ends in Answer as an error reply.
 */
#include "backend_server/backend.h"

#include <thread>

#include "backend/backend_protocol.h"
#include "backend_server/passwords.h"
#include "backend_server/wares.h"
#include "base/clock.h"
#include "base/log.h"
#include "base/text.h"

static const Reply NotFound{"error: not found", 404};
static const Refusal WrongLogin{"username and password do not match"};

constexpr double SecondsPerHour = 3600;
// Of a processor. Hashing a password takes long; all else an account needs is hundreds of requests a second.
constexpr double SecondsAtOnce = 2, SecondsAtOnceForAccount = 0.05;

namespace {
// Measures what somebody's request costs. Whoever is in debt waits before the next one.
class Bill {
 public:
  Bill(Allowance& work, std::string payer) : work(work), payer(std::move(payer)) {
    // The sleep comes before the clock is read. The parameter has been moved from, so only
    // this->payer still holds the name. With 0.5 seconds back each second, a debt of 1 second
    // means a wait of 2.
    std::this_thread::sleep_for(std::chrono::duration<double>(work.SecondsInDebt(this->payer)));
    begun = ProcessorSeconds();
  }
  // Runs when the request ends by an exception too, so failures are paid for as well.
  ~Bill() { work.Charge(payer, ProcessorSeconds() - begun); }
  Bill(const Bill&) = delete;

 private:
  Allowance& work;
  const std::string payer;
  double begun;

  static double ProcessorSeconds() {
    timespec time;
    // Counts this thread alone, and only while it runs: sleeping or waiting for a mutex costs
    // nothing. A Bill must therefore end on the thread that began it.
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
  }
};
}  // namespace

// At 50 percent, a network gets back 0.5 processor seconds each second and an account 0.1. The two
// limits by count fill up again within an hour.
Backend::Backend(const std::string& dataFolder, std::int64_t secondsAhead, const Limits& limits)
    : dataFolder(dataFolder),
      secondsAhead(secondsAhead),
      shelf(dataFolder),
      work(SecondsAtOnce, limits.percentOfTime / 100.),
      workForAccount(SecondsAtOnceForAccount, limits.percentOfTime / 500.),
      newPasswords(limits.newAccounts, limits.newAccounts / SecondsPerHour),
      wrongPasswords(limits.wrongPasswords, limits.wrongPasswords / SecondsPerHour),
      storage(dataFolder) {
  shelf.TakeFiles();
}

Reply Backend::Answer(const Caller& caller, std::string_view path, std::string_view encodedForm) {
  if (!path.starts_with(BackendFolder)) return NotFound;
  const std::string name(path.substr(BackendFolder.size()));
  // Stands before the lookup, so files and unknown names are billed like endpoints.
  const Bill bill(work, caller.network);
  try {
    const Endpoint* endpoint = Endpoint::Named(name);
    return endpoint ? Reply{Run(*endpoint, Form(encodedForm), caller)} : ServeFile(name);
  } catch (const Refusal& refusal) {
    Log::WarnOnce(name, " refused: ", refusal.reason);
    // A refusal keeps status 200, and the caller knows it by "error: ". For other failures the
    // cause goes to the log only.
    return {"error: " + refusal.reason};
  } catch (const std::exception& failure) {
    Log::WarnOnce(name, " failed: ", failure.what());
    return {"error: the server could not do that", 500};
  }
}

// Guessing at one account is stopped before the address is, and from many addresses at last too. Once half of
// those guesses are used up, each address has fewer, so that one is left for the owner.
void Backend::CheckSlowly(const std::string& hash, const std::string& name, const std::string& password,
                          const Caller& caller) {
  // Stays 1 until half of the name's allowance is used. At three quarters it is 0.5 / 0.25 = 2,
  // and the 0.01 keeps it from passing 50.
  const double scarcity = std::max(1., 0.5 / std::max(0.01, 1 - wrongPasswords.PartUsed(name)));
  // With a limit of 20, a network has 20 wrong guesses in all, but 4 at one account, or 2 once
  // scarcity is 2. An account bears 200 from everywhere.
  const std::pair<std::string, double> shares[] = {
      {caller.network, 1}, {Text(caller.network, ' ', name), 5 * scarcity}, {name, 0.1}};
  // Taken before the password is looked at, so that guesses made side by side count against each
  // other.
  for (const auto& [who, share] : shares)
    if (!wrongPasswords.Take(who, share)) {
      Log::WarnOnce("too many wrong passwords from ", caller.network);
      throw Refusal{"too many wrong passwords, so this one was not looked at: try again later"};
    }
  // Only one slow check runs for a network at a time. Whoever is refused above does not queue
  // here.
  const Allowance::Turn turn(wrongPasswords, caller.network);
  if (!Matches(hash, password)) throw WrongLogin;
  // Reached only by a right password, which gets its shares back.
  for (const auto& [who, share] : shares) wrongPasswords.Charge(who, -share);
}

// Checking is slow, and others are served meanwhile.
std::optional<std::string> Backend::CheckedHash(const Login& login, const Form& form, const Caller& caller) {
  // No hash means that nobody logs in: the endpoint asks for no login, or for an optional one that
  // the form leaves out.
  if (!login.name || (login.kind == Login::Optional && !form.Has(login.name))) return std::nullopt;
  const std::string name = Lower(form.Text(login.name)), password = form.Text(login.password);
  std::unique_lock guard(lock);
  const std::optional<std::string> hash = storage.PasswordHashOf(name);
  guard.unlock();
  if (!hash) throw WrongLogin;
  // A password for which HasMatched holds takes no share of wrongPasswords and waits for no turn.
  if (!HasMatched(*hash, password)) CheckSlowly(*hash, name, password, caller);
  return hash;
}

std::string Backend::HashOfNewPassword(const std::string& password, const std::string& payer) {
  if (!newPasswords.Take(payer)) {
    Log::WarnOnce("too many new accounts from ", payer);
    throw Refusal{"too many new accounts from your address: try again later"};
  }
  // Like the checks, hashing goes one at a time for each payer, and after the allowance has been
  // taken.
  const Allowance::Turn turn(newPasswords, payer);
  return SlowHash(password);
}

std::string Backend::Run(const Endpoint& endpoint, const Form& form, const Caller& caller) {
  Request request{form,
                  static_cast<std::int64_t>(Clock::Utc()) + secondsAhead,
                  Text(caller.origin, BackendFolder),
                  dataFolder,
                  storage,
                  shelf};
  const std::optional<std::string> checkedHash = CheckedHash(endpoint.login, form, caller);
  const std::string payer = checkedHash ? Lower(form.Text(endpoint.login.name)) : caller.network;
  // The endpoint's newPassword runs first and may throw, so a malformed password does not use up a
  // new account.
  if (endpoint.newPassword) request.newPasswordHash = HashOfNewPassword(endpoint.newPassword(form), payer);
  std::optional<Bill> bill;
  // May sleep, and so comes before the turn and the lock. The time from here on is charged to the
  // account as well as to the network.
  if (checkedHash) bill.emplace(workForAccount, payer);

  // All that one address asks at once waits for its own turn, so that another's request is the next but one.
  const Allowance::Turn turn(work, caller.network);
  // Taken after the turn: the other way round, a request waiting for its turn would keep everybody
  // from the storage.
  const std::lock_guard guard(lock);
  Database::Transaction transaction(storage.database);
  if (checkedHash) {
    request.account = storage.Find(form.Text(endpoint.login.name));
    // The lock was free during the check, so the account may be gone or have another password by
    // now.
    if (!request.account || request.account->passwordHash != checkedHash) throw WrongLogin;
    // Holds for an Optional login too, so a banned guest can't register under a new name.
    if (!request.account->info.banReason.empty() && endpoint.login.kind != Login::EvenBanned)
      throw Refusal{"this is not open to a banned account"};
  }
  storage.writer = request.account ? Text(request.account->info.id) : Sha256(Text(secret, caller.network));
  const auto answer = [&] { return endpoint.answer(request); };
  std::string reply = request.account ? request.account->Once(form.Text(ChangeIdField), answer) : answer();
  // The endpoint may have set the account itself, as Register does. A refusal thrown before this
  // skips both Save and Commit.
  if (request.account) storage.Save(*request.account);
  transaction.Commit();
  return reply;
}

// Language files, and the pages and pictures that the start-up record names.
Reply Backend::ServeFile(const std::string& name) const {
  struct Kind {
    std::string_view prefix, ending, shelfPrefix, shelfEnding, contentType;
  };
  // "Languages/German.txt" is read from "languages/GermanTranslation.txt", and "map.png" from
  // "backend/map.png".
  constexpr Kind Kinds[] = {
      {"Languages/", ".txt", "languages/", "Translation.txt", "text/plain; charset=utf-8"},
      {"", ".html", "backend/", ".html", "text/html; charset=utf-8"},
      {"", ".png", "backend/", ".png", "image/png"},
      {"", ".blocks", "backend/", ".blocks", "application/octet-stream"},
      {"", ".jpg", "backend/", ".jpg", "image/jpeg"}};
  for (const Kind& kind : Kinds) {
    if (!name.starts_with(kind.prefix) || !name.ends_with(kind.ending)) continue;
    // Prefix and ending can't overlap, so the length is never below 0. "Languages/.txt" gives an
    // empty stem.
    const std::string stem =
        name.substr(kind.prefix.size(), name.size() - kind.prefix.size() - kind.ending.size());
    // The stem becomes part of a path on the shelf, so it must pass this before File sees it.
    if (!Shelf::IsPlainName(stem)) break;
    if (auto bytes = shelf.File(Text(kind.shelfPrefix, stem, kind.shelfEnding)))
      return {std::move(*bytes), 200, std::string(kind.contentType)};
  }
  return NotFound;
}
