/*
 * Two clients write the same room property at once, and both must end with the master's value.
 * Then the master dies and the other takes over and writes.
 */
#include "match/room_state.h"

#include "match/match_manager.h"
#include "network/room_client.h"
#include "support/test_match.h"

TEST_CASE("only the master writes the room, the others follow, and the next master writes on") {
  TestClients().Run(2, [](TestClient& me) {
    EnterMatch(me);
    const RoomState& room = RoomState::Current();
    // Client 0 writes 10 and client 1 writes 11; the 11 must be lost.
    RoomState::Set(&RoomState::FlagHolder, 10 + me.number);
    if (me.number == 0) CHECK(room.FlagHolder == 10);
    me.Await([&] { return room.FlagHolder == 10; });
    me.Meet();
    if (me.number == 0) me.Die();

    RoomClient::SetMaster(RoomClient::OwnId());
    me.Await(NetworkManager::IsMasterClient);
    RoomState::Set(&RoomState::FlagHolder, 11);
    RoomState::Set(&RoomState::Password, "mine now");
    me.Run(0.2f);
    CHECK(room.FlagHolder == 11);
    // A password written into a running room doesn't make it private.
    CHECK(!MatchManager::InPrivateRoom());
  });
}
