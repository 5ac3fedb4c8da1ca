// LABELS real_time
#include "network/local_servers.h"

#include <doctest/doctest.h>
#include <sys/wait.h>

#include "base/text.h"
#include "network/rooms/room_client.h"
#include "support/test_clients.h"

static std::uint16_t FreePort() {
  return UdpStation(UdpAddress{}, {}, 1).Port();
}

TEST_CASE("a server that one game has started outlasts that game for the next, and ends after the last") {
  const LocalServer server{"room_server", FreePort()};
  TestClients().Run(2, [&](TestClient& me) {
    if (me.number == 0) REQUIRE(KeepServing(server));
    me.Meet();
    REQUIRE(KeepServing(server));
    me.Meet();
    if (me.number == 0) me.Die();
    me.Meet();
    CHECK(waitpid(-1, nullptr, WNOHANG) == -1);  // this one has started none
    RoomClient::Connect(Text("127.0.0.1:", server.port), "");
    me.CreateRoom();
    LetGo(server);
    me.Await([] { return RoomClient::State() == Connection::None; });
    me.Await([&] { return UdpStation(UdpAddress{0, server.port}, {}, 1).IsOpen(); });
  });
}

TEST_CASE("a server is needed for as long as any game holds it") {
  const LocalServer server{"any", FreePort()};
  LocalGames games(server.program, server.port);
  CHECK(!games.AreGone(60));  // the game that started it has yet to come
  REQUIRE(KeepServing(server));
  CHECK(!games.AreGone(0));
  LetGo(server);
  CHECK(games.AreGone(0));
}

TEST_CASE("a missing program and a taken port are failures") {
  const UdpStation squatter(UdpAddress{}, {}, 1);
  CHECK(!KeepServing({"no_such_server", squatter.Port()}));
  CHECK(!KeepServing({"room_server", squatter.Port()}));
}
