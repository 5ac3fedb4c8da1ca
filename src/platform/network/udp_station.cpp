#include "network/udp_station.h"

#include <enet/enet.h>
#include <poll.h>

#include <algorithm>

#include "base/text.h"
#include "network/rooms/room_messages.h"
#include "network/rooms/watch.h"
#include "network/wire.h"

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
  lines[lastPeer].peer = &peer;
  return lastPeer;
}

ENetPeer* UdpStation::Find(Peer peer) const {
  const auto found = lines.find(peer);
  return found == lines.end() ? nullptr : found->second.peer;
}

UdpStation::Peer UdpStation::Connect(UdpAddress address, std::uint32_t word) {
  const ENetAddress other{address.host, address.port};
  ENetPeer* peer = enet_host_connect(host, &other, ChannelCount, word);
  return peer ? Enter(*peer) : 0;
}

void UdpStation::Disconnect(Peer peer, std::uint32_t word) {
  ENetPeer* found = Find(peer);
  if (!found) return;
  lines.erase(peer);
  found->data = nullptr;
  enet_peer_disconnect(found, word);
}

void UdpStation::DisconnectWhenSent(Peer peer, std::uint32_t word) {
  const auto found = lines.find(peer);
  if (found == lines.end()) return;
  HandOver(peer, found->second, SIZE_MAX);
  enet_peer_disconnect_later(found->second.peer, word);
}

void UdpStation::DisconnectAllNow(std::uint32_t word) {
  for (const auto& [id, line] : std::exchange(lines, {})) enet_peer_disconnect_now(line.peer, word);
}

void UdpStation::Give(ENetPeer* peer, std::uint8_t channel, ENetPacket* packet) {
  // The library holds what goes out to the limit of what comes in.
  host->maximumPacketSize = std::max(packet->dataLength, limits.largestMessage);
  enet_peer_send(peer, channel, packet);
  host->maximumPacketSize = limits.largestMessage;
}

void UdpStation::SendQuickly(std::span<const Peer> receivers, std::string_view bytes) {
  ENetPacket* packet = enet_packet_create(bytes.data(), bytes.size(), ENET_PACKET_FLAG_UNRELIABLE_FRAGMENT);
  if (!packet) return;
  for (const Peer receiver : receivers)
    if (ENetPeer* peer = Find(receiver)) Give(peer, QuickChannel, packet);
  if (packet->referenceCount == 0) enet_packet_destroy(packet);
}

void UdpStation::Send(std::span<const Peer> receivers, std::string_view bytes, bool mayBeLost) {
  if (mayBeLost) return SendQuickly(receivers, bytes);
  constexpr size_t FullPacket = 1300;  // still leaves in one piece
  WireWriter framed;
  framed.Put(bytes.size());
  framed.bytes += bytes;
  const auto packet = std::make_shared<std::string>(std::move(framed.bytes));
  for (const Peer receiver : receivers) {
    const auto found = lines.find(receiver);
    if (found == lines.end()) continue;
    Line& line = found->second;
    line.waitingBytes += packet->size();
    if (line.waiting.empty() || line.waiting.back()->size() + packet->size() > FullPacket) {
      line.waiting.push_back(packet);
      continue;
    }
    std::shared_ptr<std::string>& last = line.waiting.back();
    if (last.use_count() > 1) last = std::make_shared<std::string>(*last);
    *last += *packet;
  }
}

// Lies with the library until the peer has confirmed it.
struct UdpStation::Parcel {
  UdpStation& station;
  const Peer receiver;
  const std::shared_ptr<std::string> bytes;

  static void Drop(ENetPacket* packet) {
    const std::unique_ptr<Parcel> parcel(static_cast<Parcel*>(packet->userData));
    const auto line = parcel->station.lines.find(parcel->receiver);
    if (line != parcel->station.lines.end()) line->second.bytesUnderWay -= parcel->bytes->size();
  }
};

void UdpStation::HandOver(Peer peer, Line& line, size_t mostUnderWay) {
  while (!line.waiting.empty() && line.bytesUnderWay < mostUnderWay) {
    auto* parcel = new Parcel{*this, peer, std::move(line.waiting.front())};
    line.waiting.pop_front();
    line.waitingBytes -= parcel->bytes->size();
    line.bytesUnderWay += parcel->bytes->size();
    ENetPacket* packet = enet_packet_create(parcel->bytes->data(), parcel->bytes->size(),
                                            ENET_PACKET_FLAG_RELIABLE | ENET_PACKET_FLAG_NO_ALLOCATE);
    packet->userData = parcel;
    packet->freeCallback = Parcel::Drop;
    Give(line.peer, SureChannel, packet);
    if (packet->referenceCount == 0) enet_packet_destroy(packet);
  }
}

void UdpStation::HandOverAll() {
  constexpr size_t MostUnderWay = 128 * 1024;  // twice as much as the library sends without an answer
  for (auto& [id, line] : lines) HandOver(id, line, MostUnderWay);
}

// The library reads the time of day. After a sleep, or when somebody sets the clock, it would take every peer
// for silent.
static void KeepTime() {
  constexpr int Noticed = 100;
  const auto awake = static_cast<enet_uint32>(static_cast<std::uint64_t>(AwakeTime() * 1000));
  if (std::abs(static_cast<int>(awake - enet_time_get())) > Noticed) enet_time_set(awake);
}

void UdpStation::Flush() {
  KeepTime();
  HandOverAll();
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

void UdpStation::Unpack(Peer peer, std::string_view packet) {
  for (WireReader reader(packet);;) {
    std::string message;
    reader.Take(message);
    if (message.empty()) return;
    news.push_back({News::Message, peer, 0, std::move(message)});
  }
}

// Who asks for a connection and never completes it, or never
// confirms its end, holds a place that somebody else could have.
void UdpStation::DropStrangers() {
  constexpr Peer LongestStay = 2000;  // milliseconds
  std::vector<ENetPeer*> strangers;
  const std::span all(host->peers, host->peerCount);
  for (ENetPeer& peer : all) {
    if (peer.state != ENET_PEER_STATE_ACKNOWLEDGING_CONNECT && peer.state != ENET_PEER_STATE_DISCONNECTING)
      continue;
    // One that has no number is given a negative one, by when it came.
    if (!peer.data) peer.data = reinterpret_cast<void*>(-Peer{host->serviceTime});
    if (reinterpret_cast<Peer>(peer.data) < 0) strangers.push_back(&peer);
  }
  if (strangers.empty()) return;
  size_t taken = 0;
  std::unordered_map<enet_uint32, size_t> takenByAddress;
  for (const ENetPeer& peer : all) {
    if (peer.state == ENET_PEER_STATE_DISCONNECTED) continue;
    taken++;
    takenByAddress[peer.address.host]++;
  }
  const auto age = [&](const ENetPeer* peer) {
    return host->serviceTime + reinterpret_cast<Peer>(peer->data);
  };
  // Some places stay free for those who come until the next turn.
  const auto isFull = [](size_t used, size_t places) { return used > places - places / 20; };
  std::ranges::sort(strangers, std::greater(), age);
  for (ENetPeer* peer : strangers) {
    size_t& byAddress = takenByAddress[peer->address.host];
    if (age(peer) < LongestStay && !isFull(taken, limits.peers) &&
        !isFull(byAddress, limits.peersOfOneAddress))
      continue;
    taken--;
    byAddress--;
    enet_peer_reset(peer);
    peer->data = nullptr;
  }
}

std::vector<UdpStation::News>& UdpStation::Receive() {
  constexpr size_t MostAtOnce = 4096;  // a flood must not keep the caller from answering
  news.clear();
  KeepTime();
  HandOverAll();
  for (const auto& [id, line] : lines)
    if (line.peer->earliestTimeout != 0) ResendSoon(*line.peer);
  DropStrangers();
  for (ENetEvent event; news.size() < MostAtOnce && enet_host_service(host, &event, 0) > 0;) {
    Peer peer = reinterpret_cast<Peer>(event.peer->data);
    if (event.type == ENET_EVENT_TYPE_CONNECT) {
      // Otherwise states are dropped on purpose whenever the round trip wavers.
      event.peer->packetThrottleDeceleration = 0;
      news.push_back({News::Connected, peer > 0 ? peer : Enter(*event.peer), event.data});
    } else if (event.type == ENET_EVENT_TYPE_RECEIVE) {
      const std::string_view bytes(reinterpret_cast<const char*>(event.packet->data),
                                   event.packet->dataLength);
      if (event.channelID == SureChannel)
        Unpack(peer, bytes);
      else
        news.push_back({News::Message, peer, 0, std::string(bytes)});
      enet_packet_destroy(event.packet);
    } else {
      event.peer->data = nullptr;
      if (lines.erase(peer)) news.push_back({News::Disconnected, peer, event.data});
    }
  }
  return news;
}

std::uint32_t UdpStation::HostOf(Peer peer) const {
  const ENetPeer* found = Find(peer);
  return found ? found->address.host : 0;
}

size_t UdpStation::Backlog(Peer peer) const {
  const auto found = lines.find(peer);
  return found == lines.end() ? 0 : found->second.waitingBytes + found->second.bytesUnderWay;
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
