// LABELS real_time
#include "platform/network/crate.h"

TEST_CASE("a member can't make a game send more than the server takes, and others are still answered") {
  TestClients().Run(3, [](TestClient& me) {
    RoomDiary diary(me);
    me.EnterRoom();
    Crate::InScene().Object().SetActive(true);
    me.Meet();
    if (me.number == 1)
      for (int i = 0; i < 500; i++) {
        for (int ring = 0; ring < 4; ring++) Crate::InScene().CallMember<&Crate::Ring>(1);
        me.Run(1 / 60.f);
      }
    else if (me.number == 2)
      for (int i = 0; i < 6; i++) {
        diary.Read();
        Crate::InScene().CallMember<&Crate::Answer>(1, std::vector{i});
        me.Await([] { return RoomDiary::written.find("1<1*") != std::string::npos; }, 2);
        me.Run(1);
      }
    me.Meet();
    CHECK(RoomClient::Members().size() == 3);
    if (me.number == 0) RoomClient::SetRoomProperty("rings", Crate::InScene().rings);
    me.Await([] {
      return RoomClient::PropertiesOf(1).Read("rung", 0) == RoomClient::RoomProperties().Read("rings", -1);
    });
  });
}

TEST_CASE("a call for all never overtakes what a busy game has written before it") {
  TestClients().Run(2, [](TestClient& me) {
    RoomDiary diary(me);
    me.EnterRoom({.rights = {.calls = {{.name = "Say", .allowed = Allowed::Master, .isForAll = true},
                                       {"*", Allowed::Anyone}}}});
    Crate::InScene().Object().SetActive(true);
    diary.Read();
    me.Meet();
    if (me.number == 0) {
      for (int i = 0; i < 3000; i++) Crate::InScene().CallMember<&Crate::Answer>(2, std::vector<int>());
      RoomClient::SetMemberProperty(2, "health", 100);
      Crate::InScene().CallAll<&Crate::Say>(std::string("respawn"));
      return me.Meet();
    }
    diary.Expect("2.health=100 respawn<1* ");
    me.Meet();
  });
}

TEST_CASE("the lobby follows the rooms with their listed keys, and says why one can't be entered") {
  TestClients().Run(2, [](TestClient& me) {
    RoomDiary diary(me);
    me.Connect();
    if (me.number == 0) {
      me.CreateRoom({.places = 1, .properties = {{"map", 1}, {"secret", 2}}, .listedKeys = {"map"}});
      me.Meet();
      RoomClient::SetRoomProperty("map", 3);
      RoomClient::SetOpen(false);
      me.Meet();
      return RoomClient::Leave();
    }
    me.Await([] { return RoomClient::Rooms().size() == 1; });
    CHECK(RoomClient::Rooms()[0] == RoomInfo{TestClient::RoomName, 1, 1, true, {{"map", 1}}});
    CHECK(RoomClient::PlayersOnServer() == 2);
    RoomClient::Join(TestClient::RoomName);
    diary.Expect("join:Full ");
    RoomClient::Create({}, TestClient::RoomName);
    diary.Expect("create:NameTaken ");
    RoomClient::Create({.places = 21});
    diary.Expect("create:BadOptions ");
    me.Meet();
    me.Await([] { return !RoomClient::Rooms().at(0).isOpen; });
    CHECK(RoomClient::Rooms()[0].properties.Read("map", 0) == 3);
    RoomClient::Join(TestClient::RoomName);
    diary.Expect("join:Closed ");

    RoomClient::Connect(RoomsAddress(), "another version");
    RoomClient::Join(TestClient::RoomName);
    diary.Expect("disconnected:Wanted join:NoSuchRoom ");
    RoomClient::Connect("127.0.0.1:no port", "");
    diary.Expect("disconnected:Wanted disconnected:Unreachable ");
    me.Connect();
    me.Meet();
    me.Await([] { return RoomClient::Rooms().empty(); });
  });
}

TEST_CASE(
    "however the master goes, its things go with it, and the next member takes over the scene's views") {
  std::function<void(TestClient&)> go;
  SUBCASE("leaving") {
    go = [](TestClient&) { RoomClient::Leave(); };
  }
  SUBCASE("disconnecting") {
    go = [](TestClient&) { RoomClient::Disconnect(); };
  }
  SUBCASE("killed") {
    go = [](TestClient& me) { me.Die(); };
  }
  TestClients({}, 1.5f).Run(3, [&](TestClient& me) {
    RoomDiary diary(me);
    me.EnterRoom();
    Crate::InScene().Object().SetActive(true);
    Scenes::Keep(NetworkView::Place("Crate", Origin)->Object());
    me.Await([] { return Scenes::AllOf<Crate>().size() == 4; });
    diary.Read();
    me.Meet();
    if (me.number == 0) {
      go(me);
      me.Await([] { return RoomDiary::written.starts_with("left "); });
      CHECK(Scenes::AllOf<Crate>(Which::InactiveToo).size() == 1);
      return;
    }
    diary.Expect("master:2 -1 ");
    CHECK(Scenes::AllOf<Crate>(Which::InactiveToo).size() == 3);
    CHECK(Crate::InScene().View().IsMine() == (me.number == 1));
    if (me.number == 1) Crate::InScene().load = 5;
    me.Await([] { return Crate::InScene().load == 5; });
  });
}
