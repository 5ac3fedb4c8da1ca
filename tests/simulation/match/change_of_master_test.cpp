// LABELS real_time
#include "catalogue/body_class.h"
#include "network/rooms/room_client.h"
#include "refereed.h"
#include "room/players.h"
#include "support/test_fight.h"
#include "support/test_menu.h"

// Seconds until the room notices that a client has died. The waits below have to leave room for
// it.
constexpr float LongestSilence = 1.5f;

TEST_CASE("the clock and the points go on under the next master") {
  TestClients({}, LongestSilence).Run(2, [](TestClient& me) {
    Player& own = EnterMatchAlive(me, {.gamemode = Gamemode::Conquest});
    if (me.number == 0) {
      Match().conquestPoints[3]->Take({1, AlienTeam});
      RoomState::Set(&RoomState::TimeRemaining, 4);
      // The other client reaches its own Meet only after it has seen the point taken and the clock
      // below 4. So the master can't die before its news has arrived.
      me.Meet();
      me.Die();
    }
    MatchNews heard;
    me.Await([] { return Match().PointsHeldBy(AlienTeam) == 1 && Match().timeRemaining < 4; });
    me.Meet();
    // Less than 4 seconds are left on the clock and the silence lasts 1.5, so 6 are enough even if
    // the clock stood still until the next master took over.
    me.Await([] { return Match().matchFinished; }, 6);
    CHECK(RoomClient::IsMaster());
    CHECK(own.team == AlienTeam);
    CHECK(heard.results[0].won);
    CHECK(!RoomClient::Current()->isOpen);
  });
}

TEST_CASE("a round that the last master ended is not counted again") {
  TestClients({}, LongestSilence).Run(3, [](TestClient& me) {
    EnterMatch(me, {.gamemode = Gamemode::Elimination});
    MatchNews heard;
    me.Await([] { return Team(NoTeam).empty(); });
    Match().RestartMatchInTime(0.5f, false);
    me.Await([] { return MatchManager::MatchInProgress() && Player::LocalPlayer->visible; });
    me.Meet();
    if (me.number == 0) {
      Kill(*Player::LocalPlayer, *Players::Find(2));
      RoomState::Set(&RoomState::TimeRemaining, 0.1f);
    }
    me.Await([&] { return !heard.roundWinners.empty(); });
    // Everyone has heard the round's winner before the master dies, so the next master takes over
    // a round that is already counted.
    me.Meet();
    if (me.number == 0) me.Die();
    me.Await(MatchManager::MatchStartingSoon);
    // A second count would show here as another winner, or below as round 2 or a second point.
    CHECK(heard.roundWinners == std::vector{HumanTeam});
    CHECK(RoomState::Current().CurrentRound == 1);
    CHECK(RoomState::Current().TeamZeroKills == 1);
    CHECK(RoomState::Current().TeamOneKills == 0);
  });
}

TEST_CASE("a master that dies just as another takes its role is alive for itself too, as for the others") {
  TestClients({.delay = 0.1f}).Run(2, [](TestClient& me) {
    Player& own = EnterMatchAlive(me, {.gamemode = Gamemode::BattleRoyale});
    EndProtection(me);
    me.Meet();
    const Vector3 place = Players::Find(1)->Object().Position();
    if (me.number == 1) RoomClient::SetMaster(2);
    if (me.number == 0) {
      // News takes 0.1 seconds, so after 0.12 this client still takes itself for the master, as
      // the check makes sure. It then destroys its own robot in a role that the other client has
      // already claimed.
      me.Run(0.12f);
      CHECK(RoomClient::IsMaster());
      Destroy(own, *Players::Find(2));
      CHECK(own.news == LifeNews::Death);
    }
    me.Run(7);
    const Player& first = *Players::Find(1);
    // The new master's view has to win on both machines: the first robot is on the map, and still
    // near its old place, so it was not brought in anew elsewhere.
    CHECK(RoomClient::MasterId() == 2);
    CHECK((first.IsOnMap() && first.news != LifeNews::Death));
    CHECK(Distance(first.Object().Position(), place) < 10);
  });
}

TEST_CASE("a master that answers, but lets the match stand still, loses its role") {
  TestClients().Run(3, [](TestClient& me) {
    EnterMatchAlive(me);
    me.Meet();
    // Only the match stops. The client itself goes on running and answering, so silence can't be
    // what costs it the role.
    if (me.number == 0) Match().SetEnabled(false);
    me.Await([] { return RoomClient::MasterId() != 1; });
    me.Meet();
  });
}

TEST_CASE("nobody stays indestructible, or under an ability, because the last master wanted it") {
  TestClients().Run(2, [](TestClient& me) {
    EnterMatchAlive(me);
    EndProtection(me);
    me.Meet();
    Player& second = *Players::Find(2);
    if (me.number == 0) {
      // Values that no match would reach, left behind for the next master. The start time of 1e9
      // lies so far ahead that an ability timed by it would not end within the test.
      second.Publish({{"health", 1e6f},
                      {"shield", 1e6f},
                      {"abilities_in_use", std::vector<Value>{int(ClassType::Assault)}},
                      {"ability_start_times", std::vector<Value>{1e9}},
                      {"ability_starters", std::vector<Value>{2}}});
      me.Run(0.3f);
      return RoomClient::Disconnect();
    }
    // Without this wait the checks could pass simply because the values had never arrived.
    me.Await([&] { return second.health > 1e5f; });
    me.Await(RoomClient::IsMaster);
    me.Run(0.1f);
    CHECK(second.health <= second.maxHealthCached * 1.3f);
    CHECK(second.shield <= second.maxShieldCached);
    me.Run(12);
    CHECK(!second.abilitiesInUse.at(0).InUse());
  });
}

TEST_CASE("whoever lines up for the next round has not died, whatever the next master thinks") {
  TestClients().Run(2, [](TestClient& me) {
    EnterMatchAlive(me, {.gamemode = Gamemode::Elimination});
    me.Meet();
    Match().RestartMatchInTime(10, false);
    // While robots line up for a round none of them is alive, which a new master could mistake for
    // deaths. The ten seconds of countdown leave time to hand over the role in just that state.
    me.Await([] { return std::ranges::none_of(Players::All(), &Player::IsAlive); });
    me.Meet();
    if (me.number == 0) RoomClient::SetMaster(2);
    me.Await([] { return RoomClient::MasterId() == 2; });
    me.Run(0.5f);
    for (const Player* robot : Players::All()) CHECK(robot->deaths == 0);
  });
}
