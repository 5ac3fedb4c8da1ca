/*
 * Holds match results in the sealed store until they are dropped by id. Keep appends one for the
 * current owner, and OfPlayer first takes over older and unowned results, then returns those of
 * the player as forms.
 */
#include "backend/account/unsent_results.h"

#include "backend/account/account_manager.h"
#include "backend/known_backend.h"
#include "base/store.h"
#include "base/text.h"

// Outbox uses the same key and entry layout, so a change to either has to fit both.
constexpr const char* Kept = "unsentResults";
constexpr size_t MostKept = 20;

namespace {
using Entry = std::vector<std::string>;  // the owner, then names and values in turn
}

static std::string Player() {
  // Empty stands for no owner yet; OfPlayer looks for it.
  return AccountManager::LoggedIn() ? KnownBackend::Key(Text(AccountManager::Info().id)) : "";
}

static std::vector<Entry> Read() {
  return SealedStore().Read<std::vector<Entry>>(Kept, {});
}

static void Write(const std::vector<Entry>& entries) {
  std::vector<Value> values;
  for (const Entry& entry : entries) values.push_back(std::vector<Value>(entry.begin(), entry.end()));
  SealedStore().Write(Kept, values);
}

void UnsentResults::Keep(const WebForm& result) {
  std::vector<Entry> entries = Read();
  Entry& entry = entries.emplace_back(Entry{Player()});
  for (const auto& [name, value] : result) entry.insert(entry.end(), {name, value});
  // Only one entry is added at a time, so erasing one holds the list at 20. The oldest goes,
  // whoever owns it.
  if (entries.size() > MostKept) entries.erase(entries.begin());
  Write(entries);
}

// An older game kept one, in lines.
static void TakeOlder(const std::string& key) {
  const Entry words = Split(SealedStore().Read(key, ""), "\n");
  WebForm result;
  for (size_t i = 0; i + 1 < words.size(); i += 2) result.emplace_back(words[i], words[i + 1]);
  if (result.empty()) return;
  // Keep writes the list itself, so OfPlayer may read only after this has run.
  UnsentResults::Keep(result);
  SealedStore().Remove(key);
}

std::vector<WebForm> UnsentResults::OfPlayer() {
  for (const int id : {0, AccountManager::Info().id}) TakeOlder(Text("unsentMatchResult_", id));
  std::vector<Entry> entries = Read();
  for (Entry& entry : entries)
    if (entry[0].empty()) entry[0] = Player();
  // Saved before the selection, so that a result once claimed isn't offered to the next account.
  Write(entries);
  std::vector<WebForm> results;
  for (const Entry& entry : entries) {
    if (entry[0] != Player()) continue;
    WebForm& result = results.emplace_back();
    for (size_t i = 1; i + 1 < entry.size(); i += 2) result.emplace_back(entry[i], entry[i + 1]);
  }
  return results;
}

void UnsentResults::Drop(const std::string& resultID) {
  std::vector<Entry> entries = Read();
  // Compares with each string of an entry, so the result must carry its id as a value, under
  // whatever name.
  std::erase_if(entries, [&](const Entry& entry) { return std::ranges::count(entry, resultID) > 0; });
  Write(entries);
}
