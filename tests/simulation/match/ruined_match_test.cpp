// LABELS real_time
// What a master may leave behind, out of malice or by a fault, and how the next one mends it.
#include "matchmaking/room_judgement.h"
#include "matchmaking/room_wish.h"
#include "network/rooms/room_client.h"
#include "refereed.h"
#include "support/test_menu.h"
#include "tuning/gamemodes.h"

// Private, for there the master also sets the pace of time.
// Without a manager, its creator never begins the match.
static void EnterPrivateRoom(TestClient& me, BareMenu& menu, bool isBegun) {
  const RoomWish wish{.gamemode = Gamemode::TeamDeathmatch, .map = "NEWMARS", .password = "canyon"};
  EnterLobby(me);
  if (me.number == 0) {
    const RoomOptions options = OptionsOfNewRoom(wish, RoomSeeker::Local(menu.manager->MultiplayerVersion));
    if (!isBegun) menu.manager->Object().Discard();
    RoomClient::Create(options, "Ours", wish.password);
    me.Await(RoomClient::InRoom);
  }
  // The room must exist before the other client tries to join it.
  me.Meet();
  if (me.number == 1) menu.manager->JoinPrivateRoom("Ours", wish.password);
  // A creator without a manager gets no player, so it must not wait for one.
  if (me.number == 1 || isBegun) me.Await([] { return Player::LocalPlayer && !RoomClient::IsPaused(); });
  me.Meet();
  if (!isBegun) return;
  // A start time of now cuts the countdown short.
  RoomState::Set(&RoomState::MatchStartTime, RoomClient::Time());
  me.Await(MatchManager::MatchInProgress);
  me.Meet();
}

TEST_CASE("whatever the last master has written or said, the next one can play the match to its end") {
  // The list of maps is empty, so this end leaves nothing to vote for.
  const auto end = [] { Match().CallAll<&MatchManager::RpcMatchFinished>(0, std::vector<std::string>()); };
  const auto goOn = [] { Match().CallAll<&MatchManager::RpcLoadNextMap>("Rift"); };
  const struct {
    std::string what;
    Properties left;
    std::function<void()> said = [] {};
    bool isBegun = true;
    std::string map = "NEWMARS";
    // How long the master stays after its damage is done. The five seconds give the order to go to
    // Rift time to take effect, and still the match must stay on its map, as it hasn't ended.
    float stays = 0.2f;
  } rows[] = {
      {"no start", {{"MatchStartTime", 1e9}}},
      {"no end, no map, and time that stands still",
       {{"TimeRemaining", 1e30f},
        {"PointsToWin", 2'000'000'000},
        {"TeamOneKills", -1e30f},
        {"Map", "Nowhere"},
        {"TimeScale", 0.f}}},
      {"an end that nothing follows", {{"TimeRemaining", 1e9f}}, end},
      {"another map, and the order to go there", {{"Map", "Rift"}}, goOn, true, "NEWMARS", 5},
      {"no time before the match has begun", {{"TimeScale", 0.f}}, [] {}, false},
      {"no time on the way to the next map", {{"TimeScale", 0.f}}, [&] { end(), goOn(); }, true, "Rift"},
  };
  for (const auto& row : rows)
    TestClients().Run(2, [&](TestClient& me) {
      INFO(row.what);
      BareMenu menu(me);
      EnterPrivateRoom(me, menu, row.isBegun);
      if (me.number == 0) {
        // The calls go out before the properties, so that in the last row the end and the order
        // are given before time stops.
        row.said();
        RoomClient::SetRoomProperties(row.left);
        me.Run(row.stays);
        me.Hurry();
        return RoomClient::Disconnect();
      }
      me.Await(RoomClient::IsMaster);
      me.Hurry();
      const RoomState& room = RoomState::Current();
      const int goal = Gamemodes::CurrentGamemode().pointsToWin;
      // Either the old match has been mended or a new one has begun; what counts is that one is
      // running on the expected map.
      me.Await(
          [&] {
            return MatchManager::MatchInProgress() && !MatchManager::MatchStartingSoon() &&
                   !Match().matchFinished && Match().ThisScene == row.map;
          },
          60);
      CHECK(room.PointsToWin < 10 * goal);
      CHECK(room.Map == row.map);
      // A full goal's worth of points must end the match. Had the score of -1e30 stayed, a float
      // would swallow them without a trace.
      Match().AddPoints(AlienTeam, static_cast<float>(room.PointsToWin));
      me.Await([] { return Match().matchFinished; });
    });
}
