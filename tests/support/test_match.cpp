/*
 * Brings the real game into a match, offline or with several clients, and the robots onto the
 * ground. StartMatch loads the map and waits until the match is prepared, EnterMatch lets clients
 * do so in turn, and SpawnIn takes the robots from having a team to standing on the map. Waits
 * that run out throw, so a test stops at the step that failed.
 */
#include "support/test_match.h"

#include <stdexcept>

#include "base/text.h"
#include "bots/offline_player.h"
#include "input/pilot.h"
#include "match/match_manager.h"
#include "match/spawnpoint.h"
#include "network/rooms/room_client.h"
#include "physics/rigid_body.h"
#include "robot/player.h"
#include "room/players.h"
#include "room/room_state.h"

// The text begins with a comma, so it can only follow another object in the list.
static std::string SpawnPlace(const char* tag, Vector3 at, float yaw) {
  return Text(R"(, {"name": "Spawn", "tag": ")", tag, R"(", "position": [)", at.x, ", 0, ", at.z,
              R"(], "rotation": [0, )", yaw, R"(, 0], "components": [{"Spawnpoint": {}}]})");
}

void PutFlatYard(EmptyGame& game, const std::string& name) {
  std::string objects = R"({"name": "Match", "from": "Match"}, {"name": "Floor", "position": [0, -5, 0],
                            "components": [{"BoxCollider": {"size": [400, 10, 400], "isFixed": true}}]})";
  for (const float x : {-18.f, -6.f, 6.f, 18.f})
    objects += SpawnPlace(TeamSpawnTags[0], {x, 0, -60}, 0) + SpawnPlace(TeamSpawnTags[1], {x, 0, 60}, 180);
  for (float yaw = 0; yaw < 360; yaw += 45)
    objects += SpawnPlace(FFASpawnTag, Euler({0, yaw, 0}) * Forward * -100, yaw);
  for (int id = 0; id < 5; id++)
    objects += Text(R"(, {"name": "Point", "position": [)", id * 60 - 120, R"(, 0, 160], "components": [)",
                    R"({"ConquestPoint": {"pointID": )", id,
                    R"(}}], "children": [{"name": "Spawn", "position": [0, 0, 25]}]})");
  game.Put("scenes/" + name, Text(R"({"objects": [)", objects, "]}"));
}

void StartMatch(EmptyGame& game, DirectStart start, Bots bots) {
  const Trackable listener;
  // Subscribed before the start, as bots may be placed while it runs.
  NetworkManager::botPlaced.Subscribe(listener, [bots](Player& robot) {
    robot.Object().Find<OfflinePlayer>()->SetEnabled(bots == Bots::Thinking);
  });
  if (start.map.empty()) PutFlatYard(game, start.map = FlatYard);
  game.Load(start.map);
  NetworkManager::Open().StartDirectly(start);
  bool isPrepared = false;
  NetworkManager::gamePrepared.Subscribe(listener, [&](const MatchOpening&) { isPrepared = true; });
  if (!game.RunUntil([&] { return isPrepared; }, 30)) throw std::runtime_error("the match never began");
}

void EnterMatch(TestClient& me, DirectStart start) {
  start.room = TestClient::RoomName;
  for (int turn = 0; turn < me.count; turn++) {
    if (turn == me.number) StartMatch(me, start);
    // Meeting after each turn keeps the order: client 1 starts only once client 0 is in. Every
    // client has to go through all turns, or the others wait in vain.
    me.Meet();
  }
  me.Await([&] { return std::ssize(Players::All()) == me.count; });
  me.Meet();
}

static void SkipCountdown() {
  if (MatchManager::FreezeMovement()) RoomState::Set(&RoomState::MatchStartTime, RoomClient::Time());
}

Player& SpawnIn(EmptyGame& game, Countdown countdown) {
  const auto await = [&](const std::function<bool(const Player*)>& holds, const char* failure) {
    // Robots simulated elsewhere count as ready, since this machine can't bring them in.
    const auto holdsHere = [&](const Player* robot) { return !robot->IsSimulatedHere() || holds(robot); };
    if (!game.RunUntil([&] { return std::ranges::all_of(Players::All(), holdsHere); }, 20))
      throw std::runtime_error(failure);
  };
  // A team comes first, because the spawn places depend on it.
  await([](const Player* robot) { return robot->team != NoTeam; }, "a robot got no team");
  if (!Player::LocalPlayer->IsAlive()) Pilot::Current().RequestRespawnNoDelay();
  for (Player* robot : Players::All())
    if (robot->IsSimulatedHere() && !robot->isMine && !robot->IsAlive())
      robot->RequestRespawnToMasterClient(-1);
  await(&Player::IsOnMap, "a robot never came in");
  if (countdown == Countdown::Skipped) SkipCountdown();
  game.Run(0.1f);
  // Wings and rotors may stay in the air, so they needn't touch the ground.
  await(
      [](const Player* robot) { return robot->hasGroundThisFrame || robot->HasWings() || robot->HasRotor(); },
      "a robot never landed");
  return *Player::LocalPlayer;
}

void EnterLobby(TestClient& me) {
  NetworkManager::ConnectToServer();
  me.Await([] { return RoomClient::State() == Connection::Lobby; });
}

Player& EnterMatchAlive(TestClient& me, const DirectStart& start) {
  EnterMatch(me, start);
  Player& robot = SpawnIn(me);
  // SpawnIn waits only for robots simulated here; those of the other clients are awaited now.
  me.Await([] { return std::ranges::all_of(Players::All(), &Player::IsOnMap); });
  me.Meet();
  SkipCountdown();
  me.Await([] { return !MatchManager::FreezeMovement(); });
  me.Meet();
  return robot;
}

void PutAt(Player& robot, const Pose& pose) {
  robot.rigidbody->Place(pose);
  robot.rigidbody->SetVelocity({});
  robot.rigidbody->SetSpin({});
  // No frame runs here, so the centre is brought along by hand.
  robot.UpdateCenterPosition();
}
