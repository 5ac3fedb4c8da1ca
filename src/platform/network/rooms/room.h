// A room and its members, the same on the server, at a client, and in a game without a network.
#pragma once
#include "base/members.h"
#include "network/rooms/properties.h"

// The owner is the member whose property is written, or to whom the view belongs. A client acts for its bots.
ENUMERATION(Allowed, Nobody, Master, Owner, OwnerOrMaster, Anyone);
// In the order of a Value's kinds.
ENUMERATION(PropertyKind, Any, Bool, Int, Long, Float, Double, Text, Vector, List);

struct RoomRight {
  MEMBERS(RoomRight);
  FIELD(std::string,
        name);  // "acc_*" stands for all that begin so, and "acc_#" for those with a number there
  FIELD(Allowed, allowed) = Allowed::Nobody;
  FIELD(PropertyKind, kind) = PropertyKind::Any;
  // Of calls on one view and of placings, by one member. What goes
  // beyond is dropped; a few seconds' worth may come at once.
  FIELD(float, eachSecond) = 10;
  FIELD(int, standing) = 100;     // of a template: how many one owner may have
  FIELD(bool, isForAll) = false;  // a call that must not reach some alone, or they would play another match
  bool operator==(const RoomRight&) const = default;
};

// Who may do what. The first row that fits holds; beside each list stands what holds where none does.
struct RoomRights {
  MEMBERS(RoomRights);
  FIELD(std::vector<RoomRight>, roomProperties);    // the master
  FIELD(std::vector<RoomRight>, memberProperties);  // the owner or the master
  FIELD(std::vector<RoomRight>, templates);         // anyone
  FIELD(std::vector<RoomRight>, calls);             // anyone
  bool operator==(const RoomRights&) const = default;
};

constexpr int MostPlacesInRoom = 20;
constexpr size_t HeaviestProperties = 48 * 1024;  // of the room, and of each member
// A property that the rights name in full may be written however full its holder is, while it is small.
constexpr size_t HeaviestNamedProperty = 256;

struct RoomOptions {
  MEMBERS(RoomOptions);
  FIELD(int, places) = MostPlacesInRoom;
  FIELD(bool, isOpen) = true;
  FIELD(bool, isListed) = true;
  FIELD(Properties, properties);
  FIELD(std::vector<std::string>, listedKeys);  // the properties that the lobby shows
  FIELD(RoomRights, rights);
};

// What the lobby shows of a room.
struct RoomInfo {
  MEMBERS(RoomInfo);
  FIELD(std::string, name);
  FIELD(int, members) = 0;
  FIELD(int, places) = 0;
  FIELD(bool, isOpen) = true;
  FIELD(Properties, properties);
  bool operator==(const RoomInfo&) const = default;
};

// Keep the id, not a pointer: members move when others come and go.
struct RoomMember {
  MEMBERS(RoomMember);
  FIELD(int, id) = 0;  // from 1 in the order of arrival; never given twice in a room
  FIELD(std::string, name);
  FIELD(Properties, properties);
  FIELD(bool, isLocalOnly) = false;  // a bot
};

struct PlacedTemplate {
  MEMBERS(PlacedTemplate);
  FIELD(int, view) = 0;
  FIELD(int, owner) = 0;
  FIELD(std::string, name);
  FIELD(Pose, pose);
};

// The views that member N places have the ids from N times this. Those below stand in scenes.
constexpr int ViewsOfEachMember = 1000;
constexpr int LastMemberId = INT32_MAX / ViewsOfEachMember - 1;
constexpr int TheRoomItself = 0;  // where a member's id says whose properties are meant

class Room : public RoomOptions {
  MEMBERS(Room, RoomOptions);
  FIELD(std::string, name);
  FIELD(std::vector<RoomMember>, members);
  FIELD(int, master) = 0;              // the member who decides
  std::vector<PlacedTemplate> placed;  // travels apart, since a newcomer must have loaded the map first

  const RoomMember* Find(int id) const;
  RoomMember* Find(int id);
  bool IsBot(int id) const;
  const Properties* PropertiesOf(int holder) const;
  Properties* PropertiesOf(int holder);
  int OwnerOf(int view) const;  // 0 where there is no such view
  RoomInfo Info() const;
  void RemoveMember(int id);  // with what it owns
  void RemoveView(int view);

  // The server decides by these. A client asks them too, so that it never shows what the others won't see.
  Properties Permitted(int writer, int holder, const Properties& changes) const;
  bool MayPlace(int placer, const PlacedTemplate& wanted) const;
  bool MayCall(int caller, int view, const RoomRight* right, bool isToAll) const;  // by the row of the call
  // The row that holds for it, or none.
  const RoomRight* RightOfCall(std::string_view operation) const;
  const RoomRight* RightOfTemplate(std::string_view name) const;
  bool ActsFor(int member, int owner) const { return owner == member || IsBot(owner); }

 private:
  bool MayWrite(int writer, int holder, const RoomRight* right, const Value& value) const;
  bool Allows(Allowed allowed, int member, int owner) const;
};
