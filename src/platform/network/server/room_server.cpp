#include "network/server/room_server.h"

#include <unistd.h>

#include <algorithm>

#include "network/rooms/watch.h"

constexpr size_t MostGuests = 4000, NewcomersOfOneAddress = 20;
// What gathers during a rest leaves in one packet for each
// member. Packets are what costs, so a busy server rests longer.
constexpr double ShortestRest = 0.008, LongestRest = 0.025, RestForWork = 2;
constexpr size_t LargestBacklog = 2 * LargestServerMessage, LargestHoard = 32 * LargestBacklog;

RoomServer::RoomServer(const RoomServerOptions& options)
    : guestsOfOneAddress(options.guestsOfOneAddress), startedAt(WatchTime()) {
  const std::optional<UdpAddress> address = UdpAddress::Resolve(options.listen, options.port);
  if (!address) return;
  const bool isRough = options.roughness != Roughness{};
  const std::optional<UdpAddress> inner = isRough ? UdpAddress::Resolve("127.0.0.1", 0) : address;
  station = std::make_unique<UdpStation>(
      inner,
      UdpStation::Limits{MostGuests, guestsOfOneAddress + NewcomersOfOneAddress, 2 * LargestClientMessage},
      options.longestSilence);
  if (isRough && station->IsOpen())
    roughLine =
        std::make_unique<RoughLine>(*address, UdpAddress{inner->host, station->Port()}, options.roughness);
}

RoomServer::~RoomServer() {
  if (IsOpen()) station->DisconnectAllNow(static_cast<std::uint32_t>(Disconnection::ServerEnded));
}

void RoomServer::WaitForTurn(float seconds) {
  if (roughLine) return roughLine->Carry(ShortestRest / 2);
  if (const double rest = nextTurn - WatchTime(); rest > 0) usleep(static_cast<useconds_t>(rest * 1e6));
  station->Wait(seconds);
}

void RoomServer::Serve(float seconds) {
  WaitForTurn(seconds);
  const double start = WatchTime();
  const std::vector<UdpStation::News>& arrived = station->Receive();
  host.Advance(FirstRoomTime + WatchTime() - startedAt);
  for (const UdpStation::News& news : arrived) Take(news);
  station->Flush();
  DismissFarBehind();
  const double end = WatchTime();
  nextTurn = end + std::clamp((end - start) * RestForWork, ShortestRest, LongestRest);
}

void RoomServer::Take(const UdpStation::News& news) {
  switch (news.kind) {
    case UdpStation::News::Connected:
      if (news.word != RoomProtocol) return host.Dismiss(news.peer, Disconnection::WrongVersion);
      connected.insert(news.peer);
      host.Arrive(news.peer);
      return MakeWayFor(news.peer);
    case UdpStation::News::Message:
      return host.Take(news.peer, news.bytes);
    case UdpStation::News::Disconnected:
      connected.erase(news.peer);
      return host.Depart(news.peer);
  }
}

// Whoever holds all places of an address without playing must not keep out those who share it.
void RoomServer::MakeWayFor(GuestId newcomer) {
  std::vector<GuestId> neighbours;
  for (const GuestId guest : connected)
    if (station->HostOf(guest) == station->HostOf(newcomer)) neighbours.push_back(guest);
  if (neighbours.size() > guestsOfOneAddress) host.DismissIdlest(neighbours);
}

// Nobody can make the server hoard without end, alone or with many others.
void RoomServer::DismissFarBehind() {
  std::multimap<size_t, GuestId> behind;
  size_t hoard = 0;
  for (const GuestId guest : connected) {
    if (!IsBehind(guest)) continue;
    hoard += station->Backlog(guest);
    behind.emplace(station->Backlog(guest), guest);
  }
  for (; !behind.empty() && (behind.rbegin()->first > LargestBacklog || hoard > LargestHoard);
       behind.erase(std::prev(behind.end()))) {
    hoard -= behind.rbegin()->first;
    host.Dismiss(behind.rbegin()->second, Disconnection::FellBehind);
  }
}

// A member on a slow line gets no states until it has caught up.
void RoomServer::Send(std::span<const GuestId> guests, std::string_view bytes) {
  const bool mayBeLost = RoomMessage::MayBeLost(bytes);
  keepingUp.clear();
  for (const GuestId guest : guests)
    if (!mayBeLost || !IsBehind(guest)) keepingUp.push_back(guest);
  station->Send(keepingUp, bytes, mayBeLost);
}

void RoomServer::Dismiss(GuestId guest, Disconnection reason) {
  connected.erase(guest);
  station->Disconnect(guest, static_cast<std::uint32_t>(reason));
}
