// What RoomClient and the views know together. Nothing outside this folder needs it.
#pragma once
#include <deque>
#include <set>

#include "network/rooms/room_link.h"
#include "network/rooms/room_messages.h"
#include "network/rooms/room_traffic.h"
#include "network/rooms/sending_limit.h"

// The stay in one room.
struct RoomStay {
  Room room;
  int ownId = 0, viewsPlaced = 0;
  // Own writes that the room has not answered yet, by holder
  // and key. They came after all that arrives meanwhile.
  RecycledMap<std::pair<int, std::string>, int> unanswered;
  std::set<std::pair<int, std::string>> unsent;  // own writes that wait, by holder and key
  SendingAccount account;
  std::map<int, RoomMessage::State> heldStates;  // during a pause, by view
  double nextStatesAt = 0;
};

// One connection, from Connect or PlayOffline to its end.
struct ClientSession {
  std::unique_ptr<RoomLink> link;
  RoomLink::Arrivals arrivals;
  std::deque<RoomMessage::Any, Recycling<RoomMessage::Any>> inbox;
  size_t heldBytes = 0;
  bool isOffline = false, isGreeted = false, isJoining = false, isLeaving = false, isPaused = false;
  bool hasGivenPassword = false;  // to enter the room

  std::vector<RoomInfo> rooms;
  int players = 0;
  std::optional<RoomStay> stay;

  RoomTraffic traffic;
  std::optional<RoomTraffic> trafficAtPause;  // while nothing is counted
  WireCounts countsAtReset;
  double countedSince = 0, sentAt = 0, dispatchedAt = 0;

  static ClientSession& Current();
  RoomStay* ActiveStay() { return stay && !isLeaving ? &*stay : nullptr; }
  // False, with a line in the log, where the server would not take it.
  bool Send(const RoomMessage::Any& message, std::string_view what = "a message");
  static bool CanBeSent(const RoomMessage::Any& message, std::string_view what);  // the same, without sending
  void TakeInRoom(RoomMessage::Any& message);
  void SendWaitingWrites(bool areDue = false);
};
