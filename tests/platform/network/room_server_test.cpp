#include <netinet/in.h>
#include <unistd.h>

#include "network/rooms/watch.h"
#include "platform/network/crate.h"
#include "platform/network/hostile.h"

using M = RoomMessage;
using News = UdpStation::News;

// A client without manners, in the server's own thread.
struct BareClient {
  RoomServer& server;
  UdpStation station{std::nullopt, {}, 60};
  UdpStation::Peer peer;
  bool isConnected = false;
  std::optional<Disconnection> end;
  std::vector<M::Any> heard;

  BareClient(RoomServer& server, std::uint32_t protocol = RoomProtocol)
      : server(server), peer(station.Connect(*UdpAddress::Resolve("127.0.0.1", server.Port()), protocol)) {
    Await([&] { return isConnected; });
  }
  void Say(const M::Any& message) { station.Send({&peer, 1}, *M::Encode(message), false); }
  void Await(const std::function<bool()>& condition) {
    for (const double deadline = WatchTime() + 30; !condition(); server.Serve(0.001f)) {
      if (WatchTime() > deadline) FAIL("waited in vain");
      for (const News& news : station.Receive()) {
        isConnected |= news.kind == News::Connected;
        if (news.kind == News::Disconnected) end = static_cast<Disconnection>(news.word);
        if (news.kind == News::Message) heard.push_back(M::Decode(news.bytes).value());
      }
    }
  }
  template <class Kind>
  bool HasHeard() const {
    return std::ranges::any_of(heard, [](const M::Any& one) { return std::holds_alternative<Kind>(one); });
  }
  void Enter(const M::Any& wish) {
    Say(M::Hello{});
    Say(wish);
    Await([&] { return HasHeard<M::Entered>(); });
  }
};

TEST_CASE("a client of another protocol is told so") {
  RoomServer server({"127.0.0.1", 0});
  BareClient client(server, RoomProtocol + 1);
  client.Await([&] { return client.end.has_value(); });
  CHECK(client.end == Disconnection::WrongVersion);
}

TEST_CASE("who holds all places of an address without playing makes way for who shares it") {
  RoomServer server({.listen = "127.0.0.1", .port = 0, .guestsOfOneAddress = 3});
  BareClient player(server), idler(server), other(server);
  player.Enter(M::Create{"Test"});
  other.Say(M::Hello{});
  other.Await([&] { return other.HasHeard<M::Hello>(); });
  BareClient newcomer(server);
  newcomer.Enter(M::Join{"Test"});
  idler.Await([&] { return idler.end.has_value(); });
  for (BareClient* kept : {&player, &other}) {
    kept->station.Receive();
    CHECK(!kept->end);
  }
}

TEST_CASE("who knocks again and again and never comes in doesn't keep out who shares its address") {
  RoomServer server({.listen = "127.0.0.1", .port = 0, .guestsOfOneAddress = 3});
  std::list<UdpStation> strangers;
  for (int i = 0; i < 40; i++) {
    UdpStation& stranger = strangers.emplace_back(std::nullopt, UdpStation::Limits{}, 60);
    stranger.Connect(*UdpAddress::Resolve("127.0.0.1", server.Port()), RoomProtocol);
    stranger.Flush();
  }
  server.Serve(0);
  BareClient newcomer(server);
  newcomer.Enter(M::Create{"Test"});
}

// The time that the server itself works, whatever else the machine does.
static double BusyTime() {
  timespec time;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

TEST_CASE("a full room of members who talk much and listen late holds nobody up") {
  RoomServer server({"127.0.0.1", 0, 600});
  std::list<BareClient> members;
  for (int i = 0; i < 20; i++)
    members.emplace_back(server).Enter(i ? M::Any(M::Join{"Test"}) : M::Create{"Test"});
  for (BareClient& member : members) {
    for (int i = 0; i < 1000; i++) member.Say(M::Call{7, M::Call::ToOthers, "Say"});
    member.station.Flush();
    server.Serve(0);
  }
  const double start = BusyTime();
  for (int turn = 0; turn < 100; turn++) server.Serve(0);
  CHECK(BusyTime() - start < 0.5);
}

TEST_CASE("a member who takes nothing in is given up before the server has to hoard for it") {
  RoomServer server({"127.0.0.1", 0, 600});
  BareClient master(server), slow(server);
  master.Enter(M::Create{"Test"});
  slow.Enter(M::Join{"Test"});
  // One alone may not send enough.
  std::list<BareClient> talkers;
  for (int i = 0; i < 18; i++) {
    BareClient& talker = talkers.emplace_back(server);
    talker.Enter(M::Join{"Test"});
    for (int call = 0; call < 16; call++) talker.Say(M::Call{7, 2, "Say", {std::string(30000, 'a')}});
  }
  master.Await([&] {
    for (BareClient& talker : talkers) talker.station.Receive();
    return master.HasHeard<M::MemberLeft>();
  });
  CHECK(std::get<M::MemberLeft>(master.heard.back()).member == 2);
}

TEST_CASE("random packets and damaged messages don't disturb a room") {
  RoomServer server({"127.0.0.1", 0});
  BareClient player(server), vandal(server);
  player.Enter(M::Create{"Quiet"});
  Random random(2);
  const int raw = socket(AF_INET, SOCK_DGRAM, 0);
  const sockaddr_in address{AF_INET, htons(server.Port()), {htonl(INADDR_LOOPBACK)}};
  for (int round = 0; round < 60; round++) {
    for (int i = 0; i < 100; i++) {
      std::string bytes(random.Whole(0, i % 10 ? 64 : 1500), 0);
      for (char& byte : bytes) byte = static_cast<char>(random.Whole(0, 256));
      if (i % 2) bytes.replace(0, 2, "\xff\x0f");  // as one who connects begins, which gets further
      sendto(raw, bytes.data(), bytes.size(), 0, reinterpret_cast<const sockaddr*>(&address), sizeof address);
      if (i % 4 == 0) vandal.station.Send({&vandal.peer, 1}, DamagedMessage(random), i % 8);
    }
    vandal.station.Receive();
    server.Serve(0);
  }
  close(raw);
  player.Say(M::Written{1, {{"score", 1}}});
  player.Await([&] { return player.HasHeard<M::Written>(); });
  CHECK(!player.end);
}

static double sleptSeconds;

TEST_CASE_FIXTURE(EmptyGame, "a game that wakes from a long sleep knows at once that its room is gone") {
  RoomServer server({"127.0.0.1", 0});
  RoomDiary diary(*this);
  beforeFrame = [&] { server.Serve(0.001f); };
  RoomClient::Connect(Text("127.0.0.1:", server.Port()), "");
  RoomClient::Create({}, "Test");
  CHECK(RunUntil(RoomClient::InRoom, 600));
  sleptSeconds = 20;
  watchInstead = [] { return SystemWatchTime() + sleptSeconds; };
  diary.Expect("joined left disconnected:Lost ");
  watchInstead = nullptr;
}

TEST_CASE_FIXTURE(EmptyGame, "a client outlasts a server that talks nonsense, and hears when it ends") {
  RoomDiary diary(*this);
  UdpStation server(UdpAddress::Resolve("127.0.0.1", 0), {}, 60);
  RoomClient::Connect(Text("127.0.0.1:", server.Port()), "");
  Random random(3);
  int entries = 0;
  RoomClient::joined.Subscribe(diary, [&] { entries++; });
  beforeFrame = [&] {
    server.Wait(0.001f);
    const UdpStation::Peer client = 1;
    server.Receive();
    for (int i = 0; i < 20; i++) server.Send({&client, 1}, DamagedMessage(random), false);
    server.Flush();
    if (RoomClient::State() == Connection::Lobby) RoomClient::Join("Test");
    RoomClient::SetMemberProperty(RoomClient::OwnId(), "key1", 1);
    Crate::InScene().CallMaster<&Crate::Say>("word");
  };
  CHECK(RunUntil([&] { return entries == 100; }, 600));
  server.DisconnectAllNow(static_cast<std::uint32_t>(Disconnection::ServerEnded));
  CHECK(RunUntil([] { return RoomDiary::written.ends_with("disconnected:ServerEnded "); }, 600));
  CHECK(Scenes::AllOf<Crate>(Which::InactiveToo).size() == 1);
}
