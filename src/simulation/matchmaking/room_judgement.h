// What a room of the lobby means to this player, and which one a search takes.
#pragma once
#include <optional>
#include <vector>

#include "matchmaking/matchmaking_state.h"
#include "room/room_state.h"

struct RoomInfo;

// The player who looks for a room.
struct RoomSeeker {
  std::string version;
  int rank = 0;
  float rankedPoints = 0;
  bool isOnPhone = false, wantsOnlyMobileRooms = false;

  static RoomSeeker Local(const std::string& version);
};

struct RoomResults {
  bool canShowInRoomList = false;
  bool roomFull = false;
  bool roomClosed = false;  // as between two maps
  bool playerLevelTooHigh = false;
  bool playerLevelTooLow = false;  // bars joining, but doesn't hide the room
  bool isMismatchPlatformToShowRoom = false;
  bool isRankTooFar = false;  // of a ranked room
};

struct ListedRoom : RoomResults {
  std::string name;  // the server's, by which it is joined
  int members = 0, places = 0;
  RoomState state;  // as far as the lobby shows it

  bool CanJoinRoom(bool requireRanked) const;
  std::vector<std::string> PlayerNames() const;
};

// None for a room that is of another version, or names a map or mode that this game doesn't have.
std::optional<ListedRoom> GetRoomResults(const RoomInfo& room, const RoomSeeker& seeker);
const ListedRoom* BestRoom(const std::vector<ListedRoom>& rooms, const PlayRequest& request);
