// An endpoint is a function from a request to the text of its reply, entered where it is written:
//
//   static const bool mailIsEntered = Endpoint::Enter({{"mail_read.php", MailRead, LoggedIn}});
//
// One runs at a time, and what it changes is kept whole or not at all.
#pragma once
#include "backend/backend_protocol.h"
#include "backend_server/form.h"
#include "backend_server/shelf.h"
#include "backend_server/storage.h"
#include "base/clock.h"

struct Request {
  const Form& form;
  std::int64_t now;        // since 1970
  std::string base;        // the address under which the game reached the endpoints
  std::string dataFolder;  // may be none
  Storage& storage;
  const Shelf& shelf;
  double Since(std::int64_t time) const { return Clock::SinceUtc(time, static_cast<double>(now)); }
  bool IsNameForPlayers(const std::string& name) const;  // neither a bad word nor the house's own
  void KeepHighestStreak();                              // of the account and what the form says

  std::optional<Account> account;  // of who has logged in; saved afterwards
  std::string newPasswordHash;
};

// The fields that hold name and password. They are checked before the endpoint runs.
struct Login {
  const char* name = nullptr;
  const char* password = nullptr;
  enum Kind { InGoodStanding, EvenBanned, Optional } kind = InGoodStanding;
};
constexpr Login LoggedIn{"username", "password"}, LoggedInOrBanned{"username", "password", Login::EvenBanned};

struct Endpoint {
  std::string name;
  std::string (*answer)(Request&);
  Login login;
  // Takes a password to keep out of the form. Hashing it
  // is slow, so that is done before it is this one's turn.
  std::string (*newPassword)(const Form&) = nullptr;

  static bool Enter(std::vector<Endpoint> endpoints);
  static const Endpoint* Named(std::string_view name);
};

std::string UtcText(std::int64_t time, const char* format = "%Y-%m-%d %H:%M:%S");
