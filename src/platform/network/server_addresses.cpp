#include "network/server_addresses.h"

#include "base/store.h"
#include "base/text.h"
#include "network/local_servers.h"
#include "objects/game.h"

static const bool addressesAreEntered =
    StartOption::Enter(
        {"--rooms", "HOST:PORT", "plays on this room server instead of one on this machine"}) &&
    StartOption::Enter({"--backend", "URL", "keeps the account there instead of on this machine"});

static std::string Configured(const std::string& option, std::string_view key) {
  return Game::Options().Last(option).value_or(PlainStore().Read<std::string>(key, ""));
}

static std::string ConfiguredRoomsAddress() {
  return Configured("--rooms", "roomsAddress");
}

static std::string ConfiguredBackendAddress() {
  return Configured("--backend", "backendAddress");
}

bool IsRoomServerOwn() {
  return fixedRoomsAddress.empty() ? ConfiguredRoomsAddress().empty() : isFixedRoomServerOwn;
}

std::string RoomsAddress() {
  if (!fixedRoomsAddress.empty()) return fixedRoomsAddress;
  if (std::string address = ConfiguredRoomsAddress(); !address.empty()) return address;
  KeepServing({"room_server", DefaultRoomsPort});
  return Text("127.0.0.1:", DefaultRoomsPort);
}

bool IsBackendOwn() {
  return fixedBackendAddress.empty() ? ConfiguredBackendAddress().empty() : isFixedBackendOwn;
}

std::string BackendAddress() {
  if (!fixedBackendAddress.empty()) return fixedBackendAddress;
  std::string address = ConfiguredBackendAddress();
  while (address.ends_with('/')) address.pop_back();
  if (!address.empty()) return address;
  LocalServer server{"backend_server", DefaultBackendPort};
  if (const std::string& data = Game::Options().data; !data.empty())
    server.arguments = {"--data", data + "/backend"};
  KeepServing(server);
  return Text("http://127.0.0.1:", DefaultBackendPort);
}
