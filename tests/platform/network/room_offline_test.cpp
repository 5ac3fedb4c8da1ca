#include "base/clock.h"
#include "platform/network/crate.h"

struct OfflineRoom : EmptyGame {
  RoomDiary diary{*this};
  OfflineRoom() {
    RoomClient::PlayOffline();
    RoomClient::Create({.rights = {.memberProperties = {{"health*", Allowed::Master, PropertyKind::Float}},
                                   .calls = {{"Answer", Allowed::Nobody}}}});
    diary.Expect("joined ");
  }
};

TEST_CASE_FIXTURE(OfflineRoom,
                  "offline, writes read back and calls run at once, and events come a frame later") {
  CHECK(RoomClient::IsMaster());
  RoomClient::SetRoomProperty("round", 1);
  RoomClient::SetMemberProperty(1, "kills", 2);
  RoomClient::SetRoomProperty("round", 3);
  Crate::InScene().CallAll<&Crate::Say>("all");
  Crate::InScene().CallOthers<&Crate::Say>("others");
  Crate::InScene().CallMaster<&Crate::Say>("master");
  Crate::InScene().CallOwner<&Crate::Say>("owner");
  CHECK(diary.Read() == "all<1* master<1* owner<1* ");
  CHECK(RoomClient::RoomProperties().Read("round", 0) == 3);
  CHECK(RoomClient::RoomProperties().Read("round", "no text") == "no text");
  Run(frameTime);
  CHECK(diary.Read() == "room.round=1 1.kills=2 room.round=3 ");
}

TEST_CASE_FIXTURE(OfflineRoom, "what a room would refuse has no effect offline either") {
  RoomClient::SetMemberProperty(1, "health_3", 5);
  RoomClient::SetMemberProperty(1, "health", NAN);
  RoomClient::SetMemberProperty(1, "story", std::string(40000, 'a'));
  RoomClient::SetMemberProperty(9, "kills", 1);
  Crate::InScene().CallAll<&Crate::Answer>(std::vector{1});
  CHECK(!NetworkView::Place("Crate", {{INFINITY, 0, 0}}));
  CHECK(!NetworkView::Place("Nothing", Origin));
  CHECK(!NetworkView::PlaceFor(9, "Crate", Origin));
  Run(0.1f);
  CHECK(diary.Read() == "");
  CHECK(RoomClient::PropertiesOf(1).empty());
  CHECK(RoomClient::Current()->placed.empty());
}

TEST_CASE_FIXTURE(OfflineRoom, "bots are members that own views and get no calls") {
  const int bot = RoomClient::AddBot("BOT Rex");
  RoomClient::SetMemberProperty(bot, "team", 1);
  const Ref<NetworkView> view = NetworkView::PlaceFor(bot, "Crate", Origin);
  CHECK(bot == 2);
  CHECK((view->OwnerId() == bot && !view->IsMine() && view->IsRunHere()));
  view->Call<&Crate::Say>(To::Owner, "owner");
  view->Call<&Crate::Say>(To::All, "all");
  RoomClient::SetMaster(bot);
  diary.Expect("all<1* +2 2.team=1 ");
  RoomClient::RemoveBot(bot);
  diary.Expect("-2 ");
  CHECK(!view);
}

TEST_CASE_FIXTURE(OfflineRoom, "offline, a pause holds events over a scene change, and leaving ends it") {
  RoomClient::roomPropertiesChanged.Subscribe(diary, [](const Properties&) { RoomClient::Pause(); });
  RoomClient::SetRoomProperty("map", 1);
  RoomClient::SetRoomProperty("map", 2);
  RoomClient::SetRoomProperty("map", 3);
  Run(1);
  Load("Yard");
  CHECK(diary.Read() == "room.map=1 ");
  RoomClient::Resume();
  Run(1);
  CHECK(diary.Read() == "room.map=2 ");
  RoomClient::Leave();
  diary.Expect("left ");
  CHECK(RoomClient::State() == Connection::Lobby);
}

TEST_CASE_FIXTURE(OfflineRoom,
                  "a listener may start anew, and the old room's things are gone by the next one") {
  const Ref<NetworkView> view = NetworkView::Place("Crate", Origin);
  RoomClient::left.Subscribe(diary, [&] { CHECK(view->IsRunning()); });
  RoomClient::roomPropertiesChanged.Subscribe(diary, [](const Properties&) {
    RoomClient::PlayOffline();
    RoomClient::Create({});
  });
  RoomClient::SetRoomProperty("map", 1);
  RoomClient::SetRoomProperty("map", 2);
  diary.Expect("room.map=1 left disconnected:Wanted joined ");
  CHECK(!view);
  CHECK(RoomClient::RoomProperties().empty());
}

TEST_CASE_FIXTURE(OfflineRoom, "offline, the room's time follows the frames, whatever the time scale") {
  const double start = RoomClient::Time();
  Clock::timeScale = 0.5f;
  Run(60);
  CHECK(RoomClient::Time() - start == doctest::Approx(60).epsilon(0.001));
}

TEST_CASE_FIXTURE(EmptyGame, "an object without a view, as in the garage, hears its own calls") {
  RoomDiary diary(*this);
  Crate& crate = Scenes::Active().Add("preview").Add<Crate>();
  crate.CallAll<&Crate::Say>("all");
  crate.CallMaster<&Crate::Say>("master");
  crate.CallOthers<&Crate::Say>("others");
  RoomClient::Join("any");
  diary.Expect("all<0 master<0 join:NotInLobby ");
}
