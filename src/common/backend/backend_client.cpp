/*
 * Posts forms to the backend's endpoints and sorts the answers by their text. All sending ends in
 * Post: PostAgain may go through it twice, and Change adds an id and the login before it calls
 * PostAgain. The other helpers only read an answer and tell whether it was granted, refused or fit
 * to show.
 */
#include "backend/backend_client.h"

#include "backend/account/account_state.h"
#include "base/clock.h"
#include "base/digest.h"
#include "base/log.h"
#include "core/passwords.h"
#include "network/server_addresses.h"

void BackendClient::Post(const Trackable& owner, std::string_view endpoint, WebForm form, Web::Then then) {
  // The endpoint is copied into a string, since the text behind the view may be gone when the
  // answer comes.
  const auto handle = [name = std::string(endpoint), then = std::move(then)](const WebAnswer& answer) {
    if (answer.Failed()) Log::WarnOnce("the backend's ", name, " failed: ", answer.error);
    if (then) then(answer);
  };
  Web::Post(owner, Text(BackendAddress(), BackendFolder, endpoint), std::move(form), handle);
}

void BackendClient::PostAgain(const Trackable& owner, std::string_view endpoint, WebForm form,
                              Web::Then then) {
  constexpr double LongestWait = 5;
  // The second try uses plain Post, so there are two at most: a failure after 2 seconds is sent
  // again, one after 6 goes straight to then. The handler needs its own copy of the form for that,
  // so the form must not be moved into the first call.
  Post(owner, endpoint, form,
       [=, &owner, name = std::string(endpoint), asked = Clock::Unscaled()](const WebAnswer& answer) {
         if (answer.Failed() && Clock::Unscaled() - asked < LongestWait)
           Post(owner, name, form, then);
         else
           then(answer);
       });
}

std::string BackendClient::OwnPasswordHash() {
  return PasswordHash(AccountState::Current().password);
}

WebForm BackendClient::Signed(WebForm fields) {
  fields.insert(fields.begin(),
                {{"username", AccountState::Current().loggedInUsername}, {"password", OwnPasswordHash()}});
  return fields;
}

void BackendClient::Change(const Trackable& owner, std::string_view endpoint, WebForm fields,
                           Web::Then then) {
  // The id is made once, before PostAgain, so both tries carry the same one. A new id for each try
  // would look like two changes.
  fields.emplace_back(ChangeIdField, NewId());
  PostAgain(owner, endpoint, Signed(std::move(fields)), std::move(then));
}

void BackendClient::LogReply(const WebAnswer& answer) {
  constexpr size_t Quoted = 100;
  if (!answer.Failed()) Log::Info("Form upload complete! ", answer.body.substr(0, Quoted));
}

bool BackendClient::IsGranted(const WebAnswer& answer) {
  constexpr std::string_view Refused = "error";
  // Only the first five letters count: "Error: no gold" is refused, while "No error" and an empty
  // body are granted.
  return !answer.Failed() && Lower(answer.body.substr(0, Refused.size())) != Refused;
}

bool BackendClient::HasSpoken(const WebAnswer& answer) {
  const std::string_view reply = Trimmed(answer.body);
  return !answer.Failed() && !reply.empty() && !reply.starts_with('<');
}

std::string BackendClient::WordsFrom(const WebAnswer& answer) {
  return HasSpoken(answer) ? answer.body : "No connection to the server.";
}

bool BackendClient::IsRefused(const WebAnswer& answer) {
  // "error: busy, try again" is not refused for good, but "error, not yet: try again later" is,
  // since it ends with NotYet. A failed answer is never a refusal.
  return !answer.Failed() && !IsGranted(answer) &&
         (answer.body.find(TryAgain) == answer.body.npos || answer.body.ends_with(NotYet));
}
