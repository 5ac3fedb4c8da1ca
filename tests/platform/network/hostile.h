// For tests of what a peer may get wrong.
#pragma once
#include "base/log.h"
#include "base/random.h"
#include "network/rooms/room_messages.h"

struct LogLines : Trackable {
  int count = 0;
  LogLines() {
    Log::written.Subscribe(*this, [this](LogLevel, const std::string&) { count++; });
  }
};

// A message of any kind that would make sense in a small room, often cut, lengthened or with bytes changed.
inline std::string DamagedMessage(Random& random) {
  using M = RoomMessage;
  const int member = random.Whole(-1, 5), other = random.Whole(0, 5);
  const int view = random.Whole(0, 2) ? 7 : other * ViewsOfEachMember + random.Whole(0, 3);
  const Properties properties{{Text("key", other), 1.5f}, {"list", ToValue(std::vector{1, 2})}, {"key1", {}}};
  Room room;
  room.members = {{1, "one", properties}, {2, "two"}};
  room.master = other;
  const M::Any messages[] = {M::Time{1, 2},
                             M::Hello{},
                             M::List{member > 1, 3, {room.Info()}, {"Test"}},
                             M::Create{"Test", "name", {.properties = properties, .listedKeys = {"list"}}},
                             M::Join{"Test", "name"},
                             M::Refused{},
                             M::Entered{room, member},
                             M::Leave{},
                             M::MemberJoined{{member, "name", properties, other == 1}},
                             M::MemberLeft{member},
                             M::Renamed{member, "name"},
                             M::MasterChanged{member, other},
                             M::DoorSet{member > 0},
                             M::Written{member, properties, other},
                             M::Placed{{view, other, "Crate"}},
                             M::Removed{view},
                             M::Call{view, member, "Say", {"word"}, 1, other},
                             M::State{view, random.Real(0, 1e6f), {"load", std::string(26, 'a')}}};
  static_assert(std::size(messages) == std::variant_size_v<M::Any>);
  std::string bytes = *M::Encode(messages[random.Whole(0, std::size(messages))]);
  while (!bytes.empty() && random.Whole(0, 3) == 0) {
    const int place = random.Whole(0, static_cast<int>(bytes.size())), harm = random.Whole(0, 4);
    if (harm == 0)
      bytes.resize(place);
    else
      bytes.replace(place, 1, harm == 1 ? random.Whole(0, 12) : 1, static_cast<char>(random.Whole(0, 256)));
  }
  return bytes;
}
