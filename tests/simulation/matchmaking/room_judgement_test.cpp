/*
 * Rooms are judged here from both ends: what a seeker makes of a listed room, and what a creator's
 * wish turns into. GetRoomResults gives nothing for an unreadable room, otherwise a ListedRoom
 * that says whether the list shows it; BestRoom then picks from such results by the player's
 * request, or returns null. Listed rooms are built with the same OptionsOfNewRoom that creation
 * uses, so a change to what it writes shows up in both halves.
 */
#include "matchmaking/room_judgement.h"

#include "core/ui_settings.h"
#include "matchmaking/room_wish.h"
#include "network/rooms/room.h"
#include "support/test_game.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"

namespace {
// Levels 10 and 11 lie on either side of the limit that Lobby sets, and level 10 itself still
// counts as a beginner's.
const RoomSeeker Beginner{"1", 10}, Veteran{"1", 11, 30}, Phone{"1", 11, 0, true},
    PhoneOnly{"1", 11, 0, true, true};

struct Lobby : TestGame {
  Lobby() {
    GameSettings::General().noobMatchMaxLevel = 10;
    GameSettings::General().forceNoobsToNotPlayWithPros = true;
  }

  // Starts from a room that Veteran would create and overwrites single properties, so a row names
  // only what differs from a good room.
  static RoomInfo Listed(const Properties& changes, int members = 5, int places = 20) {
    RoomInfo room{"room", members, places, true, OptionsOfNewRoom({.map = "Rift"}, Veteran).properties};
    for (const auto& [key, value] : changes) room.properties.Change(key, value);
    return room;
  }
  // Reads the new properties back through RoomState::Take, so a property written in a form that
  // Take refuses ends the test here.
  static RoomState Created(const RoomWish& wish, const RoomSeeker& creator) {
    RoomState state;
    REQUIRE(state.Take(OptionsOfNewRoom(wish, creator).properties));
    return state;
  }
};
}  // namespace

TEST_CASE_FIXTURE(Lobby, "a room that this game can't read or play is as good as absent") {
  const Properties faults[] = {{{"Version", "2"}},     {{"Version", Value()}}, {{"Map", "../Startup"}},
                               {{"Map", "Main"}},      {{"Map", 3}},           {{"Gamemode", 99}},
                               {{"Gamemode", "CTF"}},  {{"Password", 1}},      {{"RankPoints", Value()}},
                               {{"MobileOnly", "yes"}}};
  // Without this, the faults below could all be refused for something wrong with the unchanged
  // room.
  REQUIRE(GetRoomResults(Listed({}), Veteran));
  for (const Properties& fault : faults) {
    CAPTURE(fault.begin()->first);
    CHECK(!GetRoomResults(Listed(fault), Veteran));
  }
  CHECK(!GetRoomResults(Listed({}, 5, 31), Veteran));
}

TEST_CASE_FIXTURE(Lobby, "who sees a room in the list, and whom a search puts into it") {
  RoomInfo closed = Listed({});
  // Whether a room is open is a field of RoomInfo and not a property, so Listed can't change it.
  closed.isOpen = false;
  // Shown and taken are separate answers: a full room is shown but not taken, a ranked one near
  // the seeker is taken but not shown. Veteran carries a 30, so the room with 46 is 16 away and
  // fits, while 13.5 is 16.5 away and doesn't.
  const struct {
    std::string what;
    RoomInfo room;
    RoomSeeker seeker;
    PlayRequest request;
    bool isShown, isTaken;
  } rows[] = {
      {"plain", Listed({}), Veteran, {}, true, true},
      {"full", Listed({}, 20), Veteran, {}, true, false},
      {"between two maps", closed, Veteran, {}, false, false},
      {"private", Listed({{"Password", "x"}}), Veteran, {}, true, false},
      {"another mode", Listed({}), Veteran, {.gamemode = Gamemode::CTF}, true, false},
      {"the mode", Listed({{"Gamemode", Gamemode::CTF}}), Veteran, {.gamemode = Gamemode::CTF}, true, true},
      {"beginner among veterans", Listed({}), Beginner, {}, true, false},
      {"beginner among beginners", Listed({{"MaxLevel", 10}}), Beginner, {}, true, true},
      {"veteran among beginners", Listed({{"MaxLevel", 10}}), Veteran, {}, false, false},
      {"computer among phones", Listed({{"MobileOnly", true}}), Veteran, {}, false, false},
      {"phone among computers", Listed({}), Phone, {}, true, true},
      {"phone that wants phones", Listed({}), PhoneOnly, {}, false, false},
      {"no word on phones", Listed({{"MobileOnly", Value()}}), PhoneOnly, {}, true, true},
      {"ranked, unasked", Listed({{"RankPoints", 30.f}}), Veteran, {}, false, false},
      {"ranked, near", Listed({{"RankPoints", 46.f}}), Veteran, {.ranked = true}, false, true},
      {"ranked, far", Listed({{"RankPoints", 13.5f}}), Veteran, {.ranked = true}, false, false},
      {"unranked for a ranked wish", Listed({}), Veteran, {.ranked = true}, true, false},
  };
  for (const auto& row : rows) {
    CAPTURE(row.what);
    const std::vector<ListedRoom> rooms{GetRoomResults(row.room, row.seeker).value()};
    CHECK(rooms[0].canShowInRoomList == row.isShown);
    // With a single room to choose from, a null result means that this room was turned down.
    CHECK((BestRoom(rooms, row.request) != nullptr) == row.isTaken);
  }
}

TEST_CASE_FIXTURE(Lobby, "a search prefers a lively room to an empty and to a nearly full one") {
  std::vector<ListedRoom> rooms;
  // The expected 12 is neither first nor last, neither fewest nor most, so picking by position or
  // by plain count fails.
  for (const int members : {1, 19, 12, 5}) rooms.push_back(*GetRoomResults(Listed({}, members), Veteran));
  CHECK(BestRoom(rooms, {})->members == 12);
}

TEST_CASE_FIXTURE(Lobby, "what a new room takes from its creator") {
  UISettings::Set("MATCH_PLAYER_HEALTH", 2.f);
  // Without a password the creator's choices on voting and health are ignored, and a beginner's
  // level caps the room at 10. With one, both choices hold and the cap is 1000.
  const RoomState open = Created({.allowMapVoting = false}, Beginner);
  CHECK((open.MaxLevel == 10 && open.MapVoting && open.PlayerHealth == 1 && !open.IsRanked()));
  const RoomState locked = Created({.password = "x", .allowMapVoting = false}, Beginner);
  CHECK((locked.MaxLevel == 1000 && !locked.MapVoting && locked.PlayerHealth == 2));
  const RoomState ranked = Created({.gamemode = Gamemode::FFA, .ranked = true}, {"1", 50, 500});
  CHECK((ranked.Gamemode == Gamemode::Conquest && ranked.RankPoints == 80));
  CHECK(Created({.customRoom = true}, Phone).MobileOnly);
  CHECK(!Created({.customRoom = true}, Veteran).MobileOnly);
}
