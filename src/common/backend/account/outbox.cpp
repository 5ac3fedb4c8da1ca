/*
 * Keeps unconfirmed changes in the sealed store as one list of flat entries. Keep appends, Drop
 * removes by id, and OfPlayer turns the entries of who is logged in back into requests. Each works
 * on the stored list itself, so nothing is held in memory between calls.
 */
#include "backend/account/outbox.h"

#include "backend/account/account_manager.h"
#include "backend/known_backend.h"
#include "base/digest.h"
#include "base/store.h"
#include "base/text.h"

constexpr const char* Kept = "unsentResults";
// An older game kept nothing but results, and so without the name of an endpoint.
constexpr const char* EndpointField = "endpoint";

namespace {
using Entry = std::vector<std::string>;  // the owner, then names and values in turn
}

static std::vector<Entry> Read() {
  return SealedStore().Read<std::vector<Entry>>(Kept, {});
}

static void Write(const std::vector<Entry>& entries) {
  std::vector<Value> values;
  for (const Entry& entry : entries) values.push_back(std::vector<Value>(entry.begin(), entry.end()));
  SealedStore().Write(Kept, values);
}

// Starts from ResultEndpoint, which stands if the entry names no endpoint. Index 0 is the owner,
// so the pairs begin at 1: {owner, "endpoint", "save_hud.php", "hud", "x"} gives that address and
// the single field hud.
static WebRequest ChangeIn(const Entry& entry) {
  WebRequest change{ResultEndpoint, WebForm()};
  for (size_t i = 1; i + 1 < entry.size(); i += 2) {
    if (entry[i] == EndpointField)
      change.address = entry[i + 1];
    else
      change.form->emplace_back(entry[i], entry[i + 1]);
  }
  return change;
}

// A server that begins anew at the same address numbers its accounts as the one before.
std::string Outbox::Player() {
  if (!AccountManager::LoggedIn()) return "";
  const AccountInfo& info = AccountManager::Info();
  return KnownBackend::Key(info.madeAt ? Text(info.id, ".", info.madeAt) : Text(info.id));
}

WebRequest Outbox::Keep(WebRequest change, int most, const std::string& player) {
  // An id that is already there stays, so a change kept again is still sent under the same one.
  // The change must carry a form.
  if (change.Field(ChangeIdField).empty()) change.form->emplace_back(ChangeIdField, NewId());
  std::vector<Entry> entries = Read();
  Entry& entry = entries.emplace_back(Entry{player, EndpointField, change.address});
  for (const auto& [name, value] : *change.form) entry.insert(entry.end(), {name, value});
  const auto isOfItsKind = [&](const Entry& other) {
    return other[0] == player && ChangeIn(other).address == change.address;
  };
  // The new entry is already counted and the first match is the oldest, so with most at 1 a second
  // HUD save pushes out the first. Other players and endpoints keep theirs.
  while (std::ranges::count_if(entries, isOfItsKind) > most)
    entries.erase(std::ranges::find_if(entries, isOfItsKind));
  Write(entries);
  return change;
}

void Outbox::Drop(const std::string& id) {
  std::vector<Entry> entries = Read();
  std::erase_if(entries, [&](const Entry& entry) { return std::ranges::count(entry, id) > 0; });
  Write(entries);
}

// An older game kept one result, in lines.
static void TakeOlder(const std::string& key) {
  // Names and values alternate, one to a line. Keep comes before Remove, so the result is in the
  // new list before its old copy goes.
  const Entry words = Split(SealedStore().Read(key, ""), "\n");
  WebForm result;
  for (size_t i = 0; i + 1 < words.size(); i += 2) result.emplace_back(words[i], words[i + 1]);
  if (result.empty()) return;
  Outbox::Keep({ResultEndpoint, result});
  SealedStore().Remove(key);
}

std::vector<WebRequest> Outbox::OfPlayer() {
  // This must precede Read, or the results taken over would be missing from the list that is
  // written back below.
  for (const int id : {0, AccountManager::Info().id}) TakeOlder(Text("unsentMatchResult_", id));
  std::vector<Entry> entries = Read();
  for (Entry& entry : entries)
    if (entry[0].empty()) entry[0] = Player();
  // Writing the new owner down ties these entries to this account for good. With nobody logged in,
  // Player() is empty and they stay unowned.
  Write(entries);
  std::vector<WebRequest> changes;
  for (const Entry& entry : entries)
    if (entry[0] == Player()) changes.push_back(ChangeIn(entry));
  return changes;
}

std::optional<WebRequest> Outbox::Latest(std::string_view endpoint) {
  std::optional<WebRequest> latest;
  // Entries are in the order they were kept, so the last match is the newest.
  for (WebRequest& change : OfPlayer())
    if (change.address == endpoint) latest = std::move(change);
  return latest;
}
