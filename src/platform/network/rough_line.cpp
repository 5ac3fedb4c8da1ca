#include "network/rough_line.h"

#include <netinet/in.h>
#include <poll.h>
#include <unistd.h>

#include "network/rooms/watch.h"

static sockaddr_in SystemAddress(UdpAddress address) {
  return {AF_INET, htons(address.port), {address.host}};
}

static int OpenSocket(UdpAddress address) {
  const int opened = socket(AF_INET, SOCK_DGRAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
  const sockaddr_in own = SystemAddress(address);
  if (bind(opened, reinterpret_cast<const sockaddr*>(&own), sizeof own) == 0) return opened;
  close(opened);
  return -1;
}

static std::optional<std::string> ReceiveFrom(int socket, UdpAddress& sender) {
  char bytes[4096];
  sockaddr_in from{};
  socklen_t size = sizeof from;
  const ssize_t length = recvfrom(socket, bytes, sizeof bytes, 0, reinterpret_cast<sockaddr*>(&from), &size);
  sender = {from.sin_addr.s_addr, ntohs(from.sin_port)};
  return length < 0 ? std::nullopt : std::optional(std::string(bytes, length));
}

RoughLine::RoughLine(UdpAddress front, UdpAddress server, Roughness roughness)
    : front(OpenSocket(front)), server(server), roughness(roughness) {}

RoughLine::~RoughLine() {
  close(front);
  for (const Client& client : clients) close(client.socket);
}

std::uint16_t RoughLine::Port() const {
  sockaddr_in own{};
  socklen_t size = sizeof own;
  getsockname(front, reinterpret_cast<sockaddr*>(&own), &size);
  return ntohs(own.sin_port);
}

RoughLine::Client& RoughLine::ClientAt(UdpAddress address) {
  for (Client& client : clients)
    if (client.address.host == address.host && client.address.port == address.port) return client;
  return clients.emplace_back(Client{address, OpenSocket({server.host, 0})});
}

void RoughLine::Delay(Packet packet, double now) {
  if (random.Real() < roughness.loss) return;
  underWay.emplace(now + roughness.delay - roughness.jitter * std::log(1 - random.Real()), std::move(packet));
}

void RoughLine::TakeIn(double now) {
  UdpAddress sender;
  while (std::optional<std::string> bytes = ReceiveFrom(front, sender)) {
    Client& client = ClientAt(sender);
    client.heardAt = now;
    Delay({client.socket, server, std::move(*bytes)}, now);
  }
  for (const Client& client : clients)
    while (std::optional<std::string> bytes = ReceiveFrom(client.socket, sender))
      Delay({front, client.address, std::move(*bytes)}, now);
}

void RoughLine::ForgetSilent(double now) {
  constexpr double LongestSilence = 60;
  std::erase_if(clients, [&](const Client& client) {
    const bool isGone = now - client.heardAt > LongestSilence;
    if (isGone) close(client.socket);
    return isGone;
  });
}

void RoughLine::Carry(float seconds) {
  const double end = WatchTime() + seconds;
  for (double now = WatchTime(); now < end; now = WatchTime()) {
    TakeIn(now);
    for (auto next = underWay.begin(); next != underWay.end() && next->first <= now;
         next = underWay.erase(next)) {
      const Packet& packet = next->second;
      const sockaddr_in to = SystemAddress(packet.receiver);
      sendto(packet.socket, packet.bytes.data(), packet.bytes.size(), 0,
             reinterpret_cast<const sockaddr*>(&to), sizeof to);
    }
    // The server shares this thread, so only clients can send meanwhile.
    pollfd wanted{front, POLLIN};
    const double until = underWay.empty() ? end : std::min(end, underWay.begin()->first);
    if (poll(&wanted, 1, static_cast<int>(std::ceil((until - now) * 1000))) == 0) break;
  }
  ForgetSilent(end);
}
