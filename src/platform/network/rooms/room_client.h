// This machine's way into rooms, over the network or without one. Events are raised at the start of a frame,
// never within the call that causes them. What needs a room does nothing outside of one.
#pragma once
#include "base/event.h"
#include "network/rooms/room.h"
#include "network/rooms/room_failures.h"

ENUMERATION(Connection, None, Connecting, Lobby, Joining, Room, Leaving);

struct RoomTraffic;

class RoomClient {
 public:
  // Each ends the connection before. Create and Join may follow at once. The usual address is RoomsAddress().
  static void Connect(const std::string& address, const std::string& version);
  static void PlayOffline();
  static void Disconnect();
  static Connection State();
  static bool IsOffline();
  static inline Event<> reached;    // the server has answered, and takes this client in next
  static inline Event<> connected;  // and in the lobby
  static inline Event<Disconnection>
      disconnected;  // also when connecting fails; in a room, `left` comes first

  // Who is connected and in no room is in the lobby, whose list keeps itself up to date.
  static const std::vector<RoomInfo>& Rooms();
  static int PlayersOnServer();
  static void RequestList();  // raises `listed` even if nothing has changed; in a room too
  static inline Event<const std::vector<RoomInfo>&> listed;

  // With no name, the server gives one. With a password, only those who know it may join.
  static void Create(const RoomOptions& options, const std::string& name = "",
                     const std::string& password = "");
  static void Join(const std::string& name, const std::string& password = "");
  static void
  Leave();  // also ends a pause, and takes back a Create or Join. No place is kept for the member.
  static inline Event<> joined, left;
  static inline Event<> lineLost;  // in a room, which can still be read
  static inline Event<RoomRefusal> creationFailed, joinFailed;

  static const Room* Current();    // from `joined` until just before `left`
  static bool HasGivenPassword();  // to enter that room
  static bool InRoom() { return State() == Connection::Room; }
  static void SetOpen(bool isOpen);  // for the master
  static double Time();              // seconds; the same at all members, and all through a frame
  static int RoundTrip();            // milliseconds to the server and back; 0 without one

  static int OwnId();
  static const std::vector<RoomMember>& Members();
  static const RoomMember* FindMember(int id);
  static const std::string& OwnName();
  static void SetOwnName(const std::string& name);  // lasts from room to room
  // Offline only; gives the id, or 0. The bot is a member at once.
  static int AddBot(const std::string& name);
  static void RemoveBot(int id);
  static inline Event<const RoomMember&> memberJoined, memberLeft;

  static int MasterId();
  static bool IsMaster();
  // The master hands the role on, or a member takes it. It has happened when `masterChanged` says so.
  static void SetMaster(int member);
  static inline Event<int> masterChanged;

  // Empty where there is no such room or member: PropertiesOf(id).Read("kills", 0).
  static const Properties& RoomProperties() { return PropertiesOf(TheRoomItself); }
  static const Properties& PropertiesOf(int member);
  // The writer reads the new value at once, and no older one afterwards. Everybody, the writer too, is told
  // in the order in which the room took the writes.
  static void SetRoomProperties(const Properties& changes) { Write(TheRoomItself, changes); }
  static void SetMemberProperties(int member, const Properties& changes);
  static void SetRoomProperty(const std::string& key, const auto& value) {
    SetRoomProperties({{key, ToValue(value)}});
  }
  static void SetMemberProperty(int member, const std::string& key, const auto& value) {
    SetMemberProperties(member, {{key, ToValue(value)}});
  }
  static inline Event<const Properties&> roomPropertiesChanged;
  static inline Event<int, const Properties&, int> memberPropertiesChanged;  // the last one has written them

  // Holds back all that arrives, also when called from an event; of each view's states only the newest is
  // kept. Writes and calls still go out, and the connection lasts however long a frame takes.
  static void Pause();
  static void Resume();
  static bool IsPaused();
  static void SendNow();  // instead of at the end of the frame

  static RoomTraffic Traffic();             // in room_traffic.h
  static void CountTraffic(bool isWanted);  // it is on until somebody switches it off
  static bool CountsTraffic();
  static void ResetTraffic();  // and counts on

  // For the frame loop: at a frame's start, at its end, and when the game closes.
  static void Dispatch();
  static void Flush();
  static void Reset();

 private:
  static void Write(int holder, const Properties& changes);
};
