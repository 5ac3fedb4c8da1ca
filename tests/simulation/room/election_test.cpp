#include <doctest/doctest.h>

#include "network/rooms/room_client.h"
#include "support/test_match.h"

TEST_CASE("when the master's game hangs but stays connected, another takes over") {
  TestClients({.delay = 0.005f}).Run(2, [](TestClient& me) {
    EnterMatch(me);
    me.Run(3);
    CHECK(RoomClient::MasterId() == 1);
    if (me.number == 0) return RoomClient::Pause();
    me.Await([] { return RoomClient::IsMaster(); });
  });
}
