// LABELS real_time
#include <doctest/doctest.h>

#include "hud/hud.h"
#include "match/match_manager.h"
#include "network/rooms/room_client.h"
#include "support/screen.h"
#include "support/test_menu.h"

TEST_CASE("everybody reads the name of the map that the room has moved on to") {
  TestClients().Run(2, [](TestClient& me) {
    BareMenu menu(me);
    HUD::PlaceEvenUnseen();
    EnterMatch(me, {.map = "Rift", .gamemode = Gamemode::FFA});
    me.Await([] { return IsOnScreen("Match/Name"); });
    CHECK(TextAt("Match/Name") == "The Rift");
    me.Meet();
    // Only the master sends the call, so the two clients don't both order the change; each then
    // waits for it on its own.
    if (RoomClient::IsMaster()) MatchManager::Instance->CallAll<&MatchManager::RpcLoadNextMap>("Needles");
    // The name alone could still be the old map's, so the wait asks for the new map too.
    me.Await([] { return BareMenu::IsOnMap("Needles") && IsOnScreen("Match/Name"); });
    CHECK(TextAt("Match/Name") == "Needles");
    me.Meet();
  });
}
