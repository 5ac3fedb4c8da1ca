/*
 * Keeps accounts, clans and notes in one SQLite file. An account's row holds the whole account as
 * JSON, with the columns that SQL needs beside it; Find joins that record with what the clan
 * tables say, and Save writes it back. Once, Pay and Mail change only the Account in memory, so
 * Save has to follow them. The static functions work on the file itself, and Mend has to run
 * before a Storage opens it.
 */
#include "backend_server/storage.h"

#include <filesystem>

#include "backend/backend_protocol.h"
#include "backend_server/form.h"
#include "base/digest.h"
#include "base/json.h"
#include "base/text.h"

// Ranked points and experience stand beside the record as well, for the leaderboard to sort by.
constexpr Database::Sql Tables = R"(
  CREATE TABLE IF NOT EXISTS accounts (id INTEGER PRIMARY KEY AUTOINCREMENT, name TEXT UNIQUE COLLATE NOCASE,
                                       rankedPoints REAL, xp INTEGER, record TEXT);
  CREATE INDEX IF NOT EXISTS leaders ON accounts (rankedPoints DESC, xp DESC);
  CREATE TABLE IF NOT EXISTS notes (journal TEXT, number INTEGER, time INTEGER, sender TEXT, text TEXT,
                                    PRIMARY KEY (journal, number));
  CREATE TABLE IF NOT EXISTS changedTuning (name TEXT PRIMARY KEY);
  CREATE TABLE IF NOT EXISTS backend (id TEXT);
  CREATE TABLE IF NOT EXISTS clans (id INTEGER PRIMARY KEY AUTOINCREMENT, name TEXT UNIQUE COLLATE NOCASE,
                                    tag TEXT UNIQUE COLLATE NOCASE, leader INTEGER);
  CREATE TABLE IF NOT EXISTS clanMembers (number INTEGER PRIMARY KEY, clan INTEGER, account INTEGER UNIQUE);
  CREATE INDEX IF NOT EXISTS membersOfClan ON clanMembers (clan, number);
  CREATE TABLE IF NOT EXISTS clanWishes (number INTEGER PRIMARY KEY, clan INTEGER, account INTEGER,
                                         isInvite INTEGER, UNIQUE (clan, account));
  CREATE INDEX IF NOT EXISTS wishesOfAccount ON clanWishes (account);
)";

constexpr int NoClan = -1;

// Adds in 64 bits, so that the sum can't overflow before it is cut to Most, which an int still
// holds.
void AddTo(int& counter, int amount) {
  constexpr std::int64_t Most = 2'000'000'000;
  counter = static_cast<int>(std::min(std::int64_t{counter} + amount, Most));
}

std::string LetterPath(const std::string& folder, const Account& account) {
  return Text(folder, "/outbox/", account.info.id, ".eml");
}

// A change that is refused is none, and may be tried again.
std::string Account::Once(const std::string& id, const std::function<std::string()>& change) {
  constexpr size_t MostKept = 3 * MostUnconfirmedChanges, LongestReply = 200;
  if (id.empty()) return change();
  // An entry is the id, a blank and the reply. The blank in the comparison keeps id 12 from
  // matching an entry that begins with 123.
  for (const std::string& known : lastResultIDs)
    if (known.starts_with(id + " ")) return known.substr(id.size() + 1);
  if (std::ranges::count(lastResultIDs, id)) return Success;  // as an older server noted a match
  std::string reply = change();
  if (reply.size() <= LongestReply) {
    if (lastResultIDs.size() >= MostKept) lastResultIDs.erase(lastResultIDs.begin());
    lastResultIDs.push_back(Text(id, " ", reply));
  }
  return reply;
}

void Account::Pay(int gold, int credits) {
  AddTo(info.gold, gold);
  AddTo(info.credits, credits);
}

// Puts the newest first and cuts the list at its end. Bytes add up past the limit too, so behind a
// letter that doesn't fit no older one is kept: of letters of 4000 bytes ten stay.
void Account::Mail(MailMessage message) {
  constexpr size_t MostKept = 30, MostBytes = 40'000;
  info.messages.insert(info.messages.begin(), std::move(message));
  size_t bytes = 0, kept = 0;
  for (const MailMessage& mail : info.messages)
    if ((bytes += mail.message.size()) <= MostBytes && kept < MostKept) kept++;
  info.messages.resize(kept);
}

// What a new file lacks, and one of an older server, whose journals don't say who wrote.
static void Complete(Database& database) {
  Database::Transaction transaction(database);
  if (database.Run("SELECT id FROM backend").empty())
    database.Run("INSERT INTO backend VALUES (?)", {NewId()});
  // SQLite has no ADD COLUMN IF NOT EXISTS, so the column is looked up first. Notes from before
  // get NULL as their writer.
  if (database.Run("SELECT 1 FROM pragma_table_info('notes') WHERE name = 'writer'").empty())
    database.Run("ALTER TABLE notes ADD COLUMN writer TEXT");
  transaction.Commit();
}

static std::string PathIn(const std::string& folder) {
  return folder.empty() ? ":memory:" : folder + "/accounts.sqlite";
}

static std::string CopyIn(const std::string& folder) {
  return folder + "/accounts.copy.sqlite";
}

// The try covers the initializers too, so that a file that can't be opened is reported with its
// path. The handler must not touch members, which are gone by then.
Storage::Storage(const std::string& folder) try : database(PathIn(folder), Tables) {
  Complete(database);
} catch (const DatabaseError& error) {
  throw std::runtime_error(Text("can't use ", PathIn(folder), ": ", error.what()));
}

bool Storage::IsIn(const std::string& folder) {
  return !folder.empty() && std::filesystem::exists(PathIn(folder));
}

// VACUUM INTO fails where the target already holds something. Such a file is left as it is, and
// only one that this call began is removed.
void Storage::Copy(const std::string& folder, const std::string& path) {
  const bool isNew = !std::filesystem::exists(path);
  try {
    Database(PathIn(folder), "").Run("VACUUM INTO ?", {path});
  } catch (const DatabaseError&) {
    if (isNew) std::filesystem::remove(path);  // on a full disk it would look like a copy
    throw;
  }
}

void Storage::KeepCopy(const std::string& folder) {
  // Written beside the old copy and then renamed over it, so that a failure midway leaves the old
  // one whole. VACUUM INTO would refuse a leftover, so that goes first.
  const std::string fresh = CopyIn(folder) + ".new";
  std::filesystem::remove(fresh);
  Copy(folder, fresh);
  std::filesystem::rename(fresh, CopyIn(folder));
}

// An empty file is sound, but not where there were accounts before: the next copy would forget them too.
static bool IsDamaged(const std::string& folder) {
  const std::string path = PathIn(folder);
  std::error_code thereIsNone;
  if (std::filesystem::file_size(path, thereIsNone) == 0 || thereIsNone)
    return std::filesystem::exists(CopyIn(folder));
  try {
    return Database(path, "").Run("PRAGMA quick_check(1)").at(0).Text(0) != "ok";
  } catch (const DatabaseError& error) {
    // An error of another kind must not count, or Mend would put a good file out of use.
    return error.isDamage;
  }
}

void Storage::Mend(const std::string& folder) {
  if (!IsDamaged(folder)) return;
  // copy_file doesn't overwrite, so the damaged file has to be out of the way first. Where there
  // is no copy its error is dropped, and the next Storage begins a new file.
  Database::SetAside(PathIn(folder));
  std::error_code thereIsNone;
  std::filesystem::copy_file(CopyIn(folder), PathIn(folder), thereIsNone);
}

std::string Storage::Id() {
  return database.Run("SELECT id FROM backend").at(0).Text(0);
}

std::optional<Account> Storage::Find(const std::string& name) {
  const auto rows = database.Run("SELECT id, name, record FROM accounts WHERE name = ?", {name});
  if (rows.empty()) return std::nullopt;
  Account account;
  if (!FromText(rows[0].Text(2), account)) throw DatabaseError("an account's record is damaged");
  // These replace whatever the record says of them: the row decides on id and name, the clan
  // tables on membership and invites.
  account.info.id = static_cast<int>(rows[0].Whole(0));
  account.name = rows[0].Text(1);
  account.info.clanID = clans.ClanOf(account.info.id).value_or(NoClan);
  account.info.clanInvites = clans.Invites(account.info.id);
  account.info.lastAd = account.lastAd;
  account.info.lastLuckyBox = account.lastLuckyBox;
  return account;
}

std::optional<std::string> Storage::NameOf(int id) {
  const auto rows = database.Run("SELECT name FROM accounts WHERE id = ?", {id});
  return rows.empty() ? std::nullopt : std::optional(rows[0].Text(0));
}

std::optional<std::string> Storage::PasswordHashOf(const std::string& name) {
  const auto rows = database.Run("SELECT record ->> '$.passwordHash' FROM accounts WHERE name = ?", {name});
  return rows.empty() ? std::nullopt : std::optional(rows[0].Text(0));
}

void Storage::Add(Account& account) {
  // Save finds the row by id, so the row is made first, with only a name. A name already taken, in
  // whatever case, fails here on the UNIQUE column.
  const auto rows = database.Run("INSERT INTO accounts (name) VALUES (?) RETURNING id", {account.name});
  account.info.id = static_cast<int>(rows.at(0).Whole(0));
  Save(account);
}

void Storage::Save(const Account& account) {
  constexpr std::int64_t LargestRecord = 256 << 10;
  const std::string record = WriteJson(account).Dump();
  const auto size = std::ssize(record);
  // Above the limit a record may still shrink or keep its size: from 300'000 bytes to 290'000
  // passes, to 300'001 doesn't. The cast to BLOB makes length count bytes, as size does, and not
  // characters.
  if (size > LargestRecord &&
      size > database.Run("SELECT length(CAST(record AS BLOB)) FROM accounts WHERE id = ?", {account.info.id})
                 .at(0)
                 .Whole(0))
    throw Refusal{"this account has no room for more, so it could not be kept"};
  // Leaves an unchanged row alone. Points and experience are part of the record and need no
  // comparison of their own, but the name is not. IS NOT also works on the NULL record of a new
  // row.
  database.Run(
      "UPDATE accounts SET name = ?1, rankedPoints = ?2, xp = ?3, record = ?4 "
      "WHERE id = ?5 AND (record IS NOT ?4 OR name IS NOT ?1)",
      {account.name, account.info.rankedPoints, account.info.xp, record, account.info.id});
}

void Storage::Remove(const Account& account) {
  clans.Forget(account.info.id);
  database.Run("DELETE FROM accounts WHERE id = ?", {account.info.id});
  database.Run("DELETE FROM notes WHERE sender = ? OR writer = ?", {account.name, Text(account.info.id)});
}

void Storage::Write(const std::string& journal, const Note& note) {
  constexpr size_t LongestNote = 8000;
  constexpr std::int64_t NotesBetweenTidying = 100;
  const std::int64_t number =
      database.Run("SELECT max(number) FROM notes WHERE journal = ?", {journal})[0].Whole(0) + 1;
  database.Run("INSERT INTO notes (journal, number, time, sender, text, writer) VALUES (?, ?, ?, ?, ?, ?)",
               {journal, number, note.time, note.sender, note.text.substr(0, LongestNote), writer});
  // At each hundredth number 9'900 notes stay, so that the journal keeps within NotesPerJournal
  // until the next time. Age 1 is a writer's latest note, and the lowest ages stay: with 9'950
  // notes of one writer and 50 of another, the first loses 100 and the second none. SQLite takes
  // OFFSET only after a LIMIT, and -1 means no limit.
  if (number % NotesBetweenTidying == 0)
    database.Run(R"(
      DELETE FROM notes WHERE journal = ?1 AND number IN (
        SELECT number FROM (SELECT number, row_number() OVER (PARTITION BY writer ORDER BY number DESC) AS age
                            FROM notes WHERE journal = ?1)
        ORDER BY age, number DESC LIMIT -1 OFFSET ?2))",
                 {journal, NotesPerJournal - NotesBetweenTidying});
}

std::vector<Note> Storage::Latest(const std::string& journal, int count) {
  std::vector<Note> notes;
  for (const Database::Row& row :
       database.Run("SELECT time, sender, text FROM notes WHERE journal = ? ORDER BY number DESC LIMIT ?",
                    {journal, count}))
    notes.push_back({row.Whole(0), row.Text(1), row.Text(2)});
  // LIMIT takes the newest only if they come first, so the order is turned round afterwards.
  std::ranges::reverse(notes);
  return notes;
}
