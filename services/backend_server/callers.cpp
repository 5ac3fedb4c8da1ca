/*
 * Keeps each open line by its socket, with its network and the time its present request began. One
 * lock guards them all, so lines may come and go while HangUpOnSlow goes through them.
 */
#include "backend_server/callers.h"

#include <arpa/inet.h>

#include <algorithm>

constexpr std::chrono::seconds LongestRequest(60);

std::string NetworkOf(const sockaddr& address) {
  char text[INET6_ADDRSTRLEN] = "";
  if (address.sa_family == AF_INET) {
    inet_ntop(AF_INET, &reinterpret_cast<const sockaddr_in&>(address).sin_addr, text, sizeof text);
  } else if (in6_addr network = reinterpret_cast<const sockaddr_in6&>(address).sin6_addr;
             IN6_IS_ADDR_V4MAPPED(&network)) {
    // A version 4 address in version 6 form has it in its last 4 bytes, and so counts as the same
    // network either way.
    inet_ntop(AF_INET, std::end(network.s6_addr) - sizeof(in_addr), text, sizeof text);
  } else {
    // Keeps the first 8 of 16 bytes.
    std::fill(std::begin(network.s6_addr) + sizeof network / 2, std::end(network.s6_addr), 0);
    inet_ntop(AF_INET6, &network, text, sizeof text);
  }
  return text;
}

bool Callers::HaveRoomFor(const std::string& network) {
  const std::lock_guard guard(lock);
  const auto own = std::ranges::count(lines, network, [](const auto& line) { return line.second.network; });
  // With 100 lines, 10 for one network and 40 taken, own * 100 < 600 lets in whoever has 5 or
  // fewer.
  return own * most < mostFromOneNetwork * (most - std::ssize(lines));
}

void Callers::Enter(int socket, const std::string& network) {
  const std::lock_guard guard(lock);
  lines[socket] = {network, std::chrono::steady_clock::now()};
}

void Callers::BeginAnew(int socket) {
  const std::lock_guard guard(lock);
  lines[socket].since = std::chrono::steady_clock::now();
}

void Callers::Leave(int socket) {
  const std::lock_guard guard(lock);
  lines.erase(socket);
}

void Callers::HangUpOnSlow() {
  const std::lock_guard guard(lock);
  // Shutting down does not close the socket, so its entry stays until Leave.
  for (const auto& [socket, line] : lines)
    if (std::chrono::steady_clock::now() - line.since > LongestRequest) shutdown(socket, SHUT_RDWR);
}
