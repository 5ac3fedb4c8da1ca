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

// Gives the pieces of the reply: the backend's id, and whether it has the account. An older server has no id.
static void Ask(const std::string& username, std::function<void(WebAnswer, std::vector<std::string>)> then) {
  BackendClient::Post(
      AccountState::Current(), "get_backend_id.php", {{"username", username}}, [then](WebAnswer answer) {
        constexpr int NotFound = 404;
        constexpr size_t IdLength = 32;
        std::vector<std::string> pieces{"", "0"};
        if (answer.status == NotFound)
          answer.error.clear();
        else
          pieces = Split(answer.body, Separator::Piece);
        const std::string& id = pieces[0];
        const bool isId = id.empty() || id.size() == IdLength;
        if (pieces.size() != 2 || !isId || id.find_first_not_of("0123456789abcdef") != id.npos)
          if (!answer.Failed()) answer.error = "no backend answers there";
        then(std::move(answer), std::move(pieces));
      });
}

std::string KnownBackend::Key(std::string_view thing) {
  const std::string address = BackendAddress();
  return Text(thing, "@", HasId(address) ? PlainStore().Read(IdKey(address), "") : address);
}

void KnownBackend::Meet(Web::Then then) {
  const std::string address = BackendAddress();
  if (!HasId(address) || PerGame<MetBackends>().addresses.contains(address)) return then({});
  Ask("", [=](const WebAnswer& answer, const std::vector<std::string>& pieces) {
    if (!answer.Failed()) {
      PlainStore().Write(IdKey(address), pieces[0]);
      PerGame<MetBackends>().addresses.insert(address);
    }
    then(answer);
  });
}

void KnownBackend::AskFor(const std::string& username, std::function<void(const WebAnswer&, bool)> then) {
  Ask(username, [then](const WebAnswer& answer, const std::vector<std::string>& pieces) {
    then(answer, !answer.Failed() && pieces[1] == "1");
  });
}
