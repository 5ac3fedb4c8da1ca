// LABELS real_time
#include "platform/network/crate.h"

TEST_CASE("on a bad line, a sender's writes and calls keep their order, and all agree on a contested key") {
  const std::vector<std::string> reports = TestClients({0.02f, 0.015f, 0.1f}).Run(3, [](TestClient& me) {
    RoomDiary diary(me);
    me.EnterRoom({.rights = {.roomProperties = {{"flag", Allowed::Anyone}}}});
    diary.Read();
    me.Meet();
    std::string expected;
    for (int i = 0; i < 30; i++) {
      expected += Text("2.kills=", i, " hit", i, "<2 ");
      if (me.number != 1) continue;
      RoomClient::SetMemberProperty(2, "kills", i);
      Crate::InScene().CallOthers<&Crate::Say>(Text("hit", i));
      me.Run(me.frameTime);
      CHECK(RoomClient::PropertiesOf(2).Read("kills", -1) ==
            i);  // not set back by the answers to older writes
    }
    if (me.number == 1)
      me.Await([] { return RoomDiary::written.ends_with("kills=29 "); });
    else
      diary.Expect(expected);
    diary.Read();
    me.Meet();

    for (int i = 0; i < 10; i++, me.Run(me.frameTime))
      RoomClient::SetRoomProperty("flag", me.number * 100 + i);
    me.Await([] { return std::ranges::count(RoomDiary::written, ' ') == 30; });
    CHECK(RoomDiary::written.ends_with(Text("=", RoomClient::RoomProperties().Read("flag", -1), " ")));
    me.Report(diary.Read());
  });
  CHECK(reports[0] == reports[1]);
  CHECK(reports[0] == reports[2]);
}

TEST_CASE("calls reach those whom they name, and say who sent them") {
  TestClients().Run(3, [](TestClient& me) {
    RoomDiary diary(me);
    me.EnterRoom();
    diary.Read();
    if (me.number == 2) NetworkView::Place("Crate", Origin);
    me.Await([] { return Crate::Of(3); });
    me.Meet();
    if (Crate& crate = *Crate::Of(3); me.number == 1) {
      crate.CallAll<&Crate::Say>("all");
      CHECK(RoomDiary::written == "all<2 ");
      crate.CallOthers<&Crate::Say>("others");
      crate.CallMaster<&Crate::Say>("master");
      crate.CallOwner<&Crate::Say>("owner");
      crate.View().CallNamed(To::Others, "Secret");
      crate.View().CallNamed(To::Others, "Say", 5);
      crate.CallMember<&Crate::Answer>(1, std::vector{4, 5, 6});
      crate.CallOthers<&Crate::Say>("end");
    }
    const std::string expected[] = {"all<2 others<2 master<2 end<2 ", "all<2 3<1* ",
                                    "all<2 others<2 owner<2 end<2 "};
    diary.Expect(expected[me.number]);
  });
}

TEST_CASE("a write that loses the race with a change of master is taken back at its writer") {
  TestClients().Run(2, [](TestClient& me) {
    RoomDiary diary(me);
    me.EnterRoom({.properties = {{"round", 1}}});
    diary.Read();
    me.Meet();
    if (me.number == 1) return diary.Expect("master:2 ");
    RoomClient::SetMaster(2);
    RoomClient::SetRoomProperty("round", 9);
    CHECK(RoomClient::RoomProperties().Read("round", 0) == 9);
    diary.Expect("master:2 room.round=1 ");
    CHECK(RoomClient::RoomProperties().Read("round", 0) == 1);
  });
}
