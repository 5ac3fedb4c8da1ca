// LABELS real_time
#include <unistd.h>

#include "platform/network/crate.h"

TEST_CASE("a late joiner finds the room as it is, once it resumes in its map") {
  TestClients().Run(2, [](TestClient& me) {
    RoomDiary diary(me);
    if (me.number == 0) {
      RoomClient::SetOwnName("Ada");
      me.CreateRoom({.properties = {{"round", 1}, {"old", true}}});
      RoomClient::SetRoomProperties({{"round", 2}, {"old", {}}});
      RoomClient::SetMemberProperty(1, "xp", std::vector<std::int64_t>{1, 1LL << 40});
      NetworkView::Place("Crate", Origin)->Object().Destroy();
      NetworkView::Place("Crate", {{1, 2, 3}})->Object().Find<Crate>()->load = 8;
      diary.Expect("joined room.old=-1 room.round=2 1.xp=-1 ");
      me.Run(0.1f);
      return me.Meet();
    }
    me.Meet();
    RoomClient::joined.Subscribe(diary, RoomClient::Pause);
    me.JoinRoom();
    CHECK(RoomClient::RoomProperties() == Properties{{"round", 2}});
    CHECK(RoomClient::FindMember(1)->name == "Ada");
    CHECK(RoomClient::PropertiesOf(1).Read("xp", std::vector<std::int64_t>()) ==
          std::vector<std::int64_t>{1, 1LL << 40});
    me.Run(0.2f);
    me.Load("Yard");
    RoomClient::Resume();
    me.Await([] { return Crate::Of(1) && Crate::Of(1)->load == 8; });
    CHECK(Crate::Of(1)->Object().Position() == Vector3{1, 2, 3});
    CHECK(Scenes::AllOf<Crate>().size() == 1);
  });
}

TEST_CASE(
    "a pause over a long scene change loses no call, keeps the newest state, and keeps the connection") {
  TestClients({}, 1).Run(2, [](TestClient& me) {
    RoomDiary diary(me);
    me.EnterRoom();
    diary.Read();
    if (me.number == 1) RoomClient::Pause();
    me.Meet();
    if (me.number == 0) {
      Crate::InScene().Object().SetActive(true);
      RoomClient::SetRoomProperty("map", 4);
      Crate::InScene().CallOthers<&Crate::Say>("go");
      me.Run(0.4f);
      Crate::InScene().load = 2;
      me.Run(0.4f);
      return me.Meet();
    }
    me.Meet();
    usleep(2'500'000);
    me.Load("Yard");
    me.Run(0.05f);
    CHECK(diary.Read() == "");
    RoomClient::Resume();
    me.Run(me.frameTime);
    CHECK(diary.Read() == "room.map=4 go<1* ");
    CHECK(Crate::InScene().load == 2);
    CHECK(Crate::InScene().statesRead <= 2);
    CHECK(RoomClient::InRoom());
  });
}

TEST_CASE("a client is let in although its first frame takes long") {
  TestClients().Run(1, [](TestClient&) {
    RoomClient::Connect(RoomsAddress(), TestClient::Version);
    for (int waited = 0; waited < 20'000 && RoomClient::State() != Connection::Lobby; waited++) {
      usleep(1000);
      RoomClient::Dispatch();
    }
    CHECK(RoomClient::State() == Connection::Lobby);
  });
}
