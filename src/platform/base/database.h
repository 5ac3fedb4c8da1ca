// An SQLite file. Statements are literals, so what comes from outside can only ever be a bound value.
#pragma once
#include <cstdint>
#include <map>
#include <stdexcept>
#include <string>
#include <vector>

#include "base/value.h"

struct sqlite3;
struct sqlite3_stmt;

struct DatabaseError : std::runtime_error {
  using runtime_error::runtime_error;
  bool isDamage = false;  // the file is no database, or no longer
};

// For one thread at a time. What was written is whole after a kill; other processes may use the file too.
// Every operation throws DatabaseError.
class Database {
 public:
  struct Sql {
    consteval Sql(const char* text) : text(text) {}
    const char* text;
  };
  struct Row {
    std::int64_t Whole(size_t column) const { return values[column].As<std::int64_t>().value_or(0); }
    double Real(size_t column) const { return values[column].As<double>().value_or(Whole(column)); }
    std::string Text(size_t column) const { return values[column].As<std::string>().value_or(""); }
    std::vector<Value> values;
  };
  // All or nothing: what isn't committed when this ends is taken back.
  class Transaction {
   public:
    explicit Transaction(Database& database);
    ~Transaction();
    Transaction(const Transaction&) = delete;
    void Commit() { database.Run("COMMIT"); }

   private:
    Database& database;
  };

  Database(const std::string& path, Sql tables);
  explicit Database(const std::string& path);  // for reading alone, also where nothing can be written
  ~Database();
  Database(const Database&) = delete;

  // Makes room for a new file where this one is damaged. That stays beside it, for who wants to rescue it.
  static bool SetAside(const std::string& path);

  // Parameters are numbers and texts; a text may hold any bytes.
  std::vector<Row> Run(Sql sql, const std::vector<Value>& parameters = {});

 private:
  sqlite3* connection = nullptr;
  std::map<const char*, sqlite3_stmt*> statements;
  void Check(int result) const;
};
