// One UDP port and its connections, over which messages arrive surely and in order, or quickly or not at all.
// For one thread at a time.
#pragma once
#include <cstdint>
#include <deque>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

struct _ENetHost;
struct _ENetPacket;
struct _ENetPeer;

struct UdpAddress {
  std::uint32_t host = 0;  // in the network's byte order
  std::uint16_t port = 0;
  // "HOST:PORT", or "HOST" with the usual port. May wait long for a name server.
  static std::optional<UdpAddress> Resolve(const std::string& text, std::uint16_t usualPort);
};

struct WireCounts {
  std::int64_t bytesIn = 0, bytesOut = 0;  // with the headers of IP and UDP
  std::int64_t packetsIn = 0, packetsOut = 0, resent = 0;
  int roundTrip = 0, roundTripVariance = 0;  // milliseconds
};

class UdpStation {
 public:
  using Peer = std::int64_t;  // never given twice
  struct News {
    enum Kind { Connected, Message, Disconnected } kind;
    Peer peer;
    std::uint32_t word;  // what the other side said as it connected or disconnected; 0 where it fell silent
    std::string bytes;
  };

  struct Limits {
    size_t peers = 1, peersOfOneAddress = 4095;
    size_t largestMessage = 4 << 20;  // of those that come in
  };
  // With no address, it only calls others. Peers that don't answer for that many seconds are given up.
  UdpStation(const std::optional<UdpAddress>& address, const Limits& limits, float longestSilence);
  ~UdpStation();
  UdpStation(const UdpStation&) = delete;
  bool IsOpen() const { return host != nullptr; }
  std::uint16_t Port() const;

  Peer Connect(UdpAddress address, std::uint32_t word);
  void Disconnect(Peer peer, std::uint32_t word);          // drops what waits to be sent
  void DisconnectWhenSent(Peer peer, std::uint32_t word);  // its news says when
  void DisconnectAllNow(std::uint32_t word);

  // What must not be lost leaves with the next Flush or Receive, small messages together.
  void Send(std::span<const Peer> receivers, std::string_view bytes, bool mayBeLost);
  void Flush();
  void Wait(float seconds) const;  // until something arrives; any thread may
  std::vector<News>& Receive();    // good until the next call

  std::uint32_t HostOf(Peer peer) const;      // as in its address
  size_t Backlog(Peer peer) const;            // bytes that it has not confirmed yet
  void Count(Peer peer, WireCounts& counts);  // adds what happened since the last time

 private:
  _ENetHost* host;
  const Limits limits;
  const float longestSilence;
  // The library goes through all that it holds for a peer at every turn, so it is given little at a time.
  struct Line {
    _ENetPeer* peer = nullptr;
    std::deque<std::shared_ptr<std::string>> waiting;  // packets of whole messages; some wait for many peers
    size_t waitingBytes = 0, bytesUnderWay = 0;
  };
  struct Parcel;
  std::unordered_map<Peer, Line> lines;
  Peer lastPeer = 0;
  std::uint32_t lossesCounted = 0;
  std::vector<News> news;

  Peer Enter(_ENetPeer& peer);
  _ENetPeer* Find(Peer peer) const;
  void Give(_ENetPeer* peer, std::uint8_t channel, _ENetPacket* packet);
  void SendQuickly(std::span<const Peer> receivers, std::string_view bytes);
  void HandOver(Peer peer, Line& line, size_t mostUnderWay);
  void HandOverAll();
  void Unpack(Peer peer, std::string_view packet);
  void DropStrangers();
};
