// LABELS real_time
#include "room/room_state.h"

#include "match/match_manager.h"
#include "network/rooms/room_client.h"
#include "room/players.h"
#include "support/test_match.h"

TEST_CASE("only the master writes the room, the others follow, and the next master writes on") {
  TestClients().Run(2, [](TestClient& me) {
    EnterMatch(me);
    const RoomState& room = RoomState::Current();
    // Both clients write, 10 from the master and 11 from the other. The master sees its own value
    // at once, and the other has to end up with 10 too, so its 11 came to nothing.
    RoomState::Set(&RoomState::FlagHolder, 10 + me.number);
    if (me.number == 0) CHECK(room.FlagHolder == 10);
    me.Await([&] { return room.FlagHolder == 10; });
    me.Meet();
    if (me.number == 0) me.Die();

    RoomClient::SetMaster(RoomClient::OwnId());
    // Writes count only from the master, so the two below have to wait until the role has really
    // passed over.
    me.Await(IsMasterClient);
    // The same 11 that was refused above now holds.
    RoomState::Set(&RoomState::FlagHolder, 11);
    RoomState::Set(&RoomState::Password, "mine now");
    me.Run(0.2f);
    CHECK(room.FlagHolder == 11);
    CHECK(!MatchManager::InPrivateRoom());
  });
}

TEST_CASE("a value of the wrong kind leaves the old one, and the rest of its change holds") {
  TestGame game;
  RoomClient::PlayOffline();
  RoomClient::Create({.properties = {{"PointsToWin", 50}}});
  game.Run(0.1f);
  // Text cannot become the number PointsToWin, so 50 stays, while 7.f in the same change is taken
  // as 7.
  RoomClient::SetRoomProperties({{"PointsToWin", "many"}, {"Gamemode", 99}, {"TeamOneKills", 7.f}});
  game.Run(0.1f);
  CHECK(RoomState::Current().PointsToWin == 50);
  CHECK(RoomState::Current().TeamOneKills == 7);
}

TEST_CASE("a far start is the wait for players, a near one freezes everybody") {
  OfflineMatch match;
  const struct {
    double startsIn;
    bool isWarmup, isFrozen;
  } rows[] = {{100.5, true, false}, {99.9, false, true}, {0.1, false, true}, {-0.1, false, false}};
  // Somewhere between 99.9 and 100.5 s before the start the wait turns into the freeze, and both
  // are over once the start has passed.
  for (const auto& row : rows) {
    CAPTURE(row.startsIn);
    RoomState::Set(&RoomState::MatchStartTime, RoomClient::Time() + row.startsIn);
    CHECK(MatchManager::Warmup() == row.isWarmup);
    CHECK(MatchManager::FreezeMovement() == row.isFrozen);
    // Shooting is barred exactly when movement is frozen, so it stays allowed during the warmup.
    CHECK(MatchManager::ShootingDisabled() == row.isFrozen);
  }
}
