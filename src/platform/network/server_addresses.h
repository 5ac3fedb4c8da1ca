// Where the two servers are: as the start options --rooms and --backend say, else as the plain store says
// under "roomsAddress" and "backendAddress", else on this machine, where the game starts them by itself.
#pragma once
#include <cstdint>
#include <string>

constexpr std::uint16_t DefaultRoomsPort = 5055, DefaultBackendPort = 5056;

// Ask before each use, and keep no copy: that also brings back a server of this machine that has died.
std::string RoomsAddress();    // HOST:PORT
bool IsRoomServerOwn();        // started by the games of this machine, so that nobody else finds it
std::string BackendAddress();  // a URL that ends in no slash
bool IsBackendOwn();           // as above; anybody else's has an account of its own

// These hold over all of the above. Tests set them, so that none starts a server or reaches a real one.
inline std::string fixedRoomsAddress, fixedBackendAddress;
inline bool isFixedRoomServerOwn = false, isFixedBackendOwn = true;
