// A forgotten password. The letter with its code is put into DATA/outbox/, for the operator's mail program to
// send or, on a player's own machine, to be read there. Friends often give no address: their operator tells
// them.
#include <algorithm>
#include <filesystem>

#include "backend_server/endpoint.h"
#include "base/digest.h"
#include "base/files.h"
#include "base/text.h"

constexpr int CodeLastsSeconds = 3600, SecondsBetweenLetters = 300;

static void PostLetter(const Request& request, const Account& account, const std::string& code) {
  const std::filesystem::path path = LetterPath(request.dataFolder, account);
  std::filesystem::create_directories(path.parent_path());
  // No link: the host in it would be whatever the asker claimed.
  const std::string letter = Text(
      "To: ", account.email, "\nSubject: A new password for VoltDroids\n\nTo choose a new password for ",
      account.name, ", open the page reset.html that the game named, within an hour.\n\nCode: ", code, "\n");
  if (!WriteFile(path, {letter})) throw std::runtime_error("can't write " + path.string());
}

// Each letter keeps its word, since anybody may ask for the next.
static std::optional<Account> WithValidCodes(const Request& request) {
  std::optional<Account> account = request.storage.Find(request.form.Text("username"));
  if (account)
    std::erase_if(account->resetCodes,
                  [&](const ResetCode& code) { return request.Since(code.sentAt) > CodeLastsSeconds; });
  return account;
}

static std::string RequestPasswordReset(Request& request) {
  if (request.dataFolder.empty()) throw Refusal{"this server does not write letters"};
  std::optional<Account> account = WithValidCodes(request);
  if (account && !account->info.guestAccount &&
      (account->resetCodes.empty() ||
       request.Since(account->resetCodes.back().sentAt) >= SecondsBetweenLetters)) {
    const std::string code = NewId();
    account->resetCodes.push_back({Sha256(code), request.now});
    request.storage.Save(*account);
    PostLetter(request, *account, code);
  }
  return Text("If that account exists, a code is in the server's outbox. Enter it at ", request.base,
              "reset.html");
}

static std::string ResetPassword(Request& request) {
  std::optional<Account> account = WithValidCodes(request);
  const std::string digest = Sha256(Trimmed(request.form.Text("code")));
  if (!account || !std::ranges::count(account->resetCodes, digest, &ResetCode::digest))
    throw Refusal{"that code is not valid"};
  account->resetCodes.clear();
  account->passwordHash = request.newPasswordHash;
  request.storage.Save(*account);
  return "Your password is changed.";
}

// A browser sends it as typed, the game as its digest.
static std::string TypedPassword(const Form& form) {
  constexpr size_t Shortest = 8;
  const std::string password = form.Text("password");
  if (password.size() < Shortest) throw Refusal{"Password must be at least 8 characters long"};
  return Sha256(password);
}

static const bool passwordResetIsEntered = Endpoint::Enter({
    {"requestpasswordreset.php", RequestPasswordReset},
    {"reset_password.php", ResetPassword, {}, TypedPassword},
});
