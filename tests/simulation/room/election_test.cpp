// LABELS real_time
#include <doctest/doctest.h>

#include "network/rooms/room_client.h"
#include "player/player.h"
#include "support/test_match.h"

TEST_CASE("a master whose machine is slow hands its role to one that answers quickly") {
  TestClients({.delay = 0.005f}).Run(3, [](TestClient& me) {
    EnterMatch(me);
    CHECK(RoomClient::MasterId() == 1);
    if (me.number == 0) me.frameTime = 0.4f;
    me.Await([] { return RoomClient::MasterId() != 1; }, 40);
    me.Meet();
    CHECK(RoomClient::Members().size() == 3);
  });
}

TEST_CASE("when the master's game hangs but stays connected, another takes over") {
  TestClients({.delay = 0.005f}).Run(2, [](TestClient& me) {
    EnterMatch(me);
    me.Run(3);
    CHECK(RoomClient::MasterId() == 1);
    if (me.number == 0) return RoomClient::Pause();
    me.Await([] { return RoomClient::IsMaster(); });
  });
}

// Each measures afresh now and then, and rarely all others at the same moment.
TEST_CASE("where all lines are equally slow, the master keeps its role") {
  TestClients({.delay = 0.125f, .jitter = 0.04f}).Run(3, [](TestClient& me) {
    const Player& own = EnterMatchAlive(me);
    int changes = 0;
    RoomClient::masterChanged.Subscribe(own, [&](int) { changes++; });
    me.Meet();
    me.Hurry();
    me.Run(150);
    CHECK(changes == 0);
  });
}
