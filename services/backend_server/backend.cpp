#include "backend_server/backend.h"

#include "backend/backend_protocol.h"
#include "backend_server/passwords.h"
#include "backend_server/wares.h"
#include "base/clock.h"
#include "base/log.h"

static const Reply NotFound{"error: not found", 404};
static const Refusal WrongLogin{"username and password do not match"};

Backend::Backend(const std::string& dataFolder, std::int64_t secondsAhead)
    : dataFolder(dataFolder), secondsAhead(secondsAhead), shelf(dataFolder), storage(dataFolder) {
  TuneCatalogue(shelf);
}

Reply Backend::Answer(const std::string& origin, std::string_view path, std::string_view encodedForm) {
  if (!path.starts_with(BackendFolder)) return NotFound;
  const std::string name(path.substr(BackendFolder.size()));
  const Endpoint* endpoint = Endpoint::Named(name);
  if (!endpoint) return ServeFile(name);
  try {
    return {Run(*endpoint, Form(encodedForm), Text(origin, BackendFolder))};
  } catch (const Refusal& refusal) {
    Complain(Text(name, " refused: ", refusal.reason));
    return {"error: " + refusal.reason};
  } catch (const std::exception& failure) {
    Complain(Text(name, " failed: ", failure.what()));
    return {"error: the server could not do that", 500};
  }
}

void Backend::Complain(const std::string& line) {
  const std::lock_guard guard(lock);
  Log::WarnOnce(line);
}

// Checking is slow, and others are served meanwhile.
std::optional<std::string> Backend::CheckedHash(const Login& login, const Form& form) {
  if (!login.name || (login.kind == Login::Optional && !form.Has(login.name))) return std::nullopt;
  std::unique_lock guard(lock);
  const std::optional<Account> account = storage.Find(form.Text(login.name));
  guard.unlock();
  if (!account || !Matches(account->passwordHash, form.Text(login.password))) throw WrongLogin;
  return account->passwordHash;
}

std::string Backend::Run(const Endpoint& endpoint, const Form& form, const std::string& base) {
  Request request{form, static_cast<std::int64_t>(Clock::Utc()) + secondsAhead, base, dataFolder, storage,
                  shelf};
  const std::optional<std::string> checkedHash = CheckedHash(endpoint.login, form);
  if (endpoint.newPassword) request.newPasswordHash = SlowHash(endpoint.newPassword(form));

  const std::lock_guard guard(lock);
  Database::Transaction transaction(storage.database);
  if (checkedHash) {
    request.account = storage.Find(form.Text(endpoint.login.name));
    if (!request.account || request.account->passwordHash != checkedHash) throw WrongLogin;
    if (!request.account->info.banReason.empty() && endpoint.login.kind != Login::EvenBanned)
      throw Refusal{"this is not open to a banned account"};
  }
  std::string reply = endpoint.answer(request);
  if (request.account) storage.Save(*request.account);
  transaction.Commit();
  return reply;
}

// Language files, and the pages and pictures that the start-up record names.
Reply Backend::ServeFile(const std::string& name) const {
  struct Kind {
    std::string_view prefix, ending, shelfPrefix, shelfEnding, contentType;
  };
  constexpr Kind Kinds[] = {
      {"Languages/", ".txt", "languages/", "Translation.txt", "text/plain; charset=utf-8"},
      {"", ".html", "backend/", ".html", "text/html; charset=utf-8"},
      {"", ".png", "backend/", ".png", "image/png"},
      {"", ".jpg", "backend/", ".jpg", "image/jpeg"}};
  for (const Kind& kind : Kinds) {
    if (!name.starts_with(kind.prefix) || !name.ends_with(kind.ending)) continue;
    const std::string stem =
        name.substr(kind.prefix.size(), name.size() - kind.prefix.size() - kind.ending.size());
    if (!Shelf::IsPlainName(stem)) break;
    if (auto bytes = shelf.File(Text(kind.shelfPrefix, stem, kind.shelfEnding)))
      return {std::move(*bytes), 200, std::string(kind.contentType)};
  }
  return NotFound;
}
