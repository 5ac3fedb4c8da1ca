// Logging in and out, and fetching the account's record. Name and password are remembered, sealed, once the
// backend has accepted them, for that backend alone.
#pragma once
#include <string>

#include "base/event.h"

struct LoginResult {
  bool success;
  std::string text;  // "Success!", or what went wrong
  bool wasRegister;
  int attempt;  // as it was numbered when it began; 0 for a refresh
};

class AccountLogin {
 public:
  // As at the last run. As a new guest where nobody was logged in, and after the backend has refused who was.
  static int LogInAsRemembered();
  static int TryGetAccountInfo(const std::string& username, const std::string& password);
  // The guest that the player is becomes this account, and keeps everything.
  static int TryRegister(const std::string& username, const std::string& email, const std::string& password);
  static void RedownloadAccountInfo();  // also reports kills, deaths and time played
  // For players whom the backend knows by a token of another service. Ours knows none.
  static void DownloadAccountInfo(const std::string& idToken);
  // At once; what was played so far still goes to the account. Who else was logged in here is still known,
  // such as a guest, whose password nobody but the game has.
  static void LogOut();

  static inline Event<const LoginResult&> finished;  // of all of these but logging out
};
