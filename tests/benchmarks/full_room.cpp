/*
 * Fills a room with as many clients as it holds and has each play the same script. A client enters
 * a team match, drives for two minutes of the room's time and reports its traffic, its share of a
 * core and what it saw. The reports are printed together once Run has returned them all.
 */
#include <cstdio>

#include "base/clock.h"
#include "base/log.h"
#include "benchmarks/benchmark.h"
#include "input/pilot.h"
#include "network/rooms/room_client.h"
#include "network/rooms/room_traffic.h"
#include "robot/player.h"
#include "room/players.h"
#include "support/test_match.h"

// Twenty whole games drive about in one room for two minutes.
BENCHMARK(full_room) {
  const auto play = [](TestClient& me) {
    me.frameTime = 1 / 30.f;
    Player& robot = EnterMatchAlive(me, {.gamemode = Gamemode::TeamDeathmatch});
    int masterChanges = 0;
    const Trackable listener;
    RoomClient::masterChanged.Subscribe(listener, [&](int) { masterChanges++; });
    // Starts the count only now, so that joining the room does not show in the rates.
    RoomClient::ResetTraffic();
    const double milliseconds = LeastMilliseconds(1, [&] {
      for (const double end = RoomClient::Time() + 120; RoomClient::Time() < end; me.Run(0.5f)) {
        // The world's origin as seen from the robot. Beyond 80 m the stick goes fully to the side
        // where it lies, which keeps the robots together. Nearer, each weaves by a sine shifted by
        // its own number, so they do not all turn in step.
        const Vector3 middle = robot.Object().ToLocal({});
        const float weave = std::sin(Clock::Now() + static_cast<float>(me.number));
        Pilot::Current().stick = Vector2{Length(middle) > 80 ? std::copysign(1.f, middle.x) : weave, 1};
        if (!robot.IsAlive()) Pilot::Current().RequestRespawn();
      }
    });
    const RoomTraffic traffic = RoomClient::Traffic();
    // 600000 bytes in 120 s make 5.0 KB/s.
    const auto rate = [&](std::int64_t bytes) {
      return Fixed(static_cast<double>(bytes) / traffic.duration / 1000, 1);
    };
    // Milliseconds per second, divided by ten, are per cent: 6000 ms in 120 s are 5 %.
    me.Report(Text("  member ", RoomClient::OwnId(), ": ", rate(traffic.bytesOut), " KB/s up, ",
                   rate(traffic.bytesIn), " down, ", Fixed(milliseconds / traffic.duration / 10, 1),
                   " % of a core, sees ", std::ranges::count_if(Players::All(), &Player::visible),
                   " robots, ", masterChanges, " changes of master, ", Log::errors, " errors\n"));
    me.Meet();
  };
  for (const std::string& line : TestClients().Run(MostPlacesInRoom, play)) std::printf("%s", line.c_str());
}
