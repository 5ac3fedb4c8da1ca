#include <set>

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
