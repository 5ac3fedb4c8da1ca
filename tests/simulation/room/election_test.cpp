// LABELS real_time
#include <doctest/doctest.h>

#include <netinet/in.h>
#include <unistd.h>

#include <atomic>
#include <thread>

#include "base/text.h"
#include "network/rooms/room_client.h"
#include "network/server_addresses.h"
#include "robot/player.h"
#include "room/master_client_finder.h"
#include "room/players.h"
#include "support/test_match.h"

TEST_CASE("a master whose machine is slow hands its role to one that answers quickly") {
  TestClients({.delay = 0.005f}).Run(3, [](TestClient& me) {
    EnterMatch(me);
    CHECK(RoomClient::MasterId() == 1);
    // The client numbered 0 holds id 1 and so the role. Frames of 0.8 s stand in for a slow
    // machine.
    if (me.number == 0) me.frameTime = 0.8f;
    // All three wait for the change, the slow one too, so the new master has to be known to the
    // old one as well.
    me.Await([] { return RoomClient::MasterId() != 1; }, 40);
    me.Meet();
    // The role moves without anybody being dropped: the slow client still counts among the three.
    CHECK(RoomClient::Members().size() == 3);
  });
}

TEST_CASE("when the master's game hangs but stays connected, another takes over") {
  TestClients({.delay = 0.005f}).Run(2, [](TestClient& me) {
    EnterMatch(me);
    me.Run(3);
    CHECK(RoomClient::MasterId() == 1);
    // Ends this client's part while its game is paused, so the wait below belongs to the other
    // client alone.
    if (me.number == 0) return RoomClient::Pause();
    me.Await([] { return RoomClient::IsMaster(); });
  });
}

// The way to the room server for one client alone.
struct OwnLine {
  // Port 0 lets the system choose a free one, which the test then reads from Port().
  RoughLine line{{htonl(INADDR_LOOPBACK), 0}, *UdpAddress::Resolve(RoomsAddress(), 0), {}};
  std::atomic<bool> isCut = false, isOver = false;
  // Members are initialised in order of declaration, so the thread has to stay last: it uses the
  // line and both flags at once. They are atomic because the test's thread sets them while this
  // one reads.
  std::thread carrier{[this] {
    while (!isOver) isCut ? void(usleep(1000)) : line.Carry(0.001f);
  }};
  // The thread must have ended before the line it carries is destroyed, and destroying a
  // std::thread that is still joinable would end the program.
  ~OwnLine() {
    isOver = true;
    carrier.join();
  }
};

TEST_CASE("who was cut off for some seconds leaves the master's role where it is") {
  TestClients().Run(3, [](TestClient& me) {
    std::optional<OwnLine> line;
    // Has to happen before EnterMatch, so that the connection already runs through the line that
    // is cut later.
    if (me.number == 2) fixedRoomsAddress = Text("127.0.0.1:", line.emplace().line.Port());
    EnterMatch(me);
    me.Run(10);
    if (line) line->isCut = true;
    me.Run(5);
    if (line) line->isCut = false;
    me.Run(5);
    CHECK(RoomClient::MasterId() == 1);
    CHECK(RoomClient::Members().size() == 3);
    me.Meet();
  });
}

// Each measures afresh now and then, and rarely all others at the same moment.
TEST_CASE("a master that is being measured afresh keeps its role") {
  TestClients().Run(3, [](TestClient& me) {
    Player& own = EnterMatchAlive(me);
    int changes = 0;
    RoomClient::masterChanged.Subscribe(own, [&](int) { changes++; });
    for (float seconds = 0; seconds < 10; seconds += me.frameTime) {
      for (const Player* robot : Players::All()) {
        auto& finder = *robot->Object().Find<MasterClientFinder>();
        // The averages are made equal, so that the master differs from the others just in having 1
        // check against their 3. Both values are written again before each frame, for 10 s of game
        // time.
        finder.totalLatencyChecksReceived = robot->playerID == RoomClient::MasterId() ? 1 : 3;
        finder.averageRoundTripTime = 0.3f;
      }
      me.Run(me.frameTime);
    }
    CHECK(changes == 0);
  });
}
