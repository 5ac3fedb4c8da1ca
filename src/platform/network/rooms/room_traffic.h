// What has passed between this client and its server since it connected, or since the counters were reset.
#pragma once
#include "network/udp_station.h"

struct RoomTraffic : WireCounts {
  std::int64_t messagesIn = 0, messagesOut = 0;
  // In seconds by the watch.
  double duration = 0, longestBetweenSends = 0, longestBetweenDispatches = 0;
  struct Handling {
    double seconds = 0;
    int kind = 0;                // the message's place in RoomMessage::Any
  } longestEvent, longestReply;  // what came by itself, and what this client had asked for
};
