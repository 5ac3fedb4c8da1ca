// LABELS real_time
#include "backend/account/account_manager.h"
#include "base/store.h"
#include "hud/hud.h"
#include "language/language_manager.h"
#include "matchmaking/network_manager.h"
#include "network/rooms/room_client.h"
#include "room/room_state.h"
#include "support/full_menu.h"
#include "support/test_match.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "widgets/controls/choice.h"
#include "widgets/controls/text_field.h"

TEST_CASE("one sets up a private room, and another finds it in the list and gets in with its password only") {
  TestClients().Run(2, [](TestClient& me) {
    OpenMainMenu(me);
    Click("Ways/Rooms");
    if (me.number == 0) {
      TypeInto("NewRoom/Name", "<b>Ours");
      WidgetAt<Choice>("NewRoom/Mode").Set(2);
      Click("PRIVATE_ROOM/Control");
      Click("NewRoom/Create");
      Click("Notice/Window/OK");  // it has no password yet
      TypeInto("ROOM_PASSWORD/Control", "red-canyon");
      Click("NewRoom/Create");
    } else {
      me.Await([] { return IsOnScreen("Rows/Room"); });
      CHECK(TextAt("Room/Name").ends_with(">Ours"));
      CHECK(TextAt("Room/Count") == "1/12");
      CHECK(IsOnScreen("Room/Lock"));
      me.Await(
          [] { return IsOnScreen("Player/Match") && TextAt("Player/Match").starts_with("Free for All"); });
      Click("Rows/Room");
      Click("Frame/Join");
      TypeText("blue-canyon");
      Strike(Key::Return);
      me.Await([] { return TextAt("Entry/Field/Error") == "Wrong password."; });
      CHECK(!BareMenu::IsLoading());
      TypeText("red-canyon");
      Click("Password/Window/Enter");
    }
    me.Await([] { return RoomClient::Members().size() == 2; });
    CHECK(RoomState::Current().Gamemode == Gamemode::FFA);
    me.Meet();
  });
}

TEST_CASE("the list shows ranked rooms only to those whom the operator has named") {
  TestClients().Run(2, [](TestClient& me) {
    OpenMainMenu(me);
    if (me.number == 0) {
      NetworkManager::Open().PlayGame({.ranked = true});
      me.Await(RoomClient::InRoom);
      return me.Meet();
    }
    Click("Ways/Rooms");
    me.Meet();
    me.Await([] { return !RoomClient::Rooms().empty(); });
    Click("Frame/Refresh");
    me.Run(0.5f);
    CHECK(!IsOnScreen("Rows/Room"));
    GameSettings::General().privilegedAccountNames = {"Ada", AccountManager::Username()};
    Click("Frame/Refresh");
    me.Await([] { return IsOnScreen("Rows/Room"); });
    CHECK(TextAt("Room/Name").find("RANKED GAME") != std::string::npos);
  });
}

TEST_CASE("between two maps a room can't be chosen, but its players are online") {
  TestClients().Run(2, [](TestClient& me) {
    OpenMainMenu(me);
    if (me.number == 0) {
      NetworkManager::Open().PlayGame({});
      me.Await(RoomClient::InRoom);
      RoomClient::SetOpen(false);
      return me.Meet();
    }
    Click("Ways/Rooms");
    me.Await([] { return TextAt("Head/Note") == "Players online: 2"; });
    me.Await([] { return !IsOnScreen("Rows/Room"); });
    CHECK(TextAt("Head/Note") == "Players online: 2");
    me.Meet();
  });
}

TEST_CASE("a room that nobody has named is called in each player's own language") {
  for (const bool isEmptied : {false, true})
    TestClients().Run(2, [&](TestClient& me) {
      OpenMainMenu(me);
      LanguageManager::Choose(me.number == 0 ? "arabic" : "german");
      Click("Ways/Rooms");
      if (me.number == 0) {
        if (isEmptied) WidgetAt<TextField>("NewRoom/Name").Set("");
        Click("NewRoom/Create");
        me.Await(RoomClient::InRoom);
        return me.Meet();
      }
      CHECK(TextAt("NewRoom/Name/Frame") == "Standardraum");
      me.Await([] { return IsOnScreen("Rows/Room"); });
      CHECK(TextAt("Room/Name").starts_with(isEmptied ? "Raum von Guest" : "Standardraum"));
      me.Meet();
    });
}

TEST_CASE("after the first matches, a mode's button leads into an online room of that mode") {
  TestClients().Run(2, [](TestClient& me) {
    SealedStore().Write("FirstOfflineGamesPlayed", 2);
    OpenMainMenu(me);
    if (me.number == 1) {
      me.Meet();
      me.Run(2);  // until the list has the other's room
    }
    Click("Modes/Everyone");
    if (me.number == 1) {
      me.Await([] { return IsOnScreen("Safe/Goal"); });
      CHECK(TextAt("Safe/Goal") == "Free for All · Most kills win.");
    }
    me.Await(RoomClient::InRoom);
    if (me.number == 0) me.Meet();
    CHECK(!RoomClient::IsOffline());
    CHECK(RoomState::Current().Gamemode == Gamemode::FFA);
  });
}

TEST_CASE("who is left alone in a room is told that nobody else is there") {
  TestClients().Run(2, [](TestClient& me) {
    HUD::PlaceEvenUnseen();
    EnterMatchAlive(me);
    CHECK(IsOnScreen("TopBar"));
    CHECK(!IsOnScreen("OverView/Alone"));
    me.Meet();
    if (me.number == 1) return RoomClient::Leave();
    me.Await([] { return IsOnScreen("OverView/Alone"); });
    CHECK(PanelAt("OverView/Alone").OnScreen().high.y <= PanelAt("Conquest/Capture").OnScreen().low.y);
    Strike(Key::Escape);
    Click("Pause/Frame/Leave");
    CHECK(TextAt("Question/Window/Text") == "The match ends when you leave.");
  });
}
