/*
 * Learns which backend is at the current address and derives from it the names under which things
 * are stored. On this machine Meet asks for the id and stores it, and Key reads it back; elsewhere
 * Key uses the address and Meet asks nothing. Until Meet has succeeded, Key may still give the
 * name for the backend that was last met at a local address.
 */
#include "backend/known_backend.h"

#include "backend/account/account_state.h"
#include "backend/backend_client.h"
#include "backend/backend_protocol.h"
#include "base/store.h"
#include "base/text.h"
#include "network/server_addresses.h"
#include "network/web/web_transfers.h"
#include "objects/per_game.h"

namespace {
// Held in memory, while the ids are in the store: a stored id may be from a server that has since
// given up the address.
struct MetBackends {
  std::set<std::string> addresses;
};
}  // namespace

// Servers of this machine take turns at its addresses, so there their own ids count. Anywhere else the
// address does, since any server could claim another's id.
static bool HasId(const std::string& address) {
  return RouteTo(address) == WebRoute::ThisMachine;
}

static std::string IdKey(const std::string& address) {
  return Text("backendID@", address);
}

// Digits and small letters a to f only; the same id in capitals does not pass.
static bool IsId(const std::string& text) {
  constexpr size_t Length = 32;
  return text.size() == Length && text.find_first_not_of("0123456789abcdef") == text.npos;
}

// Gives the backend's id, and whether it has the account. An older server has no id.
static void Ask(const std::string& username,
                std::function<void(const WebAnswer&, const std::string& id, bool hasAccount)> then) {
  BackendClient::PostAgain(AccountState::Current(), "get_backend_id.php", {{"username", username}},
                           [then](WebAnswer answer) {
                             constexpr int NotFound = 404;
                             // Passed on as an answer without an error and with an empty id. Meet
                             // stores that, and Key then falls back on the plain name.
                             if (answer.status == NotFound) return then({}, "", false);
                             const std::vector<std::string> pieces = Split(answer.body, Separator::Piece);
                             // A good reply is the id, the separator and a flag, where "1" means
                             // that the account exists. Anything else that arrived, such as
                             // another server's page, is made a failure here, so callers need to
                             // look only at Failed.
                             if (!answer.Failed() && (!IsId(pieces[0]) || pieces.size() != 2))
                               answer.error = "no backend answers there";
                             then(answer, pieces[0], pieces.back() == "1");
                           });
}

std::string KnownBackend::Key(std::string_view thing) {
  const std::string address = BackendAddress();
  const std::string backend = HasId(address) ? PlainStore().Read(IdKey(address), "") : address;
  return backend.empty() ? std::string(thing) : Text(thing, "@", backend);
}

std::string KnownBackend::KeyAbroad(std::string_view thing) {
  return IsBackendOwn() ? std::string(thing) : Key(thing);
}

void KnownBackend::Meet(Web::Then then) {
  const std::string address = BackendAddress();
  // In this case then runs before Meet returns, otherwise when the answer comes. Callers must cope
  // with both.
  if (!HasId(address) || PerGame<MetBackends>().addresses.contains(address)) return then({});
  Ask("", [=](const WebAnswer& answer, const std::string& id, bool) {
    if (!answer.Failed()) {
      // Stored before then is called, so Key already gives the right name inside it. After a
      // failure neither place is touched, and the next Meet asks again.
      PlainStore().Write(IdKey(address), id);
      PerGame<MetBackends>().addresses.insert(address);
    }
    then(answer);
  });
}

void KnownBackend::AskFor(const std::string& username, std::function<void(const WebAnswer&, bool)> then) {
  Ask(username,
      [then](const WebAnswer& answer, const std::string&, bool hasAccount) { then(answer, hasAccount); });
}
