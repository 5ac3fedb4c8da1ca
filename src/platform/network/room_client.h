// This machine's way into rooms, over the network or without one.
#pragma once
#include "base/event.h"
#include "network/room.h"

enum class Connection { None, Connecting, Lobby, Joining, Room };

class RoomClient {
 public:
  static void Connect(const std::string& address);  // an empty one plays offline
  static void Disconnect();
  static Connection State();

  static void Create(const std::string& name, const RoomOptions& options);
  static void Join(const std::string& name);
  static void Leave();
  static Room* Current();
  static int OwnId();
  static bool IsMaster();
  static double Time();  // the same at all members

  // The writer reads the new value at once; everybody is told in the order in which the room took the writes.
  static void SetProperty(const std::string& key, Value value);
  static void SetMemberProperty(int member, const std::string& key, Value value);

  static void Pause();  // holds everything back
  static void Resume();
  static void Dispatch();  // for the frame loop, at its start
  static void Flush();     // and at its end

  static inline Event<const std::vector<RoomInfo>&> listed;
  static inline Event<> joined, left;
  static inline Event<const RoomMember&> memberJoined, memberLeft;
  static inline Event<const Values&> propertiesChanged;
  static inline Event<int, const Values&> memberPropertiesChanged;
  static inline Event<int> masterChanged;
};
