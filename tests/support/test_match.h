// The real game in a match, without menu or loading screen:
//
//   OfflineMatch match;                                   // on a flat yard, alone
//   OfflineMatch match({.map = "NEWMARS", .gamemode = Gamemode::CTF, .bots = 7});
//   TestClients().Run(2, [](TestClient& me) { EnterMatch(me); ... });
//
// Afterwards Player::LocalPlayer and all other robots are there, waiting to be spawned.
#pragma once
#include "matchmaking/network_manager.h"
#include "support/test_clients.h"

// The map where none is named: 400 m square with its top at height 0. Team 0 has four places round z = -60,
// team 1 round z = 60, and eight free ones lie on a circle of 100 m. Five conquest points stand at z = 160.
constexpr const char* FlatYard = "FlatYard";
void PutFlatYard(EmptyGame& game, const std::string& name = FlatYard);  // also to stand in for a real map

enum class Bots { Dummies, Thinking };  // dummies keep the template's parts, and do what the test tells them
// For a game that needs something done first.
void StartMatch(EmptyGame& game, DirectStart start, Bots bots = Bots::Dummies);

class OfflineMatch : public TestGame {
 public:
  explicit OfflineMatch(const DirectStart& start = {}) { StartMatch(*this, start); }
};

// Brings in the robot of this machine as the spawn screen does, and offline all bots too. Returns once they
// stand on the ground: Player& robot = SpawnIn(match);
enum class Countdown { Skipped, Kept };  // robots stand frozen while it runs
Player& SpawnIn(EmptyGame& game, Countdown countdown = Countdown::Skipped);
void EnterLobby(TestClient& me);
// For all clients at once: enters the match, and returns when each sees every robot alive.
Player& EnterMatchAlive(TestClient& me, const DirectStart& start = {});
// Puts a robot that is simulated here somewhere else, at rest.
void PutAt(Player& robot, const Pose& pose);

// For all clients at once. Client 0 is member 1 and the master, and so on.
void EnterMatch(TestClient& me, DirectStart start = {});
