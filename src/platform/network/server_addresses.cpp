#include "network/server_addresses.h"

#include <filesystem>

#include "base/store.h"
#include "base/text.h"
#include "network/local_servers.h"
#include "network/rooms/room_messages.h"
#include "objects/game.h"

static const bool addressesAreEntered =
    StartOption::Enter(
        {"--rooms", "HOST:PORT", "plays on this room server instead of one on this machine"}) &&
    StartOption::Enter({"--backend", "URL", "keeps the account there instead of on this machine"});

// Away from the public ones, so that neither takes the other's place when both run on one machine. All games
// of a version meet in the same rooms, while each data folder has a backend of its own: one for each version,
// since a game that was updated can't use that of an older one that is still open.
constexpr std::uint16_t OwnRoomsPort = 25'000 + RoomProtocol, FirstOwnBackendPort = 26'000;

static std::uint16_t OwnBackendPort(const std::string& data) {
  constexpr size_t Ports = 6000;  // up to those that the system hands out
  std::error_code none;
  const std::string folder =
      std::filesystem::weakly_canonical(std::filesystem::absolute(data + "/backend", none), none);
  return static_cast<std::uint16_t>(FirstOwnBackendPort +
                                    std::hash<std::string>()(Text(RoomProtocol, folder)) % Ports);
}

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
  KeepServing({"room_server", OwnRoomsPort});
  return Text("127.0.0.1:", OwnRoomsPort);
}

bool IsBackendOwn() {
  return fixedBackendAddress.empty() ? ConfiguredBackendAddress().empty() : isFixedBackendOwn;
}

std::string BackendAddress() {
  if (!fixedBackendAddress.empty()) return fixedBackendAddress;
  std::string address = ConfiguredBackendAddress();
  while (address.ends_with('/')) address.pop_back();
  if (!address.empty()) return address;
  const std::string& data = Game::Options().data;
  static const std::uint16_t port = OwnBackendPort(data);
  KeepServing({"backend_server", port, {"--data", data.empty() ? "" : data + "/backend"}});
  return Text("http://127.0.0.1:", port);
}
