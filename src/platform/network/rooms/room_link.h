// A client's line to whoever keeps its rooms.
#pragma once
#include <memory>

#include "network/rooms/room_failures.h"
#include "network/udp_station.h"

class RoomLink {
 public:
  // It greets by itself: a first frame that draws a map may take longer than the server waits.
  static std::unique_ptr<RoomLink> Online(const std::string& address, std::string greeting);
  static std::unique_ptr<RoomLink> Offline();
  virtual ~RoomLink() = default;

  virtual void Send(std::string bytes) = 0;
  virtual void Flush() {}

  struct Arrivals {
    std::vector<std::string> messages;
    bool isReached = false;  // the other side has answered
    double time = 0;
    std::optional<Disconnection> end;  // nothing comes after these messages
    WireCounts counts;                 // since the line was opened
  };
  // Once in each frame. The caller has taken the messages of the last time out.
  virtual void Receive(Arrivals& arrivals) = 0;
};
