// LABELS real_time
#include <doctest/doctest.h>

#include <sstream>

#include "base/clock.h"
#include "base/easing.h"
#include "base/text.h"
#include "input/pilot.h"
#include "match/match_manager.h"
#include "network/rooms/room_client.h"
#include "physics/rigid_body.h"
#include "robot/player.h"
#include "room/players.h"
#include "support/test_match.h"

using Trace = std::map<double, Vector3>;

// Reads lines of "time x y z" up to the first that doesn't parse. The map keeps them sorted by
// time, which the search for neighbours below relies on.
static Trace TraceIn(const std::string& report) {
  Trace trace;
  std::istringstream lines(report);
  double time;
  for (Vector3 place; lines >> time >> place.x >> place.y >> place.z;) trace[time] = place;
  return trace;
}

// Game time follows the room's, as it does in the game. What a busy machine has held up says nothing about
// the line, so frames are told apart by whether the last second went smoothly.
static void RunInRoomTime(TestClient& me, double seconds,
                          const std::function<void(bool isCalm)>& afterFrame) {
  const double start = RoomClient::Time(), gameStart = Clock::Unscaled();
  for (double lastStall = 0; RoomClient::Time() < start + seconds;) {
    // How far the room's clock has run ahead of the game's since the start; negative when the game
    // is ahead.
    const double before = RoomClient::Time(), behind = before - start - (Clock::Unscaled() - gameStart);
    // A quarter of the lag is made up per frame: 0.02 s behind gives 0.005 + 0.0167 = 0.0217 s.
    // The clamp keeps a large lag from causing one huge step.
    me.frameTime = Clamp(float(behind) / 4 + 1 / 60.f, 0.008f, 0.025f);
    me.Run(me.frameTime);
    if (RoomClient::Time() - before > 0.05 || behind > 0.04) lastStall = RoomClient::Time();
    afterFrame(RoomClient::Time() - lastStall > 1);
  }
}

TEST_CASE("with 150 ms between two players and 5 % lost, a slalom is seen where it is driven") {
  // What one player sends crosses two such lines, so 0.075 s becomes 150 ms, and 2.5 % lost twice
  // comes to about 5 %.
  const auto reports =
      TestClients({.delay = 0.075f, .jitter = 0.0075f, .loss = 0.025f}).Run(2, [](TestClient& me) {
        Player& own = EnterMatchAlive(me);
        const Player& driver = *Players::Find(1);
        if (driver.isMine) PutAt(own, {{0, 0, -150}});
        me.Await([] { return !MatchManager::FreezeMovement(); });
        me.Run(0.5f);
        me.Meet();
        std::string trace;
        RunInRoomTime(me, 6, [&](bool isCalm) {
          if (driver.isMine) Pilot::Current().stick = Vector2{0.4f * std::cos(2 * Clock::Now()), 1};
          const Vector3 place = driver.rigidbody->Exact().position;
          // The driver's place belongs to the last physics step, so its time is set back by the
          // part of a step that has passed since.
          const double time =
              RoomClient::Time() - (driver.isMine ? Clock::StepShare() * Clock::StepTime() : 0);
          if (isCalm) trace += Text(Fixed(time, 4), " ", place.x, " ", place.y, " ", place.z, "\n");
        });
        // A robot that never left its start would make the errors below tiny without proving
        // anything.
        CHECK(Distance(driver.Object().Position(), {0, 0, -150}) > 20);
        me.Report(trace);
      });

  const Trace truth = TraceIn(reports[0]);
  std::vector<float> errors;
  for (const auto& [time, shown] : TraceIn(reports[1])) {
    const auto after = truth.upper_bound(time);
    if (after == truth.begin() || after == truth.end()) continue;
    const auto before = std::prev(after);
    // Frames left out after a stall leave gaps in the truth, and a straight line across a long one
    // would be no measure of the real path.
    if (after->first - before->first > 0.1) continue;
    // With truth at 2.00 and 2.02 s, a frame shown at 2.015 s is compared with the point three
    // quarters of the way along.
    const float share = float((time - before->first) / (after->first - before->first));
    errors.push_back(Distance(shown, Blend(before->second, after->second, share)));
  }
  REQUIRE(errors.size() > 100);
  std::ranges::sort(errors);
  MESSAGE("off by ", errors[errors.size() * 95 / 100], " m in 95 % of frames, at most by ", errors.back());
  CHECK(errors[errors.size() * 95 / 100] < 1);
  CHECK(errors.back() < 4);
}
