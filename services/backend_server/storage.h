// All that the backend remembers, in one file of its data folder.
#pragma once
#include <functional>
#include <optional>

#include "backend/account/account_info.h"
#include "backend_server/clans.h"
#include "base/database.h"

struct ResetCode {
  MEMBERS(ResetCode);
  FIELD(std::string, digest);
  FIELD(std::int64_t, sentAt) = 0;
};

struct Account {
  MEMBERS(Account);
  std::string name;
  FIELD(AccountInfo, info);  // all that the game gets to see
  FIELD(std::string, passwordHash);
  FIELD(std::string, email);
  FIELD(bool, isModerator) = false;
  FIELD(std::int64_t, mutedUntil) = 0;
  FIELD(std::vector<ResetCode>, resetCodes);       // for a new password, the latest last
  FIELD(std::vector<std::string>, lastResultIDs);  // of all changes, each with a blank and its reply

  // When each thing that takes time last happened, and what was left of the time before.
  FIELD(std::int64_t, lastMatch) = 0;
  FIELD(double, unreportedSeconds) = 0;
  FIELD(std::int64_t, lastResult) = 0;  // when that match ended, as with the last win
  FIELD(std::int64_t, lastWin) = 0;
  FIELD(std::int64_t, lastAd) = 0;
  FIELD(double, secondsLeftForAds) = 0;
  FIELD(std::int64_t, lastLuckyBox) = 0;
  FIELD(double, secondsLeftForBoxes) = 0;

  // Makes the change, or gives the reply that it got when it was first sent.
  std::string Once(const std::string& id, const std::function<std::string()>& change);
  void Pay(int gold, int credits);
  void Mail(MailMessage message);  // the oldest letters make room
  static constexpr size_t LongestLetter = 4000;
};

// The letter with the code for a new password. It tells name and e-mail address.
std::string LetterPath(const std::string& folder, const Account& account);

// Counters stop short of running over.
void AddTo(int& counter, int amount);

struct Note {
  std::int64_t time;
  std::string sender, text;
};

class Storage {
 public:
  explicit Storage(const std::string& folder);  // in memory where there is none
  static bool IsIn(const std::string& folder);
  // Sound also while a server writes, which no copy of the file itself is.
  static void Copy(const std::string& folder, const std::string& path);

  // For a server that a game has started, whose accounts nobody else looks after. At its end it keeps a copy,
  // and at its start it takes that where the file is damaged.
  static void KeepCopy(const std::string& folder);
  static void Mend(const std::string& folder);

  std::string Id();  // of this set of accounts, at whatever address it is served

  std::optional<Account> Find(const std::string& name);  // in any case of letters
  std::optional<std::string> NameOf(int id);
  std::optional<std::string> PasswordHashOf(const std::string& name);
  void Add(Account& account);         // gives it its id
  void Save(const Account& account);  // refused where a record that is too large would still grow
  void Remove(const Account& account);

  // Each keeps the latest notes of everybody, so that whoever
  // writes without end only drives out what is their own.
  static constexpr std::string_view Journals[] = {"feedback", "ideas", "lobby", "matches", "events", "quits"};
  void Write(const std::string& journal, const Note& note);
  std::vector<Note> Latest(const std::string& journal, int count);  // the oldest of them first
  static constexpr int NotesPerJournal = 10'000;
  std::string writer;  // who writes now: an account, or else an address

  Database database;
  Clans clans{database};
};
