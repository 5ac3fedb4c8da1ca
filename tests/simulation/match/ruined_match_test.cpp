// LABELS real_time
// What a master may leave behind, out of malice or by a fault, and how the next one mends it.
#include "network/rooms/room_client.h"
#include "refereed.h"
#include "tuning/gamemodes.h"

TEST_CASE("whatever the last master has written, the next one can play the match to its end") {
  const struct {
    std::string what;
    Properties left;
    bool isFinished = false;
  } rows[] = {
      {"no start", {{"MatchStartTime", 1e9}}},
      {"no end", {{"TimeRemaining", 1e30f}, {"PointsToWin", 2'000'000'000}, {"TeamOneKills", -1e30f}}},
      {"an end that nothing follows", {{"TimeRemaining", 1e9f}}, true},
      {"no map", {{"Map", "Nowhere"}}},
  };
  for (const auto& row : rows)
    TestClients().Run(2, [&](TestClient& me) {
      INFO(row.what);
      EnterMatchAlive(me, {.gamemode = Gamemode::TeamDeathmatch});
      me.Meet();
      if (me.number == 0) {
        RoomClient::SetRoomProperties(row.left);
        if (row.isFinished) Match().CallAll<&MatchManager::RpcMatchFinished>(0, std::vector<std::string>());
        me.Run(0.2f);
        return RoomClient::Disconnect();
      }
      me.Await(RoomClient::IsMaster);
      me.Hurry();
      const RoomState& room = RoomState::Current();
      const int goal = Gamemodes::CurrentGamemode().pointsToWin;
      me.Await(
          [&] {
            return MatchManager::MatchInProgress() && !MatchManager::MatchStartingSoon() &&
                   !Match().matchFinished;
          },
          60);
      CHECK(room.PointsToWin < 10 * goal);
      CHECK(room.Map == Match().ThisScene);
      Match().AddPoints(AlienTeam, static_cast<float>(room.PointsToWin));
      me.Await([] { return Match().matchFinished; });
    });
}
