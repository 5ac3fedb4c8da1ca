#include "backend_server/storage.h"

#include "base/json.h"

// Ranked points and experience stand beside the record as well, for the leaderboard to sort by.
constexpr Database::Sql Tables = R"(
  CREATE TABLE IF NOT EXISTS accounts (id INTEGER PRIMARY KEY AUTOINCREMENT, name TEXT UNIQUE COLLATE NOCASE,
                                       rankedPoints REAL, xp INTEGER, record TEXT);
  CREATE INDEX IF NOT EXISTS leaders ON accounts (rankedPoints DESC, xp DESC);
  CREATE TABLE IF NOT EXISTS notes (journal TEXT, number INTEGER, time INTEGER, sender TEXT, text TEXT,
                                    PRIMARY KEY (journal, number));
  CREATE TABLE IF NOT EXISTS changedTuning (name TEXT PRIMARY KEY);
)";

void AddTo(int& counter, int amount) {
  constexpr std::int64_t Most = 2'000'000'000;
  counter = static_cast<int>(std::min(std::int64_t{counter} + amount, Most));
}

void Account::Pay(int gold, int credits) {
  AddTo(info.gold, gold);
  AddTo(info.credits, credits);
}

void Account::Mail(MailMessage message) {
  constexpr size_t MostKept = 30;
  info.messages.insert(info.messages.begin(), std::move(message));
  if (info.messages.size() > MostKept) info.messages.pop_back();
}

Storage::Storage(const std::string& folder)
    : database(folder.empty() ? ":memory:" : folder + "/accounts.sqlite", Tables) {}

std::optional<Account> Storage::Find(const std::string& name) {
  const auto rows = database.Run("SELECT id, name, record FROM accounts WHERE name = ?", {name});
  if (rows.empty()) return std::nullopt;
  Account account;
  if (!FromText(rows[0].Text(2), account)) throw DatabaseError("an account's record is damaged");
  account.info.id = static_cast<int>(rows[0].Whole(0));
  account.name = rows[0].Text(1);
  return account;
}

void Storage::Add(Account& account) {
  const auto rows = database.Run("INSERT INTO accounts (name) VALUES (?) RETURNING id", {account.name});
  account.info.id = static_cast<int>(rows.at(0).Whole(0));
  Save(account);
}

void Storage::Save(const Account& account) {
  database.Run(
      "UPDATE accounts SET name = ?1, rankedPoints = ?2, xp = ?3, record = ?4 "
      "WHERE id = ?5 AND (record IS NOT ?4 OR name IS NOT ?1)",
      {account.name, account.info.rankedPoints, account.info.xp, WriteJson(account).Dump(), account.info.id});
}

void Storage::Remove(const Account& account) {
  database.Run("DELETE FROM accounts WHERE id = ?", {account.info.id});
  database.Run("DELETE FROM notes WHERE sender = ?", {account.name});
}

void Storage::Write(const std::string& journal, const Note& note) {
  constexpr size_t LongestNote = 8000;
  const std::int64_t last =
      database.Run("SELECT max(number) FROM notes WHERE journal = ?", {journal})[0].Whole(0);
  database.Run("INSERT INTO notes VALUES (?, ?, ?, ?, ?)",
               {journal, last + 1, note.time, note.sender, note.text.substr(0, LongestNote)});
  database.Run("DELETE FROM notes WHERE journal = ? AND number <= ?", {journal, last + 1 - NotesPerJournal});
}

std::vector<Note> Storage::Latest(const std::string& journal, int count) {
  std::vector<Note> notes;
  for (const Database::Row& row :
       database.Run("SELECT time, sender, text FROM notes WHERE journal = ? ORDER BY number DESC LIMIT ?",
                    {journal, count}))
    notes.push_back({row.Whole(0), row.Text(1), row.Text(2)});
  std::ranges::reverse(notes);
  return notes;
}
