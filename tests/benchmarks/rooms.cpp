/*
 * Measures what network rooms cost: the traffic of one member in a full room, the load on a server
 * with fifty full rooms, and the time of calls while offline. Sample components with records of
 * fixed content take the place of real robots. For the server, a forked child plays the crowd in
 * its own process, so its work doesn't count as the server's, and both sides keep to one shared
 * end time.
 */
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>

#include "benchmarks/benchmark.h"
#include "network/rooms/network_view.h"
#include "network/rooms/room_client.h"
#include "network/rooms/room_traffic.h"
#include "network/rooms/state_stream.h"
#include "network/rooms/watch.h"
#include "objects/component_entry.h"
#include "support/test_clients.h"

namespace {
// As much as a robot says: how it is driven and aimed, and how it moves.
struct DrivingSample {
  MEMBERS(DrivingSample);
  using Flags = std::array<bool, 12>;
  using Amounts = std::array<float, 8>;
  using Numbers = std::array<int, 5>;
  FIELD(Flags, flags){};
  FIELD(Amounts, amounts){};
  FIELD(Numbers, numbers){1, 3, 12, 150, -1};
};

struct MotionSample {
  MEMBERS(MotionSample);
  using Rates = std::array<CoarseVector<100>, 3>;
  FIELD(Pose, pose);
  FIELD(Rates, rates){};
  FIELD(std::uint8_t, stepAge) = 9;
  FIELD(std::uint8_t, placings) = 12;
};

// Has a state to send whenever it is asked, made of the record's default values, and ignores the
// states that arrive.
template <class Record>
class SampleSender : public NetworkComponent, public Streamed<Record> {
  std::optional<Record> WriteState() override { return Record{}; }
  void ReadState(const Record&, double) override {}
};

class SampleMotion : public SampleSender<MotionSample> {
  MEMBERS(SampleMotion);
};

class SampleDriver : public SampleSender<DrivingSample> {
  MEMBERS(SampleDriver);
  // The body is empty, so the figures hold the cost of carrying a call with eight arguments and
  // nothing of what a hit would do.
  void PlayerGotHitByPlayer(int, int, int, Vector3, Vector3, Vector3, float, int) {}
  REMOTE(PlayerGotHitByPlayer)
  void Hit() { CallAll<&SampleDriver::PlayerGotHitByPlayer>(3, 5, 2, Up, Up, Up, 1.f, 1234); }
};
}  // namespace
COMPONENT(SampleMotion);
COMPONENT(SampleDriver);

// Stores the template first, since Place looks it up by its name. The template must list
// SampleDriver, as the result of Find is dereferenced.
static SampleDriver& PlaceRobot(EmptyGame& game) {
  game.Put("templates/Sample",
           R"({"components": [{"NetworkView": {}}, {"SampleDriver": {}}, {"SampleMotion": {}}]})");
  return *NetworkView::Place("Sample", Origin)->Object().Find<SampleDriver>();
}

static void ReportTraffic(TestClient& me, const char* what) {
  const RoomTraffic traffic = RoomClient::Traffic();
  // Bytes per second in thousands: 30000 bytes in 3 seconds print as 10.0.
  const auto rate = [&](std::int64_t bytes) {
    return Fixed(static_cast<double>(bytes) / traffic.duration / 1000, 1);
  };
  me.Report(Text("  a member of 20, ", what, ": ", rate(traffic.bytesOut), " KB/s up, ",
                 rate(traffic.bytesIn), " KB/s down, headers included\n"));
}

static void MeasureTraffic() {
  const auto play = [](TestClient& me) {
    me.EnterRoom();
    RoomClient::Pause();
    SampleDriver& driver = PlaceRobot(me);
    RoomClient::Resume();
    me.Meet();
    // Member 10 runs for 1.05 s and member 11 for 1.055 s, which puts the members out of step with
    // each other.
    me.Run(1 + 0.005f * static_cast<float>(me.number));
    // Leaves the traffic of entering and placing out of the figures.
    RoomClient::ResetTraffic();
    me.Run(3);
    ReportTraffic(me, "all driving");
    RoomClient::ResetTraffic();
    // The step of the loop runs the game, so three hits take three seconds, as long as the stretch
    // without hits.
    for (int hits = 0; hits < 3; hits++, me.Run(1)) {
      driver.Hit();
      RoomClient::SetMemberProperty(RoomClient::OwnId(), "health", 100.f);
    }
    ReportTraffic(me, "each also hit once a second");
  };
  std::printf("%s", TestClients().Run(MostPlacesInRoom, play)[1].c_str());
}

constexpr int Rooms = 50;

// Bare connections stand in for a thousand games. Their states
// are spread evenly over time, the worst for the server.
static void Crowd(std::uint16_t port, double until) {
  // Encoded once: the same bytes go out in each state, which keeps the crowd itself cheap.
  WireWriter driving, motion;
  driving.Put(DrivingSample{});
  motion.Put(MotionSample{});
  struct Guest {
    UdpStation station{std::nullopt, {}, 60};
    UdpStation::Peer server = 0;
    int view = 0;
    void Say(const RoomMessage::Any& message) {
      const std::string bytes = *RoomMessage::Encode(message);
      station.Send({&server, 1}, bytes, RoomMessage::MayBeLost(bytes));
    }
  };
  std::vector<Guest> guests(Rooms * MostPlacesInRoom);
  for (Guest& guest : guests)
    guest.server = guest.station.Connect(*UdpAddress::Resolve("127.0.0.1", port), RoomProtocol);
  std::int64_t states = 0;
  const double start = WatchTime(), countedFrom = until - 3;
  for (std::int64_t turn = 0; WatchTime() < until; turn++) {
    // With 1000 guests a turn falls due every 0.1 ms, so each guest gets one every 0.1 s and sends
    // ten states a second. Turns that are late follow at once and aren't dropped.
    if (const double early = start + turn * 0.1 / guests.size() - WatchTime(); early > 0.001) usleep(1000);
    // The number of guests is a multiple of Rooms, so a guest meets the same room at each turn:
    // turns 57 and 1057 both give guest 57 and room 7.
    const std::string room = Text(turn % Rooms);
    Guest& guest = guests[turn % guests.size()];
    if (guest.view) guest.Say(RoomMessage::State{guest.view, 1, {driving.bytes, motion.bytes}});
    for (const UdpStation::News& news : guest.station.Receive()) {
      if (news.kind == UdpStation::News::Connected) {
        // Each guest asks for its room to be created before it joins, so none depends on another
        // having come first.
        guest.Say(RoomMessage::Hello{});
        guest.Say(RoomMessage::Create{room});
        guest.Say(RoomMessage::Join{room});
      } else if (RoomMessage::MayBeLost(news.bytes)) {
        // Counted without decoding, and just in the last three seconds, when the guests have had
        // time to enter.
        states += WatchTime() > countedFrom;
      } else if (const auto message = RoomMessage::Decode(news.bytes); message && !guest.view) {
        const auto* entered = std::get_if<RoomMessage::Entered>(&*message);
        if (!entered) continue;
        // A view other than 0 marks the guest as entered: from its next turn on it sends states,
        // and it no longer looks for Entered.
        guest.view = entered->ownId * ViewsOfEachMember;
        guest.Say(RoomMessage::Placed{{guest.view, entered->ownId, "Sample"}});
      }
    }
  }
  // Each state goes to all others in the room: 50 rooms of 20 make 50 * 20 * 19 * 10 = 190000 a
  // second.
  std::printf("  %d full rooms: %.0f of %d states a second arrive\n", Rooms, states / 3.0,
              Rooms * MostPlacesInRoom * (MostPlacesInRoom - 1) * 10);
  // The child leaves through _exit, which doesn't flush stdio.
  std::fflush(stdout);
}

static void MeasureServer() {
  // Port 0 lets the system choose a free one, which Port() then tells the crowd. All guests come
  // from one address, hence the high limit.
  RoomServer server({.listen = "127.0.0.1", .port = 0, .guestsOfOneAddress = 4000});
  // Six seconds: three for the guests to enter and three to measure, the same three in which the
  // crowd counts.
  const double until = WatchTime() + 6;
  // Text still in the buffer would be copied by fork and printed by both processes.
  std::fflush(stdout);
  const pid_t crowd = fork();
  if (crowd == 0) {
    rlimit files;
    // Each guest has a station of its own, and a thousand of them can exceed the usual soft limit
    // on open files, so it is raised to the hard one.
    getrlimit(RLIMIT_NOFILE, &files);
    files.rlim_cur = files.rlim_max;
    setrlimit(RLIMIT_NOFILE, &files);
    Crowd(server.Port(), until);
    _exit(0);
  }
  const auto serveOneSecond = [&] {
    for (const double end = WatchTime() + 1; WatchTime() < end;) server.Serve(0.01f);
  };
  LeastMilliseconds(3, serveOneSecond);  // while they come in
  const double busy = LeastMilliseconds(3, serveOneSecond);
  waitpid(crowd, nullptr, 0);
  // Milliseconds of work in one second, as a percentage: 250 ms are 25 %.
  std::printf("  the server takes %.0f %% of a core for them\n", busy / 10);
}

static void MeasureOffline() {
  constexpr int Times = 100000;
  EmptyGame game;
  RoomClient::PlayOffline();
  RoomClient::Create({});
  game.Run(0.1f);
  SampleDriver& driver = PlaceRobot(game);
  const auto print = [](const char* what, const std::function<void()>& work) {
    // Dispatch and Flush run in each round, so the idle frame is the base to subtract from the
    // other two figures. A total of 50 ms for 100000 rounds prints as 0.50 microseconds.
    const double all = LeastMilliseconds(3, [&] {
      for (int i = 0; i < Times; i++) {
        work();
        RoomClient::Dispatch();
        RoomClient::Flush();
      }
    });
    std::printf("  offline, %s: %.2f microseconds\n", what, all * 1000 / Times);
  };
  print("an idle frame", [] {});
  print("a call to all", [&] { driver.Hit(); });
  print("a write and its event", [] { RoomClient::SetMemberProperty(1, "health", 1.f); });
}

BENCHMARK(rooms) {
  MeasureTraffic();
  MeasureServer();
  MeasureOffline();
}
