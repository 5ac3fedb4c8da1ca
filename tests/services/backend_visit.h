// Talks to a fresh backend in raw forms, as any program could.
#pragma once
#include <doctest/doctest.h>

#include "backend/account/account_info.h"
#include "backend/backend_protocol.h"
#include "base/digest.h"
#include "base/json.h"
#include "support/local_backend.h"
#include "support/test_game.h"

// Starts a local backend at a fixed time, registers Ada with it, and posts web forms to it for the
// tests. Account requests go through PostAs, which adds name and password, and on to Post, which
// keeps just the body of the reply. The constructor's body already needs backend and password, so
// both have to stay members with initialisers.
struct BackendVisit : TestGame {
  static constexpr std::int64_t Day = 24 * 3600, Start = 21'000 * Day;  // a sale begins then
  LocalBackend backend{{"--time", Text(Start)}};
  const std::string password = Sha256("correct horse");

  BackendVisit() { REQUIRE(Register("Ada").starts_with("Ada%%")); }
  // Counts from Start, not from the last restart: Restart(Day) twice gives the same time twice.
  void Restart(std::int64_t secondsLater) { backend.Start({"--time", Text(Start + secondsLater)}); }

  std::string Post(const std::string& endpoint, WebForm form = {}) const {
    return backend.Ask(endpoint, form).body;
  }
  std::string PostAs(const std::string& name, const std::string& endpoint, WebForm form = {}) const {
    form.insert(form.end(), {{"username", name}, {"password", password}});
    return Post(endpoint, form);
  }
  std::string Register(const std::string& name, WebForm more = {}) const {
    more.insert(more.end(), {{"email", "ada@home.example"}, {"guest", name.empty() ? "True" : "False"}});
    return PostAs(name, "register.php", more);
  }
  AccountInfo Info(const std::string& name = "Ada") const {
    const std::vector<std::string> pieces = Split(PostAs(name, "get_account_info.php"), Separator::Account);
    AccountInfo info;
    // Stops the test here, before pieces[1] is read from a reply that did not split in two.
    REQUIRE(pieces.size() == 2);
    REQUIRE(FromText(pieces[1], info));
    return info;
  }
  std::vector<std::string> StartupFields() const {
    return Split(Post("privacy-policy.php", {{"language", "german"}}), Separator::StartupField);
  }
};

inline bool Mentions(const std::string& text, std::string_view part) {
  return text.find(part) != text.npos;
}
