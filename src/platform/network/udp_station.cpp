#include "network/udp_station.h"

#include <enet/enet.h>
#include <poll.h>

#include "base/text.h"
#include "network/rooms/room_messages.h"

// Apart, so that a state never waits for a call that was lost.
enum Channel : enet_uint8 { SureChannel, QuickChannel, ChannelCount };

std::optional<UdpAddress> UdpAddress::Resolve(const std::string& text, std::uint16_t usualPort) {
  const size_t colon = text.rfind(':');
  const int port = colon == text.npos ? usualPort : NumberIn<int>(text.substr(colon + 1)).value_or(-1);
  ENetAddress address;
  if (!std::in_range<std::uint16_t>(port) ||
      enet_address_set_host(&address, text.substr(0, colon).c_str()) != 0)
    return std::nullopt;
  return UdpAddress{address.host, static_cast<std::uint16_t>(port)};
}

UdpStation::UdpStation(const std::optional<UdpAddress>& address, const Limits& limits, float longestSilence)
    : limits(limits), longestSilence(longestSilence) {
  constexpr size_t MostWaitingMessages = 8;  // for an earlier one that was lost; more are sent again
  const ENetAddress own = address ? ENetAddress{address->host, address->port} : ENetAddress{};
  host = enet_host_create(address ? &own : nullptr, limits.peers, ChannelCount, 0, 0);
  if (!host) return;
  host->duplicatePeers = limits.peersOfOneAddress;
  host->maximumPacketSize = limits.largestMessage;
  host->maximumWaitingData = MostWaitingMessages * limits.largestMessage;
  enet_socket_set_option(host->socket, ENET_SOCKOPT_RCVBUF, LargestServerMessage);
  enet_socket_set_option(host->socket, ENET_SOCKOPT_SNDBUF, LargestServerMessage);
}

UdpStation::~UdpStation() {
  if (host) enet_host_destroy(host);
}

std::uint16_t UdpStation::Port() const {
  return host->address.port;
}

UdpStation::Peer UdpStation::Enter(ENetPeer& peer) {
  const auto silence = static_cast<enet_uint32>(longestSilence * 1000);
  enet_peer_timeout(&peer, 0, silence, silence);
  peer.data = reinterpret_cast<void*>(++lastPeer);
  peers[lastPeer] = &peer;
  return lastPeer;
}

ENetPeer* UdpStation::Find(Peer peer) const {
  const auto found = peers.find(peer);
  return found == peers.end() ? nullptr : found->second;
}

UdpStation::Peer UdpStation::Connect(UdpAddress address, std::uint32_t word) {
  const ENetAddress other{address.host, address.port};
  ENetPeer* peer = enet_host_connect(host, &other, ChannelCount, word);
  return peer ? Enter(*peer) : 0;
}

void UdpStation::Disconnect(Peer peer, std::uint32_t word) {
  ENetPeer* found = Find(peer);
  if (!found) return;
  peers.erase(peer);
  found->data = nullptr;
  enet_peer_disconnect(found, word);
}

void UdpStation::DisconnectWhenSent(Peer peer, std::uint32_t word) {
  if (ENetPeer* found = Find(peer)) enet_peer_disconnect_later(found, word);
}

void UdpStation::DisconnectAllNow(std::uint32_t word) {
  for (const auto& [id, peer] : std::exchange(peers, {})) enet_peer_disconnect_now(peer, word);
}

void UdpStation::Send(std::span<const Peer> receivers, std::string_view bytes, bool mayBeLost) {
  ENetPacket* packet =
      enet_packet_create(bytes.data(), bytes.size(),
                         mayBeLost ? ENET_PACKET_FLAG_UNRELIABLE_FRAGMENT : ENET_PACKET_FLAG_RELIABLE);
  if (!packet) return;
  // The library holds what goes out to the limit of what comes in.
  host->maximumPacketSize = std::max(bytes.size(), limits.largestMessage);
  for (const Peer receiver : receivers)
    if (ENetPeer* peer = Find(receiver)) enet_peer_send(peer, mayBeLost ? QuickChannel : SureChannel, packet);
  host->maximumPacketSize = limits.largestMessage;
  if (packet->referenceCount == 0) enet_packet_destroy(packet);
}

void UdpStation::Flush() {
  enet_host_flush(host);
}

void UdpStation::Wait(float seconds) const {
  pollfd wanted{host->socket, POLLIN};
  poll(&wanted, 1, static_cast<int>(seconds * 1000));
}

// The library waits twice as long after each loss. One message lost a few times in a row would hold up all
// later ones for many seconds, or end the connection.
static void ResendSoon(ENetPeer& peer) {
  constexpr enet_uint32 LongestPause = 500;  // milliseconds, unless the round trip itself takes longer
  const enet_uint32 pause = std::max(LongestPause, peer.roundTripTime + 4 * peer.roundTripTimeVariance);
  ENetList* unanswered = &peer.sentReliableCommands;
  for (auto* one = enet_list_begin(unanswered); one != enet_list_end(unanswered); one = enet_list_next(one)) {
    auto& command = *reinterpret_cast<ENetOutgoingCommand*>(one);
    command.roundTripTimeout = std::min(command.roundTripTimeout, pause);
  }
  peer.nextTimeout = peer.host->serviceTime;
}

std::vector<UdpStation::News>& UdpStation::Receive() {
  constexpr size_t MostAtOnce = 4096;  // a flood must not keep the caller from answering
  news.clear();
  for (const auto& [id, peer] : peers)
    if (peer->earliestTimeout != 0) ResendSoon(*peer);
  for (ENetEvent event; news.size() < MostAtOnce && enet_host_service(host, &event, 0) > 0;) {
    Peer peer = reinterpret_cast<Peer>(event.peer->data);
    if (event.type == ENET_EVENT_TYPE_CONNECT) {
      // Otherwise states are dropped on purpose whenever the round trip wavers.
      event.peer->packetThrottleDeceleration = 0;
      news.push_back({News::Connected, peer ? peer : Enter(*event.peer), event.data});
    } else if (event.type == ENET_EVENT_TYPE_RECEIVE) {
      const auto* bytes = reinterpret_cast<const char*>(event.packet->data);
      news.push_back({News::Message, peer, 0, {bytes, bytes + event.packet->dataLength}});
      enet_packet_destroy(event.packet);
    } else {
      event.peer->data = nullptr;
      if (peers.erase(peer)) news.push_back({News::Disconnected, peer, event.data});
    }
  }
  return news;
}

std::uint32_t UdpStation::HostOf(Peer peer) const {
  const ENetPeer* found = Find(peer);
  return found ? found->address.host : 0;
}

size_t UdpStation::Backlog(Peer peer) const {
  ENetPeer* found = Find(peer);
  if (!found) return 0;
  size_t bytes = 0;
  ENetList* waiting = &found->outgoingCommands;
  for (auto* one = enet_list_begin(waiting); one != enet_list_end(waiting); one = enet_list_next(one))
    bytes += sizeof(ENetOutgoingCommand) + reinterpret_cast<ENetOutgoingCommand*>(one)->fragmentLength;
  return bytes;
}

void UdpStation::Count(Peer peer, WireCounts& counts) {
  constexpr std::int64_t Headers = 28;
  counts.bytesIn += std::exchange(host->totalReceivedData, 0) + Headers * host->totalReceivedPackets;
  counts.bytesOut += std::exchange(host->totalSentData, 0) + Headers * host->totalSentPackets;
  counts.packetsIn += std::exchange(host->totalReceivedPackets, 0);
  counts.packetsOut += std::exchange(host->totalSentPackets, 0);
  const ENetPeer* found = Find(peer);
  if (!found || found->state != ENET_PEER_STATE_CONNECTED) return;
  // The library's count of losses starts anew every few seconds.
  counts.resent += found->packetsLost - (found->packetsLost >= lossesCounted ? lossesCounted : 0);
  lossesCounted = found->packetsLost;
  counts.roundTrip = static_cast<int>(found->roundTripTime);
  counts.roundTripVariance = static_cast<int>(found->roundTripTimeVariance);
}
