// LABELS real_time
// Several games in one room, each in a process of its own.
#include <doctest/doctest.h>

#include "base/log.h"
#include "catalogue/body.h"
#include "catalogue/saved_loadout.h"
#include "core/colors.h"
#include "input/pilot.h"
#include "network/rooms/room_client.h"
#include "objects/scene.h"
#include "picture/visual.h"
#include "robot/player.h"
#include "room/players.h"
#include "room/room_state.h"
#include "support/test_match.h"

// Saves the hull for both sides, because a client can't know yet which one it will be given.
static void Choose(BodyType body) {
  for (const int team : {HumanTeam, AlienTeam}) SavedLoadout::SaveBodyTypeForTeam(team, body);
}

static bool IsSeen(int id) {
  const Player* robot = Players::Find(id);
  return robot && robot->IsOnMap();
}

static bool IsSeenAs(int id, BodyType body) {
  return IsSeen(id) && Players::Find(id)->body->TypeOfBody == body;
}

TEST_CASE("three meet, one late; one comes back as another robot; the map changes; the master is killed") {
  TestClients({}, 1.5f).Run(3, [](TestClient& me) {
    PutFlatYard(me, "Rift");
    Choose(me.number == 1 ? BodyType::MiniBot : BodyType::Standard);
    // The clients join one by one and meet after each turn. That fixes the order: client 0 becomes
    // player 1, client 1 becomes player 2 on the other side, and the checks below rely on it.
    for (int turn = 0; turn < me.count; turn++) {
      if (turn == me.number) {
        StartMatch(me, {.gamemode = Gamemode::Conquest, .room = TestClient::RoomName});
        Player& robot = SpawnIn(me);
        // Places follow the turn, 0, 10 and 20 along x, which the others later work out again as
        // ten times the player's ID less one.
        PutAt(robot, {{10.f * float(turn), 0, 0}});
      }
      me.Meet();
    }
    me.Await([] { return IsSeenAs(1, BodyType::Standard) && IsSeenAs(2, BodyType::MiniBot) && IsSeen(3); });
    me.Run(0.5f);
    for (const Player* robot : Players::All()) {
      CHECK(Distance(robot->Object().Position(), {10.f * float(robot->playerID - 1), 0, 0}) < 1);
      CHECK(robot->team == (robot->playerID == 2 ? AlienTeam : HumanTeam));
      CHECK(robot->health == doctest::Approx(robot->maxHealthCached));
      const Colors& colors = Colors::Current();
      CHECK(robot->figure->coat.eyes ==
            (robot->SameTeamAsLocalPlayer ? colors.teamColor : colors.enemyColor));
    }
    me.Meet();

    Player& second = *Players::Find(2);
    // The first client kills the second robot, so the owner has to learn of its own death from the
    // network.
    if (me.number == 0) {
      second.health = 0;
      second.PublishVitals();
    }
    me.Await([&] { return !second.visible; });
    me.Meet();
    if (second.isMine) {
      // The new hull is saved before the request, since the respawn reads the loadout.
      Choose(BodyType::SquareBot);
      for (int press = 0; press < 2; press++) Pilot::Current().RequestRespawnNoDelay();
    }
    me.Await([] { return IsSeen(2); });
    // Read as soon as the robot is on the map. If the place came later than the robot, it would
    // still be near x = 10, where it died.
    CHECK_MESSAGE(second.Object().Position().z > 45, "it is at its base from the first frame on");
    me.Await([&] { return IsSeenAs(2, BodyType::SquareBot) && second.health == second.maxHealthCached; });
    me.Meet();
    CHECK_MESSAGE(second.respawnID == 2, "the second press puts nobody back");

    RoomState::Set(&RoomState::Map, "Rift");
    // A client loads the map only after it has the room's new value, so that the two can't
    // disagree.
    me.Await([] { return RoomState::Current().Map == "Rift"; });
    NetworkManager::Instance->LoadNextMap("Rift");
    me.Await([] { return Scenes::Active().name == "Rift" && !RoomClient::IsPaused(); });
    me.Run(0.2f);
    // The old robots must not be carried over: nobody is on the new map until SpawnIn below.
    for (const Player* robot : Players::All()) CHECK(!IsSeen(robot->playerID));
    me.Meet();
    if (me.number == 0) me.Die();

    // The other two have to notice both that a player is gone and that the role of master has
    // passed on.
    me.Await([] { return Players::All().size() == 2 && RoomClient::MasterId() != 1; });
    SpawnIn(me);
    me.Await([] { return IsSeenAs(2, BodyType::SquareBot) && IsSeen(3); });
    CHECK(Log::errors == 0);
  });
}
