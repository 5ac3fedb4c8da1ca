/*
 * Wraps one SQLite connection, opened either for writing, with its tables set up, or for reading
 * alone. Run prepares a statement at its first use and keeps it, binds the parameters, gathers the
 * rows as Values and resets it for the next call. Results of SQLite go through Check, which turns
 * failures into DatabaseError, except where a failure is expected or must not throw.
 */
#include "base/database.h"

#include <sqlite3.h>

#include "base/text.h"

constexpr int PatienceMilliseconds = 3000;  // with another process that is writing

static int Bind(sqlite3_stmt* statement, int place, const Value& value) {
  if (const auto* text = std::get_if<std::string>(&value))
    return sqlite3_bind_text64(statement, place, text->data(), text->size(), SQLITE_STATIC, SQLITE_UTF8);
  if (const auto whole = value.As<std::int64_t>()) return sqlite3_bind_int64(statement, place, *whole);
  if (const auto real = value.As<double>()) return sqlite3_bind_double(statement, place, *real);
  return sqlite3_bind_null(statement, place);
}

static Value ValueOf(sqlite3_stmt* statement, int column) {
  switch (sqlite3_column_type(statement, column)) {
    case SQLITE_NULL:
      return {};
    case SQLITE_INTEGER:
      return std::int64_t{sqlite3_column_int64(statement, column)};
    case SQLITE_FLOAT:
      return sqlite3_column_double(statement, column);
    default:
      // Read as a blob, so zero bytes within a text survive. An empty blob comes as null, which
      // makes an empty range here.
      const char* bytes = static_cast<const char*>(sqlite3_column_blob(statement, column));
      return std::string(bytes, bytes + sqlite3_column_bytes(statement, column));
  }
}

// SQLite's own knows no letters but those of English.
static void LowerEveryLetter(sqlite3_context* context, int, sqlite3_value** given) {
  const char* bytes = static_cast<const char*>(sqlite3_value_blob(*given));
  const std::string text = Lower({bytes, static_cast<size_t>(sqlite3_value_bytes(*given))});
  // SQLite must copy the text, which ends with this function.
  sqlite3_result_text64(context, text.data(), text.size(), SQLITE_TRANSIENT, SQLITE_UTF8);
}

// Changing the journal doesn't wait for others as statements do, and two games may start together.
static int UseLogAhead(sqlite3* connection) {
  constexpr int Pause = 5;
  int result = SQLITE_BUSY;
  // Up to 600 tries with 5 ms between them. An error other than busy ends the loop at once.
  for (int waited = 0; result == SQLITE_BUSY && waited < PatienceMilliseconds; waited += Pause) {
    if (waited > 0) sqlite3_sleep(Pause);
    result = sqlite3_exec(connection, "PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL", {}, {}, {});
  }
  return result;
}

Database::Database(const std::string& path, Sql tables) {
  try {
    Check(sqlite3_open(path.c_str(), &connection));
    Check(UseLogAhead(connection));  // first, or each of its tries would wait as long as all of them may
    sqlite3_busy_timeout(connection, PatienceMilliseconds);
    // Replaces the built-in function, before the tables' SQL runs and might use it.
    Check(sqlite3_create_function(connection, "lower", 1, SQLITE_UTF8 | SQLITE_DETERMINISTIC, {},
                                  LowerEveryLetter, {}, {}));
    Check(sqlite3_exec(connection, tables.text, {}, {}, {}));
  } catch (const DatabaseError&) {
    // No destructor runs when a constructor throws, so the connection is closed here.
    sqlite3_close(connection);
    throw;
  }
}

// A log that a killed program left is read too, where that can be. Else the file counts as it is.
Database::Database(const std::string& path) {
  // The percent sign goes first, or it would spoil the others: "a?b" would become "a%253Fb"
  // instead of "a%3Fb".
  const std::string address =
      "file:" + Replaced(Replaced(Replaced(path, "%", "%25"), "?", "%3F"), "#", "%23");
  int result = SQLITE_ERROR;
  // The second way ignores log and locks, so it is tried only when the first fails.
  for (const char* way : {"?mode=ro", "?immutable=1"}) {
    if (result == SQLITE_OK) break;
    sqlite3_close(std::exchange(connection, nullptr));
    result =
        sqlite3_open_v2((address + way).c_str(), &connection, SQLITE_OPEN_READONLY | SQLITE_OPEN_URI, {});
    // Opening alone hardly touches the file; this query makes SQLite read it.
    if (result == SQLITE_OK) result = sqlite3_exec(connection, "SELECT * FROM sqlite_master", {}, {}, {});
  }
  if (result == SQLITE_OK) return;
  // Copies the message, which belongs to the connection, before that is closed.
  const DatabaseError error(sqlite3_errmsg(connection));
  sqlite3_close(connection);
  throw error;
}

// With its log, which would be taken for the next file's.
bool Database::SetAside(const std::string& path) {
  // Its result is ignored, as there may be no log.
  std::rename((path + "-wal").c_str(), (path + ".damaged-wal").c_str());
  return std::rename(path.c_str(), (path + ".damaged").c_str()) == 0;
}

Database::~Database() {
  // SQLite refuses to close a connection that still has statements.
  for (const auto& [text, statement] : statements) sqlite3_finalize(statement);
  sqlite3_close(connection);
}

void Database::Check(int result) const {
  if (result == SQLITE_OK || result == SQLITE_DONE) return;
  DatabaseError error(sqlite3_errmsg(connection));
  error.isDamage = result == SQLITE_CORRUPT || result == SQLITE_NOTADB;
  throw error;
}

std::vector<Database::Row> Database::Run(Sql sql, const std::vector<Value>& parameters) {
  // The key is the literal's address, not its text. After a failed preparation the entry stays
  // null, so the next call tries again.
  sqlite3_stmt*& statement = statements[sql.text];
  if (!statement) Check(sqlite3_prepare_v2(connection, sql.text, -1, &statement, nullptr));
  for (size_t i = 0; i < parameters.size(); i++) Check(Bind(statement, i + 1, parameters[i]));
  std::vector<Row> rows;
  while (sqlite3_step(statement) == SQLITE_ROW) {
    Row& row = rows.emplace_back();
    for (int i = 0; i < sqlite3_column_count(statement); i++) row.values.push_back(ValueOf(statement, i));
  }
  Check(sqlite3_reset(statement));  // repeats the error of the last step
  return rows;
}

Database::Transaction::Transaction(Database& database) : database(database) {
  // Takes the right to write at once, so that waiting for other processes happens here and not
  // halfway through.
  database.Run("BEGIN IMMEDIATE");
}

Database::Transaction::~Transaction() {
  // Autocommit is off just while a transaction is open, so nothing happens after a Commit. Errors
  // are ignored, since a destructor must not throw.
  if (!sqlite3_get_autocommit(database.connection)) sqlite3_exec(database.connection, "ROLLBACK", {}, {}, {});
}
