// LABELS real_time
#include <doctest/doctest.h>

#include "network/rooms/room_client.h"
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
