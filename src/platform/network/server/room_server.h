// Keeps the rooms of many clients on one UDP port.
#pragma once
#include <memory>

#include "network/rough_line.h"
#include "network/server/room_host.h"
#include "network/server_addresses.h"

struct RoomServerOptions {
  std::string listen = "0.0.0.0";
  std::uint16_t port = DefaultRoomsPort;  // 0 takes any that is free
  float longestSilence = 8;               // seconds, after which a client counts as gone
  size_t guestsOfOneAddress = 200;        // a school or a company may share one
  Roughness roughness;
};

class RoomServer : private GuestOutlet {
 public:
  explicit RoomServer(const RoomServerOptions& options);
  ~RoomServer() override;
  bool IsOpen() const { return station && station->IsOpen() && (!roughLine || roughLine->IsOpen()); }
  std::uint16_t Port() const { return roughLine ? roughLine->Port() : station->Port(); }

  void Serve(float seconds);  // one turn, after waiting at most about this long for something to arrive

 private:
  std::unique_ptr<UdpStation> station;
  std::unique_ptr<RoughLine> roughLine;
  RoomHost host{*this, RoomHost::Serves::Network};
  std::set<GuestId> connected;
  std::vector<GuestId> keepingUp;
  const size_t guestsOfOneAddress;
  const double startedAt;
  double nextTurn = 0;

  void WaitForTurn(float seconds);
  void Take(const UdpStation::News& news);
  void MakeWayFor(GuestId newcomer);
  void DismissFarBehind();
  void Send(std::span<const GuestId> guests, std::string_view bytes) override;
  void Dismiss(GuestId guest, Disconnection reason) override;
  size_t Backlog(GuestId guest) const override { return station->Backlog(guest); }
  std::uint32_t AddressOf(GuestId guest) const override { return station->HostOf(guest); }
};
