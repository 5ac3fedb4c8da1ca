#include "network/server/room_host.h"
#include "base/digest.h"

#include <doctest/doctest.h>

#include "platform/network/hostile.h"

using M = RoomMessage;

// Guests 1, 2 and 3 are the members with those ids. 1 is the master, and 3 owns a view.
struct HostWithRoom : GuestOutlet {
  RoomHost host{*this, RoomHost::Serves::Network};
  std::map<GuestId, std::vector<M::Any>> heard;
  std::map<GuestId, Disconnection> dismissed;
  std::map<GuestId, size_t> backlog;  // of all that was sent, until a test clears it
  std::map<GuestId, std::uint32_t> addresses;
  LogLines log;

  HostWithRoom() {
    const RoomRights rights{.memberProperties = {{"health", Allowed::Master, PropertyKind::Float}},
                            .templates = {{"Player", Allowed::Anyone}, {"*", Allowed::Nobody}},
                            .calls = {{.name = "EndMatch", .allowed = Allowed::Master, .isForAll = true},
                                      {"End*", Allowed::Master},
                                      {"Fire", Allowed::Owner}}};
    for (const GuestId guest : {1, 2, 3}) {
      Greet(guest);
      Say(guest, guest == 1 ? M::Any(M::Create{"Test", "", {.rights = rights}}) : M::Join{"Test"});
    }
    Say(3, M::Placed{{3000, 3, "Player"}});
    heard.clear();
  }
  void Greet(GuestId guest) {
    host.Arrive(guest);
    Say(guest, M::Hello{});
  }
  void Say(GuestId guest, const M::Any& message) { host.Take(guest, *M::Encode(message)); }
  void Send(std::span<const GuestId> guests, std::string_view bytes) override {
    for (const GuestId guest : guests) {
      heard[guest].push_back(M::Decode(bytes).value());
      backlog[guest] += bytes.size();
    }
  }
  size_t Backlog(GuestId guest) const override { return backlog.contains(guest) ? backlog.at(guest) : 0; }
  std::uint32_t AddressOf(GuestId guest) const override {
    return addresses.contains(guest) ? addresses.at(guest) : 0;
  }
  void Dismiss(GuestId guest, Disconnection reason) override { dismissed[guest] = reason; }
  template <class Message>
  long Count(GuestId guest) {
    return std::ranges::count_if(heard[guest],
                                 [](const M::Any& one) { return std::holds_alternative<Message>(one); });
  }
};

TEST_CASE("the room passes on only what the sender has the right to, and says so once") {
  struct Row {
    std::string what;
    M::Any message;
    GuestId refusedTo, grantedTo;  // none where nobody may
  };
  const Row rows[] = {
      {"a room property", M::Written{TheRoomItself, {{"map", 1}}}, 2, 1},
      {"another's property", M::Written{3, {{"score", 1}}}, 2, 3},
      {"a property kept for the master", M::Written{2, {{"health", 1.f}}}, 2, 1},
      {"a property of the wrong kind", M::Written{2, {{"health", "full"}}}, 1, 0},
      {"a master's call", M::Call{7, M::Call::ToOthers, "EndMatch"}, 2, 1},
      {"a master's call for all to one alone", M::Call{7, 2, "EndMatch"}, 1, 0},
      {"an owner's call", M::Call{3000, M::Call::ToOthers, "Fire"}, 1, 3},
      {"a template that is not listed", M::Placed{{2000, 2, "Bomb"}}, 2, 0},
      {"a view in another's name", M::Placed{{2000, 3, "Player"}}, 2, 0},
      {"a view with another's id", M::Placed{{3001, 3, "Player"}}, 1, 3},
      {"the same view again", M::Placed{{3000, 3, "Player"}}, 3, 0},
      {"removing a view", M::Removed{3000}, 2, 3},
      {"renaming", M::Renamed{3, "fool"}, 2, 3},
      {"closing", M::DoorSet{false}, 2, 1},
      {"making a master", M::MasterChanged{1, 3}, 2, 3},
      {"a bot", M::MemberJoined{{4}}, 1, 0},
      {"throwing out", M::MemberLeft{3}, 1, 0},
      {"a server's message", M::Entered{}, 1, 0},
      {"a huge message", M::Call{7, M::Call::ToOthers, "Say", {std::string(40000, 'a')}}, 1, 0},
  };
  for (const Row& row : rows) {
    CAPTURE(row.what);
    HostWithRoom room;
    room.Say(row.refusedTo, row.message);
    room.heard.erase(row.refusedTo);
    CHECK(room.heard.empty());
    CHECK(room.log.count == 1);
    if (!row.grantedTo) continue;
    room.Say(row.grantedTo, row.message);
    CHECK(room.heard[2].size() == 1);
  }
}

TEST_CASE_FIXTURE(HostWithRoom, "sender, role and time can't be forged, nor the state of another's view") {
  Say(2, M::Call{.view = 7, .receiver = 3, .sentAt = 1e9, .sender = 1, .wasMaster = true});
  Say(2, M::State{3000, 1});
  Say(2, M::State{7, 1});
  Say(1, M::State{7, 1e9});
  REQUIRE(heard[3].size() == 2);
  const auto& call = std::get<M::Call>(heard[3][0]);
  CHECK((call.sender == 2 && !call.wasMaster && call.sentAt <= FirstRoomTime));
  CHECK(std::get<M::State>(heard[3][1]).sentAt < FirstRoomTime + 1);
  CHECK(heard[1].empty());
}

TEST_CASE_FIXTURE(HostWithRoom, "a name is one line, and says nothing to a terminal") {
  Greet(4);
  Say(4, M::Join{"Test", "A\nB\x1b[2J"});
  Say(4, M::Renamed{4, "Ü\t2"});
  REQUIRE(heard[1].size() == 2);
  CHECK(std::get<M::MemberJoined>(heard[1][0]).member.name == "A B [2J");
  CHECK(std::get<M::Renamed>(heard[1][1]).name == "Ü 2");
}

TEST_CASE_FIXTURE(HostWithRoom, "of two who take the master's role at once, the first has it") {
  Say(3, M::MasterChanged{1, 3});
  Say(2, M::MasterChanged{1, 2});
  REQUIRE(heard[1].size() == 1);
  CHECK(std::get<M::MasterChanged>(heard[1][0]).to == 3);
}

TEST_CASE_FIXTURE(HostWithRoom, "a member can't throw the master's role to and fro") {
  for (int i = 0; i < 500; i++) {
    host.Advance(FirstRoomTime + i * 0.01);
    Say(3, M::MasterChanged{1, 3});
    Say(3, M::MasterChanged{3, 1});
  }
  CHECK(heard[1].size() == 2);
  // One that leaves still has a successor at once.
  host.Depart(std::get<M::MasterChanged>(heard[1].back()).to);
  CHECK(std::holds_alternative<M::MasterChanged>(heard[2][2]));
}

TEST_CASE_FIXTURE(
    HostWithRoom,
    "who has taken the master's role can't take it back at once, nor can newcomers, unless it hangs") {
  const struct {
    int member, after;
    bool masterHangs;
    int master;
  } rows[] = {{3, 1, false, 3}, {2, 7, false, 2}, {3, 13, false, 2}, {4, 13, false, 2},
              {3, 20, true, 3}, {4, 30, true, 4}, {2, 36, false, 4}, {2, 70, false, 2}};
  int master = 1;
  for (const auto& row : rows) {
    host.Advance(FirstRoomTime + row.after);
    if (!row.masterHangs) Say(master, M::State{});
    heard.clear();
    Say(row.member, M::MasterChanged{master, row.member});
    if (!heard[1].empty()) master = std::get<M::MasterChanged>(heard[1][0]).to;
    CHECK(master == row.master);
    if (row.after != 1) continue;
    Greet(4);
    Say(4, M::Join{"Test"});
  }
}

TEST_CASE_FIXTURE(HostWithRoom,
                  "a master's burst passes whole, a flood of states is thinned, one of calls ends the stay") {
  for (int i = 0; i < 600 * 19; i++) Say(1, M::Call{7, 2, "SpawnItem", {i, Vector3{}, Vector3{}, NewId()}});
  CHECK(heard[2].size() == 600 * 19);
  for (int i = 0; i < 10000; i++) Say(3, M::State{3000, 1});
  CHECK(heard[1].size() < 3000);
  Say(3, M::Call{7, 1, "Say"});
  CHECK(std::holds_alternative<M::Call>(heard[1].back()));
  CHECK(dismissed.empty());
  for (int i = 0; i < 10000; i++) Say(2, M::Call{7, 1, "Say"});
  CHECK(dismissed == std::map<GuestId, Disconnection>{{2, Disconnection::SentTooMuch}});
  CHECK(std::get<M::MemberLeft>(heard[1].back()).member == 2);
  CHECK(log.count < 10);
}

TEST_CASE_FIXTURE(HostWithRoom,
                  "a call that the rights name passes as often as they say, for each view apart") {
  for (int i = 0; i < 200; i++) Say(3, M::Call{3000, 1, "Fire"});
  CHECK(heard[1].size() / 10 == 3);
  Say(2, M::Placed{{2000, 2, "Player"}});
  heard.clear();
  Say(2, M::Call{2000, 1, "Fire"});
  Say(3, M::Call{3000, 1, "Fire"});
  CHECK(heard[1].size() == 1);
  host.Advance(FirstRoomTime + 1);
  for (int i = 0; i < 200; i++) Say(3, M::Call{3000, 1, "Fire"});
  CHECK(heard[1].size() / 10 == 1);
  CHECK(dismissed.empty());
}

TEST_CASE_FIXTURE(HostWithRoom,
                  "a holder that a master has filled up still takes what the rights name in full") {
  for (int i = 0; i < 20; i++) Say(1, M::Written{3, {{Text(i), std::string(10000, 'a')}}});
  heard.clear();
  Say(1, M::Written{3, {{"health", 1.f}}});
  REQUIRE(heard[2].size() == 1);
  CHECK(std::get<M::Written>(heard[2][0]).changes.Has("health"));
}

TEST_CASE_FIXTURE(HostWithRoom, "a private room takes who knows its password, and the lobby never hears it") {
  for (const GuestId guest : {4, 5}) Greet(guest);
  Say(4, M::Create{"Private", "", {}, "red-canyon"});
  Say(5, M::List{});
  for (const char* password : {"", "blue-canyon", "red-canyon"}) Say(5, M::Join{"Private", "", password});
  REQUIRE(heard[5].size() >= 3);
  const std::span answers = std::span(heard[5]).last(3);
  CHECK(std::get<M::Refused>(answers[0]).reason == RoomRefusal::WrongPassword);
  CHECK(std::get<M::Refused>(answers[1]).reason == RoomRefusal::WrongPassword);
  CHECK(std::holds_alternative<M::Entered>(answers[2]));
  for (const M::Any& message : heard[5]) CHECK(M::Encode(message)->find("red-canyon") == std::string::npos);
  // Who was led there by a list that hides the password has guessed nothing, and holds no neighbour up.
  for (GuestId guest = 10; guest < 30; guest++) {
    Greet(guest);
    Say(guest, M::Join{"Private"});
  }
  Greet(30);
  Say(30, M::Join{"Private", "", "red-canyon"});
  CHECK(Count<M::Entered>(30) == 1);
}

TEST_CASE_FIXTURE(HostWithRoom,
                  "few guesses at a password are answered, however many connections make them, and whoever "
                  "knows it comes in from there too") {
  constexpr GuestId Mate = 10, Stranger = 11, FirstGuesser = 100;
  Greet(4);
  Say(4, M::Create{"Private", "", {}, "red-canyon"});
  Greet(Mate);
  GuestId guesser = FirstGuesser;
  double time = FirstRoomTime;
  const auto guess = [&](double seconds) {
    for (const double end = time + seconds; time < end; host.Advance(time += 0.1)) {
      Greet(++guesser);
      Say(guesser, M::Join{"Private", "", Text(guesser)});
      host.Depart(guesser - 10);
    }
  };
  guess(120);
  long answers = 0;
  for (GuestId guest = FirstGuesser; guest <= guesser; guest++) answers += Count<M::Refused>(guest);
  CHECK(answers > 5);
  CHECK(answers < 40);
  CHECK(log.count == 1);

  Say(Mate, M::Join{"Private", "", "red-canyon"});
  guess(5);
  CHECK(Count<M::Entered>(Mate) == 1);
  addresses[Stranger] = 1;
  Greet(Stranger);
  Say(Stranger, M::Join{"Private", "", "red-canyon"});
  CHECK(Count<M::Entered>(Stranger) == 1);
}

TEST_CASE_FIXTURE(HostWithRoom,
                  "the whole list comes twice at once and then once a round, however often it is asked for") {
  Greet(4);
  for (int i = 0; i < 50; i++) Say(4, M::List{});
  const auto lists = [&] {
    return std::ranges::count_if(heard[4], [](const M::Any& one) {
      const auto* list = std::get_if<M::List>(&one);
      return list && list->isWhole;
    });
  };
  CHECK(lists() == 2);
  for (int round = 1; round <= 3; round++) host.Advance(FirstRoomTime + round);
  CHECK(lists() == 3);
}

TEST_CASE_FIXTURE(HostWithRoom, "no member can make the room too large for a newcomer") {
  for (int i = 0; i < 200; i++) {
    host.Advance(FirstRoomTime + i);
    Say(2, M::Written{2, {{Text(i), std::string(10000, 'a')}}});
    Say(2, M::Placed{{2000 + i, 2, "Player"}});
  }
  Greet(4);
  heard.clear();
  Say(4, M::Join{"Test"});
  CHECK(std::get<M::Entered>(heard[4][0]).room.Find(2)->properties.size() == 4);
  CHECK(heard[4].size() < 110);
}

TEST_CASE_FIXTURE(HostWithRoom, "who creates a room can't make the server keep much for it") {
  RoomOptions options;
  for (int i = 0; i < 100; i++) options.rights.roomProperties.push_back({Text("p", i), Allowed::Anyone});
  Greet(4);
  Say(4, M::Create{"Heavy", "", options});
  for (int i = 0; i < 100; i++) {
    host.Advance(FirstRoomTime + i);
    Say(4, M::Written{TheRoomItself, {{Text("p", i), std::string(4000, 'a')}}});
  }
  Greet(5);
  Say(5, M::Join{"Heavy"});
  CHECK(std::get<M::Entered>(heard[5].back()).room.properties.Weight() <= HeaviestProperties);
  Greet(6);
  for (auto rows : {&RoomRights::calls, &RoomRights::templates}) {
    options.rights = {};
    options.rights.*rows = {{.name = "Fire", .allowed = Allowed::Anyone, .eachSecond = 1e-9f}};
    Say(6, M::Create{"Never forgets", "", options});
    CHECK(std::get<M::Refused>(heard[6].back()).reason == RoomRefusal::BadOptions);
  }
}

TEST_CASE_FIXTURE(HostWithRoom, "a master may write as much for the whole match as it may say") {
  for (int i = 0; i < 6000; i++) {
    host.Advance(FirstRoomTime + i * 0.01);
    for (int member : {2, 3}) Say(1, M::Written{member, {{"a", i}, {"b", i}, {"c", i}, {"d", i}}});
  }
  CHECK(dismissed.empty());
}

TEST_CASE_FIXTURE(
    HostWithRoom,
    "rooms that change all the time can't fill the lobby's lines, and a new one is told of at once") {
  constexpr int Rooms = 60;
  const auto change = [&](int round) {
    for (int i = 0; i < Rooms; i++)
      Say(100 + i, M::Written{TheRoomItself, {{"name", std::string(1500, 'a') + Text(round)}}});
  };
  Greet(4);
  for (int i = 0; i < Rooms; i++) {
    Greet(100 + i);
    Say(100 + i, M::Create{Text("Room ", i), "", {.listedKeys = {"name"}}});
  }
  host.Advance(FirstRoomTime + 1);
  std::map<std::string, std::string> known;
  const auto read = [&] {
    for (const M::Any& message : std::exchange(heard[4], {}))
      if (const auto* list = std::get_if<M::List>(&message))
        for (const RoomInfo& room : list->rooms) known[room.name] = room.properties.Read("name", "");
  };
  for (int round = 0; round < 20; round++) {
    change(round);
    backlog.clear();
    host.Advance(FirstRoomTime + 2 + round);
    CHECK(backlog[4] < 12'000);
  }
  Greet(5);
  Say(5, M::Create{"New"});
  host.Advance(FirstRoomTime + 30);
  read();
  CHECK(known.contains("New"));
  for (int round = 0; round < Rooms; round++) {
    backlog.clear();
    host.Advance(FirstRoomTime + 31 + round);
  }
  read();
  for (int i = 0; i < Rooms; i++) CHECK(known[Text("Room ", i)].ends_with("a19"));
}

TEST_CASE("those who come and go all the time leave the master time for the match, and keep nobody out") {
  const struct {
    std::uint32_t addresses;
    int guestsOfEach, most;
  } rows[] = {{1, 8, 170}, {10, 4, 700}};
  for (const auto& row : rows) {
    CAPTURE(row.addresses);
    HostWithRoom room;
    double time = FirstRoomTime;
    const int guests = static_cast<int>(row.addresses) * row.guestsOfEach;
    GuestId newest = 100;
    const auto comeAndGo = [&](double seconds) {
      for (const double end = time + seconds; time < end; room.host.Advance(time += 0.1))
        for (int i = 0; i < guests; i++) {
          room.addresses[++newest] = 1 + i % row.addresses;
          room.Greet(newest);
          room.Say(newest, M::Join{"Test"});
          room.host.Depart(newest - guests);
        }
    };
    room.Greet(10);
    comeAndGo(60);
    CHECK(room.Count<M::MemberJoined>(1) < row.most);
    room.Say(10, M::Join{"Test"});
    comeAndGo(0.6);
    CHECK(room.Count<M::Entered>(10) == 1);
    CHECK(room.dismissed.empty());
  }
}

TEST_CASE_FIXTURE(HostWithRoom,
                  "all players of a school enter at once, also when they have lost the line together") {
  double time = FirstRoomTime;
  for (int times = 0; times < 3; times++) {
    for (GuestId guest = 4; guest <= MostPlacesInRoom; guest++) {
      Greet(guest);
      Say(guest, M::Join{"Test"});
      CHECK(Count<M::Entered>(guest) == 1);
    }
    heard.clear();
    for (GuestId guest = 4; guest <= MostPlacesInRoom; guest++) host.Depart(guest);
    host.Advance(time += 8);
  }
}

TEST_CASE_FIXTURE(HostWithRoom, "who asks to join while much is under way to it enters once it has that") {
  for (const int member : {1, 2, 3})
    for (const char* key : {"a", "b"}) Say(member, M::Written{member, {{key, std::string(23000, 'a')}}});
  Greet(4);
  for (int i = 0; i < 20; i++) {
    Say(4, M::Join{"Test"});
    Say(4, M::Leave{});
  }
  Say(4, M::Join{"Test"});
  CHECK(backlog[4] < 200'000);
  backlog.clear();
  host.Advance(FirstRoomTime + 1);
  CHECK(std::holds_alternative<M::Entered>(heard[4].at(heard[4].size() - 2)));  // and the view in it
}

TEST_CASE("who says little and makes the server work much is dismissed before others feel it") {
  Properties many;
  for (int i = 0; i < 3000; i++) many[Text(i)] = {};
  const std::pair<std::string, M::Any> rows[] = {
      {"refused writes are answered with what holds", M::Written{TheRoomItself, {{"big", 1}}}},
      {"each written value is judged", M::Written{2, many}},
  };
  for (const auto& [what, message] : rows) {
    CAPTURE(what);
    HostWithRoom room;
    room.Say(1, M::Written{TheRoomItself, {{"big", std::string(30000, 'a')}}});
    for (int i = 0; i < 20; i++) room.Say(2, message);
    CHECK(room.dismissed.contains(2));
  }
}

TEST_CASE_FIXTURE(HostWithRoom,
                  "after damaged messages from many guests, no room is left over and the host serves on") {
  Random random(1);
  for (int i = 0; i < 60000; i++) {
    host.Advance(FirstRoomTime + i * 0.01);
    const GuestId guest = random.Whole(1, 5);
    if (random.Whole(0, 4000) == 0 || dismissed.erase(guest)) {
      host.Depart(guest);
      host.Arrive(guest);
    }
    host.Take(guest, DamagedMessage(random));
    heard.clear();
  }
  Greet(9);
  for (const GuestId guest : {1, 2, 3, 4}) host.Depart(guest);
  Say(9, M::List{});
  CHECK(std::get<M::List>(heard[9].back()).rooms.empty());
  CHECK(std::get<M::List>(heard[9].back()).players == 1);
}
