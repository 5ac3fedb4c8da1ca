// All that clients and the room server say to each other. Most go both ways: a client asks with a message,
// and the server, if it agrees, passes the same one on.
#pragma once
#include "network/rooms/room.h"
#include "network/rooms/room_failures.h"

// To be raised with every change to a record in this file or in room.h, or to how they are written.
constexpr std::uint32_t RoomProtocol = 3;
constexpr size_t LargestClientMessage = 32 * 1024, LargestServerMessage = 4 * 1024 * 1024;
constexpr double FirstRoomTime = 1000;  // so that a time that was never set lies long ago

struct RoomMessage {
  struct Time {
    MEMBERS(Time);
    FIELD(double, askedAt) = 0;
    FIELD(double, atServer) = 0;
  };
  struct Hello {
    MEMBERS(Hello);
    FIELD(std::string, version);  // only games of one version meet
  };
  struct List {
    MEMBERS(List);
    FIELD(bool, isWhole) = true;
    FIELD(int, players) = 0;
    FIELD(std::vector<RoomInfo>, rooms);
    FIELD(std::vector<std::string>, gone);
  };
  struct Create {
    MEMBERS(Create);
    FIELD(std::string, room);
    FIELD(std::string, memberName);
    FIELD(RoomOptions, options);
    FIELD(std::string, password);  // that all others must know; the server tells nobody
  };
  struct Join {
    MEMBERS(Join);
    FIELD(std::string, room);
    FIELD(std::string, memberName);
    FIELD(std::string, password);
  };
  struct Refused {
    MEMBERS(Refused);
    FIELD(bool, wasCreation) = false;
    FIELD(RoomRefusal, reason){};
  };
  struct Entered {
    MEMBERS(Entered);
    FIELD(Room, room);
    FIELD(int, ownId) = 0;
  };
  struct Leave {
    MEMBERS(Leave);
  };

  struct MemberJoined {
    MEMBERS(MemberJoined);
    FIELD(RoomMember, member);
  };
  struct MemberLeft {
    MEMBERS(MemberLeft);
    FIELD(int, member) = 0;
  };
  struct Renamed {
    MEMBERS(Renamed);
    FIELD(int, member) = 0;
    FIELD(std::string, name);
  };
  struct MasterChanged {
    MEMBERS(MasterChanged);
    FIELD(int, from) = 0;
    FIELD(int, to) = 0;
  };
  struct DoorSet {
    MEMBERS(DoorSet);
    FIELD(bool, isOpen) = true;
  };
  // The writer gets every key back: with its own value, or, where that was refused, with the one that holds.
  struct Written {
    MEMBERS(Written);
    FIELD(int, holder) = TheRoomItself;
    FIELD(Properties, changes);
    FIELD(int, writer) = 0;
  };
  struct Placed {
    MEMBERS(Placed);
    FIELD(PlacedTemplate, what);
  };
  struct Removed {
    MEMBERS(Removed);
    FIELD(int, view) = 0;
  };
  struct Call {
    static constexpr int ToOthers = 0, ToMaster = -1;
    MEMBERS(Call);
    FIELD(int, view) = 0;
    FIELD(int, receiver) = ToOthers;
    FIELD(std::string, operation);
    FIELD(std::vector<Value>, arguments);
    FIELD(double, sentAt) = 0;
    FIELD(int, sender) = 0;
    FIELD(bool, wasMaster) = false;
  };
  struct State {
    MEMBERS(State);
    FIELD(int, view) = 0;
    FIELD(double, sentAt) = 0;
    FIELD(std::vector<std::string>, parts);  // one for each streamed component; empty where it had no news
  };

  using Any = std::variant<Time, Hello, List, Create, Join, Refused, Entered, Leave, MemberJoined, MemberLeft,
                           Renamed, MasterChanged, DoorSet, Written, Placed, Removed, Call, State>;

  static std::optional<std::string> Encode(const Any& message);  // none where no reader would take it
  static std::optional<Any> Decode(std::string_view bytes);
  // Times and states are stale before they could be sent again; all else arrives, and in order.
  static bool MayBeLost(std::string_view bytes);
  static bool IsTime(std::string_view bytes);
};

// A peer's text, fit for one line of the log.
std::string Quoted(std::string_view text);
// Held to what a room keeps of a name, without cutting a letter in two.
std::string ShortName(std::string_view name);
