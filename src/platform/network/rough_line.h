// A bad network, for trying the game on one machine: stands before a server's port and delays, mixes up and
// loses the packets of both directions.
#pragma once
#include <map>

#include "base/random.h"
#include "network/udp_station.h"

struct Roughness {
  float delay = 0;   // seconds, each way
  float jitter = 0;  // the mean of what comes on top
  float loss = 0;    // the share of packets
  bool operator==(const Roughness&) const = default;
};

class RoughLine {
 public:
  RoughLine(UdpAddress front, UdpAddress server, Roughness roughness);
  ~RoughLine();
  RoughLine(const RoughLine&) = delete;
  bool IsOpen() const { return front >= 0; }
  std::uint16_t Port() const;
  void Carry(float seconds);  // for at most that long

 private:
  // Each client gets a socket of its own towards the server, which tells them apart by that.
  struct Client {
    UdpAddress address;
    int socket;
    double heardAt;
  };
  struct Packet {
    int socket;
    UdpAddress receiver;
    std::string bytes;
  };
  const int front;
  const UdpAddress server;
  const Roughness roughness;
  Random random{1};
  std::vector<Client> clients;
  std::multimap<double, Packet> underWay;  // by when they arrive

  void TakeIn(double now);
  void Delay(Packet packet, double now);
  Client& ClientAt(UdpAddress address);
  void ForgetSilent(double now);
};
