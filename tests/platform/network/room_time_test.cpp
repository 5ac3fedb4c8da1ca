// LABELS real_time
#include "network/rooms/room_traffic.h"
#include "network/rooms/shared_clock.h"
#include "network/rooms/watch.h"
#include "platform/network/crate.h"

TEST_CASE("members share one time and see a moving thing where it is now") {
  const std::vector<std::string> offsets = TestClients({0.1f, 0.005f, 0.02f}).Run(2, [](TestClient& me) {
    RoomDiary diary(me);
    me.EnterRoom();
    const auto truePlace = [] { return Right * 20 * static_cast<float>(RoomClient::Time() - FirstRoomTime); };
    if (me.number == 0) NetworkView::Place("Crate", {truePlace()});
    me.Await([] { return Crate::Of(1); });
    double offset = -1e18;
    float leastError = 1e9;
    for (int frame = 0; frame < 90; frame++) {
      SceneObject& object = Crate::Of(1)->Object();
      me.Run(me.frameTime);
      offset = std::max(offset, RoomClient::Time() - WatchTime());
      if (me.number == 0) object.MoveTo(truePlace());
      if (frame > 60) leastError = std::min(leastError, Distance(object.Position(), truePlace()));
    }
    CHECK(leastError < 2);  // what arrives is 4 m behind
    CHECK(RoomClient::RoundTrip() >= 190);
    const std::int64_t counted = RoomClient::Traffic().bytesIn;
    CHECK(counted > 0);
    RoomClient::CountTraffic(false);
    me.Run(0.5f);
    CHECK(RoomClient::Traffic().bytesIn == counted);
    RoomClient::CountTraffic(true);
    CHECK(RoomClient::Traffic().bytesIn == counted);  // what passed meanwhile is left out
    me.Run(0.5f);
    CHECK(RoomClient::Traffic().bytesIn > counted);
    RoomClient::ResetTraffic();
    CHECK(RoomClient::Traffic().bytesIn == 0);
    me.Report(Text(offset));
  });
  CHECK(std::abs(*NumberIn<double>(offsets[0]) - *NumberIn<double>(offsets[1])) < 0.04);
}

TEST_CASE(
    "the shared clock finds the server's time through jitter without a jolt, and jumps when it is far off") {
  Random random(4);
  SharedClock clock;
  double ahead = 500, watch = 0, worst = 0;
  const auto ask = [&] {
    const auto oneWay = [&] { return 0.075 - 0.015 * std::log(1 - random.Real()); };
    const double askedAt = watch += clock.SecondsBetweenQuestions(), there = oneWay();
    clock.Take(askedAt, askedAt + there + ahead, askedAt + there + oneWay());
    return clock.At(watch) - watch;
  };
  while (watch < 5) ask();
  for (double before = ask(); watch < 120;) {
    const double offset = ask();
    CHECK(std::abs(offset - std::exchange(before, offset)) < 0.0101);
    worst = std::max(worst, std::abs(offset - ahead));
  }
  CHECK(worst < 0.01);
  ahead += 30;
  while (watch < 142) ask();
  CHECK(std::abs(ask() - ahead) < 0.01);
}
