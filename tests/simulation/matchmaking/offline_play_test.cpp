#include <set>

#include "environment/map_scene.h"
#include "match/match_manager.h"
#include "match/room_state.h"
#include "network/room_client.h"
#include "player/player.h"
#include "support/test_match.h"
#include "tuning/gamemodes.h"

TEST_CASE("a map that is started directly is an offline match with its bots") {
  OfflineMatch match({.gamemode = Gamemode::CTF, .bots = 7});
  CHECK(NetworkManager::IsOffline());
  CHECK(Gamemodes::CurrentGamemode().gamemode == Gamemode::CTF);
  REQUIRE(NetworkManager::Players().size() == 8);
  CHECK(NetworkManager::Find(1) == Player::LocalPlayer.Get());

  std::set<std::string> names;
  for (int id = 2; id <= 8; id++) {
    REQUIRE(NetworkManager::Find(id));
    CHECK(!NetworkManager::Find(id)->isMine);
    CHECK(RoomClient::FindMember(id)->name.starts_with("BOT "));
    names.insert(RoomClient::FindMember(id)->name);
  }
  CHECK(names.size() == 7);
}

TEST_CASE("a campaign level has its own bots, all of them enemies") {
  OfflineMatch match({.map = "FirstLight", .gamemode = Gamemode::Campaign, .bots = 2});
  CHECK(RoomClient::Members().size() == MapScene::Current()->Places().bots.size());
  for (const RoomMember& member : RoomClient::Members())
    if (member.isLocalOnly) CHECK(member.properties.Read("team", NoTeam) == AlienTeam);
  CHECK(Distance(Player::LocalPlayer->Object().Position(), MapScene::Current()->TeamSpawns(0)[0].position) <
        60);
}
