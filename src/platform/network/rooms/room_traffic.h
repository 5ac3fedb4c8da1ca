// What has passed between this client and its server since it connected, or since the counters were reset.
#pragma once
#include "network/udp_station.h"

struct RoomTraffic : WireCounts {
  std::int64_t messagesIn = 0, messagesOut = 0;
  // In seconds by the watch.
  double duration = 0, longestBetweenSends = 0, longestBetweenDispatches = 0, longestEvent = 0;
  int longestEventKind = 0;  // its place in RoomMessage::Any
};
