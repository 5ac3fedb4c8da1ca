// LABELS real_time
#include <unistd.h>

#include "backend/account/account_login.h"
#include "backend/account/account_state.h"
#include "backend/account/outbox.h"
#include "backend/offers.h"
#include "base/store.h"
#include "base/text.h"
#include "bots/bot_loadout.h"
#include "bots/bot_skill.h"
#include "core/screen_state.h"
#include "core/ui_settings.h"
#include "device/input.h"
#include "input/pilot.h"
#include "match/match_manager.h"
#include "matchmaking/room_judgement.h"
#include "matchmaking/room_wish.h"
#include "network/rooms/room_client.h"
#include "network/server_addresses.h"
#include "robot/player.h"
#include "room/players.h"
#include "room/room_rights.h"
#include "room/room_state.h"
#include "support/local_backend.h"
#include "support/test_menu.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "tuning/global_config.h"

// True once this client has the map, its room isn't paused and exactly that many robots exist. One
// robot too many fails as well as one too few.
static bool AllAreOn(std::string_view map, size_t count) {
  return BareMenu::IsOnMap(map) && !RoomClient::IsPaused() && Players::All().size() == count;
}

// Takes the first room on the list, so the test must have only one open, and it must already exist
// or be about to.
static std::string AwaitListedRoom(TestClient& me, NetworkManager& manager) {
  NetworkManager::ConnectToServer();
  me.Await([&] { return !manager.Rooms().empty(); });
  return manager.Rooms().front().name;
}

// Floods the connection with 6000 calls in one go. The tests use it to lose the connection without
// leaving the room in an orderly way, and wait for the menu afterwards.
static void SendFarTooMuch() {
  for (int i = 0; i < 6000; i++) Player::LocalPlayer->view->Call<&Player::RpcFlip>(To::Others, Forward);
}

TEST_CASE("two search and meet, go on to the next map together, and one leaves") {
  TestClients().Run(2, [](TestClient& me) {
    BareMenu menu(me);
    // Meet holds each client until the others have reached theirs. Client 1 waits here while
    // client 0, which meets only once it is in a room, goes first; so the second search finds the
    // room of the first. Calls to Meet must pair up between the clients, or one of them waits in
    // vain.
    if (me.number == 1) me.Meet();
    menu.manager->PlayGame({.gamemode = Gamemode::CTF});
    me.Await([&] { return menu.manager->gameLoadingScreenShowing; });
    CHECK(Gamemodes::CurrentGamemode().gamemode == Gamemode::CTF);  // whose goal the loading screen names
    me.Await(RoomClient::InRoom);
    if (me.number == 0) me.Meet();
    const std::string first = RoomState::Current().Map;
    me.Await([&] { return AllAreOn(first, 2); });
    CHECK(Gamemodes::CurrentGamemode().gamemode == Gamemode::CTF);
    // Only the master publishes, for both robots, and each client waits until the score has
    // reached its own.
    if (RoomClient::IsMaster())
      for (Player* robot : Players::All()) robot->PublishScore(3);
    me.Await([] { return Player::LocalPlayer->score == 3; });
    me.Meet();

    // The reference is kept over the change of map, to show that the robot stays the same object
    // and only its results are cleared.
    const Ref<Player> robot = Player::LocalPlayer;
    // Clients count from 0 and players from 1, so 2 - number is the other one: client 0 gets
    // player 2, client 1 gets player 1.
    robot->playersWhoCanBeRevenged.push_back(Players::Find(2 - me.number));
    robot->unansweredKills[2 - me.number] = 2;
    RoomState::Set(&RoomState::Map, "Leviathan");
    me.Await([] { return RoomState::Current().Map == "Leviathan"; });
    menu.manager->LoadNextMap("Leviathan");
    me.Await([] { return AllAreOn("Leviathan", 2); });
    CHECK(Player::LocalPlayer.Get() == robot.Get());
    me.Await([&] { return robot->score == 0; });
    CHECK((robot->playersWhoCanBeRevenged.empty() && robot->unansweredKills.empty()));
    me.Meet();

    // Client 0 stays behind and only has to see the other robot go. No Meet may follow, as the
    // clients part here.
    if (me.number == 0) return me.Await([] { return Players::All().size() == 1; });
    NetworkManager::LeaveRoomSafe();
    me.Await(BareMenu::IsShown);
    CHECK(Players::All().empty());
    // Leaving on purpose ends the visit, so that nothing leads the player back into a room.
    CHECK(menu.manager->visit.stage == Visit::Stage::None);
  });
}

TEST_CASE("a search on the game's own server: alone it ends among bots, but not a ranked one") {
  const struct {
    int clients;
    // A lone player gets bots, but not when the search is for a ranked match. In the last row the
    // second client stays in the lobby without searching, and its presence alone keeps the first
    // one online.
    bool ranked, endsOffline;
  } rows[] = {{1, false, true}, {1, true, false}, {2, false, false}};
  for (const auto& row : rows) {
    CAPTURE(row.clients);
    CAPTURE(row.ranked);
    TestClients().Run(row.clients, [&](TestClient& me) {
      isFixedRoomServerOwn = true;
      BareMenu menu(me);
      EnterLobby(me);
      me.Meet();
      if (me.number == 0) {
        // These settings are for the bots of the player's own offline games. A search must ignore
        // them: the checks below expect eight robots, easy ones, and wheels although they are
        // switched off here.
        UISettings::Set("BOT_COUNT", 1.f);
        UISettings::Set("BOT_DIFFICULTY", int(Difficulty::Extreme));
        UISettings::Set("BOTS_WHEELS_0", false);
        menu.manager->PlayGame({.ranked = row.ranked, .gamemode = Gamemode::FFA});
        me.Await(RoomClient::InRoom);
        CHECK(RoomClient::IsOffline() == row.endsOffline);
        CHECK(menu.status.starts_with("Nobody else is here.") == row.endsOffline);
        if (row.endsOffline) {
          me.Await([] { return Players::All().size() == 8; });
          CHECK(CurrentBotDifficulty() == Difficulty::Easy);
          // The difficulty follows the player's experience instead, so more of it brings stronger
          // bots.
          SealedStore().Write("xp", 100'000);
          CHECK(CurrentBotDifficulty() == Difficulty::Normal);
          CHECK(MovementKindsForBots(HumanTeam).wheels);
          CHECK(Gamemodes::CurrentGamemode().gamemode == Gamemode::FFA);
        }
      }
      me.Meet();
    });
  }
}

TEST_CASE("who loses the connection is told, and is back in the room with the next one") {
  TestClients().Run(2, [](TestClient& me) {
    BareMenu menu(me);
    EnterMatchAlive(me, {.map = "Rift"});
    me.Await(MatchManager::MatchInProgress);
    // Client 0 has nothing more to do, but its robot must remain, since the last wait of the other
    // client counts two.
    if (me.number == 0) return;
    // A score of its own lets the booking be told from an empty one.
    Player::LocalPlayer->PublishScore(500);
    SendFarTooMuch();
    me.Await(BareMenu::IsShown);
    CHECK(menu.status == "Disconnected from server! ");
    const std::vector<WebRequest> booked = Outbox::OfPlayer();
    // The result of the interrupted match is booked once, not once per step of the disconnection.
    REQUIRE(booked.size() == 1);
    CHECK(booked[0].Field("score") == "500");
    CHECK(booked[0].Field("tied") == "True");  // no defeat
    // Connecting is all the player does; the way back into the room has to follow by itself.
    NetworkManager::ConnectToServer();
    me.Await([] { return AllAreOn("Rift", 2); });
  });
}

TEST_CASE("a lost connection in a ranked match is no defeat, and one who searched for it still has") {
  TestClients().Run(2, [](TestClient& me) {
    BareMenu menu(me);
    EnterLobby(me);
    // They search one after the other, so that the second finds the room of the first and doesn't
    // open another.
    for (int turn = 0; turn < 2; turn++) {
      if (turn == me.number) menu.manager->PlayGame({.ranked = true});
      if (turn == me.number) me.Await([] { return Player::LocalPlayer && !BareMenu::IsLoading(); });
      me.Meet();
    }
    RoomState::Set(&RoomState::MatchInProgress, true);
    // This Meet pairs with the last one of client 1, and so keeps the room alive until that one
    // has come back.
    if (me.number == 0) return me.Meet();
    // Without a team the player wouldn't yet take part in the match that is lost here.
    me.Await([] { return MatchManager::MatchInProgress() && Player::LocalPlayer->team != NoTeam; });
    SendFarTooMuch();
    me.Await(BareMenu::IsShown);
    const std::vector<WebRequest> booked = Outbox::OfPlayer();
    REQUIRE(booked.size() == 1);
    CHECK(booked[0].Field("tied") == "True");
    NetworkManager::ConnectToServer();
    me.Await([] { return Players::All().size() == 2; });
    // The visit still knows that it began with a search, although the player came back by
    // reconnecting.
    CHECK(menu.manager->visit.searchedFor);
    me.Meet();
  });
}

TEST_CASE("who loses the connection during the vote is back once the room opens on the next map") {
  TestClients().Run(2, [](TestClient& me) {
    BareMenu menu(me);
    EnterMatch(me, {.map = "Rift"});
    if (me.number == 0) {
      // The closed room plays the part of the vote. The first Meet lets client 1 drop out only now
      // that it is closed; the second opens it only after client 1 has been seen waiting to join.
      RoomClient::SetOpen(false);
      me.Meet();
      me.Meet();
      return RoomClient::SetOpen(true);
    }
    me.Meet();
    SendFarTooMuch();
    me.Await(BareMenu::IsShown);
    NetworkManager::ConnectToServer();
    // The refusal of the closed room must not end the attempt: the player waits under this message
    // until it opens.
    me.Await([&] { return menu.status == "Joining room..."; });
    me.Meet();
    me.Await([] { return AllAreOn("Rift", 2); });
  });
}

TEST_CASE("whom a search leads into the last second of a match is led on, also if they hear of its end") {
  TestClients().Run(2, [](TestClient& me) {
    BareMenu menu(me);
    if (me.number == 0) {
      StartMatch(me, {.map = "Rift", .room = "Ours"});
      RoomState::Set(&RoomState::MatchStartTime, RoomClient::Time());
      me.Meet();
      return me.Meet();
    }
    EnterLobby(me);
    me.Meet();
    menu.manager->PlayGame();
    // Catches the guest in the room but before its map is there.
    me.Await(
        [] { return RoomClient::InRoom() && BareMenu::IsOnMap("Rift") == false && !RoomClient::IsPaused(); });
    // Then waits for the gap late in loading in which the MatchManager exists and the own robot
    // doesn't.
    me.Await([&] {
      return MatchManager::Instance && !Player::LocalPlayer && menu.manager->levelLoadingProgress > 0.8f;
    });
    // Called directly on this client, so that the news of the end arrives exactly in that gap.
    MatchManager::Instance->RpcMatchFinished(0, {});
    me.Await([] { return Player::LocalPlayer && !BareMenu::IsLoading(); });
    // Being in a match isn't enough: it has to be another room than the one that was ending.
    CHECK(RoomState::Current().RoomName != "Ours");
    me.Meet();
  });
}

TEST_CASE("who is still on the way into a room as its match ends is told why the menu is back") {
  TestClients().Run(2, [](TestClient& me) {
    BareMenu menu(me);
    if (me.number == 0) {
      StartMatch(me, {.map = "Rift", .room = "Ours"});
      me.Meet();
      // The second Meet tells that the guest is in the room. Only then does the match end and the
      // room close, and the third lets the guest go on to look for the menu.
      me.Meet();
      MatchManager::Instance->matchFinished = true;
      RoomClient::SetOpen(false);
      return me.Meet();
    }
    std::string notice;
    // Subscribed before joining, as the notice may come at any moment after it.
    Notices::menuNotice.Subscribe(menu, [&](const std::string& text) { notice = text; });
    me.Meet();
    menu.manager->JoinPrivateRoom(AwaitListedRoom(me, *menu.manager), "");
    me.Await(RoomClient::InRoom);
    me.Meet();
    me.Meet();
    // The menu and the notice are awaited together, because their order doesn't matter here.
    me.Await([&] { return BareMenu::IsShown() && !notice.empty(); });
    CHECK(Players::All().empty());
  });
}

TEST_CASE("who starts with --room Ours is in the room of that name, during a vote with its next map") {
  for (const bool isFromMenu : {false, true}) {
    CAPTURE(isFromMenu);
    TestClients().Run(2, [&](TestClient& me) {
      BareMenu menu(me);
      if (me.number == 0) {
        EnterLobby(me);
        // The room has to be found by its name whether it was created in the menu or by a direct
        // start.
        if (isFromMenu)
          menu.manager->CreateRoom({.roomName = "Ours", .map = "Rift", .customRoom = true});
        else
          StartMatch(me, {.map = "Rift", .room = "Ours"});
        me.Await([] { return AllAreOn("Rift", 1); });
        // Closed as during a vote, until the guest has been seen waiting. The Meet after this line
        // sends the guest off, the one after that reports it waiting.
        RoomClient::SetOpen(false);
        me.Meet();
        me.Meet();
        RoomClient::SetOpen(true);
      } else {
        me.Meet();
        me.Load("Needles");
        // The guest asks for Needles and has even loaded it, but must end up on Rift: the map of
        // an existing room counts, not the one asked for.
        menu.manager->StartDirectly({.map = "Needles", .room = "Ours"});
        me.Await([&] { return BareMenu::IsShown() && menu.status == "Joining room..."; });
        me.Meet();
      }
      me.Await([] { return AllAreOn("Rift", 2); });
    });
  }
}

TEST_CASE("who starts with --room Ours, which has a password, is told so, and opens no second one") {
  TestClients().Run(2, [](TestClient& me) {
    BareMenu menu(me);
    EnterLobby(me);
    if (me.number == 0) {
      menu.manager->CreateRoom({.roomName = "Ours", .map = "Rift", .password = "canyon", .customRoom = true});
      me.Await(RoomClient::InRoom);
      me.Meet();
      return me.Meet();
    }
    me.Meet();
    AwaitListedRoom(me, *menu.manager);
    me.Load("Needles");
    menu.manager->StartDirectly({.map = "Needles", .room = "Ours"});
    me.Await(BareMenu::IsShown);
    CHECK(menu.status == "This room has a password. Join it under Rooms.");
    // One more second, in which a wrongly opened second room would turn up on the list.
    me.Run(1);
    CHECK(RoomClient::Rooms().size() == 1);
    me.Meet();
  });
}

TEST_CASE("a ban also counts for who starts past the menu, whether it is known before the room or there") {
  for (const bool isIn : {false, true}) {
    CAPTURE(isIn);
    TestClients().Run(1, [&](TestClient& me) {
      BareMenu menu(me);
      std::string notice;
      Notices::menuNotice.Subscribe(menu, [&](const std::string& text) { notice = text; });
      me.Load("Needles");
      menu.manager->StartDirectly({.map = "Needles", .room = "Ours"});
      // Either the ban arrives right after the start, before there is a match to leave, or the
      // player is already on the map and has to be taken out of it.
      if (isIn) me.Await([] { return AllAreOn("Needles", 1); });
      AccountState::Current().accountInfo.banReason = "ramming";
      // Raised by hand as if the login had just been answered. The reason is stored first, because
      // the event itself doesn't carry it.
      AccountLogin::finished.Raise({.success = true, .attempt = 1});
      me.Await([&] { return BareMenu::IsShown() && !notice.empty(); });
      CHECK(notice == "You are banned! Reason: ramming");
      NetworkManager::ConnectToServer();
      // Connecting again must end in the lobby: the ban also has to make the game forget the room
      // it would otherwise return to.
      me.Await([] { return RoomClient::State() == Connection::Lobby; });
      CHECK(Players::All().empty());
    });
  }
}

TEST_CASE("who starts past the menu has the backend's prices, and its factors for everybody") {
  TestGame game;
  const LocalBackend backend;
  // Placed at the backend before the start. The factor 2 differs from an ordinary 1, so the check
  // can tell that it was fetched.
  backend.Put("tuning/GlobalConfig.json", R"({"healthMultiplier": 2})");
  StartMatch(game, {});
  game.AwaitAnswers();
  CHECK(GlobalConfig::Current().healthMultiplier == 2);
  CHECK(Offers::Current().GotPrices);
}

TEST_CASE("when the master goes during a change of map, the next one begins the match") {
  TestClients().Run(2, [](TestClient& me) {
    BareMenu menu(me);
    EnterMatch(me, {.map = "Rift"});
    // A round other than 0 shows later that the new master really began the match afresh.
    RoomState::Set(&RoomState::CurrentRound, 4);
    RoomState::Set(&RoomState::Map, "Needles");
    RoomClient::SetOpen(false);
    // Both wait until they know the room as closed, so the master leaves in the middle of the
    // change and not before it.
    me.Await([] { return !RoomClient::Current()->isOpen; });
    me.Meet();
    if (me.number == 0) return NetworkManager::LeaveRoomSafe();
    menu.manager->LoadNextMap("Needles");
    me.Await([] { return AllAreOn("Needles", 1) && RoomClient::IsMaster(); });
    CHECK(RoomState::Current().CurrentRound == 0);
    // The master that closed the room is gone, so its successor has to open it again.
    me.Await([] { return RoomClient::Current()->isOpen; });
  });
}

TEST_CASE("a room that goes or moves on while its map loads") {
  // Decided here, before the clients start, and only read by them. doctest runs the whole test
  // once for each subcase.
  bool goes = false;
  SUBCASE("goes") {
    goes = true;
  }
  SUBCASE("moves on") {}
  TestClients().Run(2, [&](TestClient& me) {
    BareMenu menu(me);
    if (me.number == 0) {
      StartMatch(me, {.map = "Rift", .room = "Ours"});
      me.Meet();
      if (goes) return NetworkManager::LeaveRoomSafe();
      RoomState::Set(&RoomState::Map, "Needles");
      return menu.manager->LoadNextMap("Needles");
    }
    // Here the map is loaded first and the room joined afterwards. In between, the room can vanish
    // or move on to another map, and the Meet below lets the host do so.
    menu.manager->LoadMapButJoinRoomAfter(AwaitListedRoom(me, *menu.manager));
    me.Meet();
    if (!goes) return me.Await([] { return AllAreOn("Needles", 2); });
    me.Await(BareMenu::IsShown);
    CHECK(menu.status == "Joining room failed! ");
    // After the failure a new room has to work as usual, so nothing of the failed attempt may be
    // left.
    menu.manager->CreateRoom({.map = "Deserted"});
    me.Await([] { return AllAreOn("Deserted", 1); });
  });
}

TEST_CASE("four who search at the same moment, and so create a room each, load the map of one") {
  TestClients().Run(4, [](TestClient& me) {
    BareMenu menu(me);
    int maps = 0;
    NetworkManager::loadingMap.Subscribe(menu, [&](const std::string&, bool) { maps++; });
    EnterLobby(me);
    me.Meet();
    // The state of a search is set by hand and the room created directly. That way four rooms
    // surely arise at once, which pressing the button would only bring about by chance.
    menu.manager->visit = {.stage = Visit::Stage::Search, .searchedFor = PlayRequest{.ranked = true}};
    menu.manager->CreateRoom({.ranked = true});
    me.Await([] { return RoomClient::InRoom() && Players::All().size() == 4 && !BareMenu::IsLoading(); });
    // Each client counts the maps it begins to load. Whoever gives up their own room for another
    // must do so before loading, or would count two.
    CHECK(maps == 1);
    me.Meet();
  });
}

// Lets the four clients search one by one, so that each finds the rooms of those before it. After
// each turn every client runs afterEach with the number of that turn. The second Meet holds the
// next search back until they are all done with it.
static void PressRankedInTurn(TestClient& me, BareMenu& menu, const std::function<void(int)>& afterEach) {
  EnterLobby(me);
  for (int turn = 0; turn < 4; turn++) {
    if (turn == me.number) {
      menu.manager->PlayGame({.ranked = true});
      me.Await([] { return Player::LocalPlayer && !BareMenu::IsLoading(); });
    }
    me.Meet();
    afterEach(turn);
    me.Meet();
  }
}

TEST_CASE("two who wait for a ranked match move on once the one that was between two maps takes them in") {
  TestClients().Run(4, [](TestClient& me) {
    BareMenu menu(me);
    PressRankedInTurn(me, menu, [&](int turn) {
      // After the second search clients 0 and 1 share a room. Its master closes it, so that
      // clients 2 and 3 find no way in and end up in a room of their own.
      if (turn != 1 || me.number > 1) return;
      if (RoomClient::IsMaster()) RoomClient::SetOpen(false);
      me.Await([] { return !RoomClient::Current()->isOpen; });  // also at the server, which tells the other
    });
    // Holds for all four clients: two pairs in two rooms.
    CHECK(RoomClient::Members().size() == 2);
    me.Meet();
    // Once it is open again, the other pair has to give up its own room and come over, without
    // pressing anything.
    if (me.number < 2) RoomClient::SetOpen(true);
    me.Await([] { return Players::All().size() == 4 && !BareMenu::IsLoading(); });
    me.Meet();
  });
}

TEST_CASE("three who have come in don't wait for the fourth player of a ranked match to leave the garage") {
  TestClients().Run(4, [](TestClient& me) {
    BareMenu menu(me);
    PressRankedInTurn(me, menu, [&](int turn) {
      // Each of the first three enters the field right after its own search; the fourth stays in
      // the garage.
      if (turn == me.number && turn < 3) SpawnIn(me);
    });
    // The movement is frozen for the start of the match, which must come about while one robot is
    // still not alive.
    me.Await(MatchManager::FreezeMovement, 3);
    CHECK(Player::LocalPlayer->IsAlive() == (me.number < 3));
    me.Meet();
  });
}

TEST_CASE("whom the others have left in the middle of a match isn't taken away from it") {
  TestClients().Run(2, [](TestClient& me) {
    BareMenu menu(me);
    EnterLobby(me);
    if (me.number == 0) {
      // Client 0 has to count as one who searched, since only such a player could be led on to
      // another room. The other one joins through the list.
      menu.manager->visit = {.stage = Visit::Stage::Search, .searchedFor = PlayRequest()};
      menu.manager->CreateRoom({});
    } else {
      me.Await([&] { return !menu.manager->Rooms().empty(); });
      menu.manager->JoinPrivateRoom(menu.manager->Rooms().front().name, "");
    }
    me.Await([] { return Players::All().size() == 2 && !BareMenu::IsLoading(); });
    RoomState::Set(&RoomState::MatchInProgress, true);
    // The search must have noted the company before it goes; otherwise client 0 would look like
    // somebody still waiting alone.
    me.Await([&] { return me.number == 1 || menu.manager->visit.hadCompany; });
    me.Meet();
    if (me.number == 1) {
      NetworkManager::LeaveRoomSafe();
      me.Await(BareMenu::IsShown);
      // Opens a second room as a temptation: a player who is alone but still searching would move
      // there.
      RoomClient::Create(OptionsOfNewRoom({.map = "Rift"}, RoomSeeker::Local("1.0")), "0");
      me.Await(RoomClient::InRoom);
    }
    me.Meet();
    RoomClient::RequestList();
    // Only when both rooms are on the list has client 0 had the chance to change, and staying
    // means something.
    me.Await([] { return RoomClient::Rooms().size() == 2; });
    CHECK(RoomClient::InRoom());
    me.Meet();
  });
}

TEST_CASE("a search goes on without a room that lets its members do anything, or lets nobody in") {
  bool closes = false, closesLate = false;
  SUBCASE("closes just before") {
    closes = true;
  }
  SUBCASE("closes while somebody enters") {
    closesLate = true;
  }
  SUBCASE("no rights") {}
  TestClients().Run(3, [&](TestClient& me) {
    // The first two clients hold rooms without a menu or match of their own, and the third one
    // searches. "First" is the room that must turn out useless, "Second" the one where the search
    // should end.
    if (me.number < 2) {
      RoomOptions options = OptionsOfNewRoom({.map = "Rift"}, RoomSeeker::Local("1.0"));
      const bool isTrap = me.number == 0;
      // Empty rights make the room one in which members may do anything; in the other two subcases
      // it has ordinary ones and only closes.
      if (isTrap && !closes && !closesLate) options.rights = {};
      RoomClient::Connect(RoomsAddress(), "1.0");
      RoomClient::Create(options, isTrap ? "First" : "Second");
      me.Await(RoomClient::InRoom);
      me.Meet();
      me.Meet();
      // The guest has already picked this room and shows the loading screen, but is not yet told
      // that it is closed.
      if (isTrap && closes) RoomClient::SetOpen(false);
      // Closes the room while the guest is inside, and opens it once the guest has gone, so that
      // it looks inviting again. It is called twice, for the two times the guest tries this room.
      const auto closeOnGuest = [&] {
        if (!isTrap || !closesLate) return;
        me.Await([] { return RoomClient::Members().size() == 2; });
        RoomClient::SetOpen(false);
        me.Await([] { return RoomClient::Members().size() == 1; });
        RoomClient::SetOpen(true);
      };
      closeOnGuest();
      me.Meet();
      return closeOnGuest();
    }
    BareMenu menu(me);
    me.Meet();
    menu.manager->PlayGame();
    me.Await([&] { return menu.manager->gameLoadingScreenShowing; });
    CHECK(menu.manager->visit.room == "First");
    me.Meet();
    // In the late case the host gets to this Meet only after the guest has entered and left its
    // room, so the guest's game has to go on while it waits here.
    me.Meet();
    for (int press = 0; press < 2; press++) {
      me.Await([] { return Player::LocalPlayer && !BareMenu::IsLoading(); });
      CHECK(RoomClient::Current()->name == "Second");
      // The player must not notice the detour: no attempt is reported as cancelled.
      CHECK(menu.cancellations == 0);
      NetworkManager::LeaveRoomSafe();
      me.Await(BareMenu::IsShown);
      // What another version asks for never changes, and a room that has only closed may be between two maps.
      for (auto& [name, refusal] : menu.manager->refusals) refusal.when -= closesLate ? 20 : 10'000;
      menu.manager->PlayGame();
    }
    // After 20 s the room that closed on the guest is tried again. As it does the same a second
    // time, it is no longer taken for one between two maps.
    if (closesLate) CHECK(menu.manager->refusals.at("First").flaw == Flaw::Trap);
  });
}

TEST_CASE("a search leads on from a room whose master lets nobody play, and never back there") {
  TestClients().Run(3, [](TestClient& me) {
    if (me.number == 0) {
      // This master has neither menu nor match manager at work, so nobody in its room ever gets a
      // team.
      RoomOptions options = OptionsOfNewRoom({.map = "Rift"}, RoomSeeker::Local("1.0"));
      options.properties["MatchStartTime"] = 1e6;  // or the newcomer takes over from a master that sleeps
      RoomClient::Connect(RoomsAddress(), "1.0");
      RoomClient::Create(options, "A trap");
      me.Await(RoomClient::InRoom);
      me.Meet();
      me.Hurry();
      return me.Meet();
    }
    BareMenu menu(me);
    if (me.number == 1) StartMatch(me, {.map = "Rift", .room = "Ours"});
    me.Meet();
    me.Hurry();
    if (me.number == 1) return me.Meet();
    // The first search enters the trap and is led on to the other room. The second must go
    // straight to that one.
    for (const std::string first : {"A trap", "Ours"}) {
      menu.manager->PlayGame();
      me.Await(RoomClient::InRoom);
      CHECK(RoomClient::Current()->name == first);
      ScreenState::Current().garageVisible = true;  // from where they deploy
      // Asks to be deployed each time the condition is tried, as a player would who keeps
      // pressing, until there is a team.
      const auto deploy = [] {
        Pilot::Current().RequestRespawn();
        return Player::LocalPlayer && Player::LocalPlayer->team != NoTeam;
      };
      me.Await(deploy, 40);
      CHECK(RoomClient::Current()->name == "Ours");
      NetworkManager::LeaveRoomSafe();
      me.Await(BareMenu::IsShown);
      // Makes the refusals 600 older, to show that time alone doesn't bring the player back there.
      for (auto& [name, refusal] : menu.manager->refusals) refusal.when -= 600;
    }
    me.Meet();
  });
}

TEST_CASE("who comes during a round of elimination may wait for the next one") {
  TestClients().Run(3, [](TestClient& me) {
    BareMenu menu(me);
    const DirectStart ours{.map = "Rift", .gamemode = Gamemode::Elimination, .room = "Ours"};
    // In turn again, so that the first client creates the room and the second joins it.
    for (int turn = 0; turn < 2; turn++) {
      if (turn == me.number) StartMatch(me, ours);
      me.Meet();
    }
    if (me.number < 2) {
      SpawnIn(me);
      // The round has to be running before the third client searches, or it could still take part.
      me.Await([] { return MatchManager::MatchInProgress() && !MatchManager::MatchStartingSoon(); });
      me.Meet();
    } else {
      EnterLobby(me);
      me.Meet();
      menu.manager->PlayGame();
      me.Await([] { return Player::LocalPlayer && !BareMenu::IsLoading(); });
    }
    me.Hurry();
    // Long enough for a search to give up on a match that lets nobody in. Here the newcomer has to
    // stay, although not alive, because waiting for the next round is normal in this mode.
    me.Run(20);
    CHECK(RoomClient::Members().size() == 3);
    CHECK(Player::LocalPlayer->IsAlive() == (me.number < 2));
    me.Meet();
  });
}

TEST_CASE("how much robots bear and how fast time runs is their creator's choice only in a private room") {
  const struct {
    std::string password;
    Value claimed;
  } rows[] = {{"", ""}, {"", "set"}, {"canyon", "set"}};
  // The rows are a public room, a public one that merely claims a password in its properties, and
  // one that really has it. Only the last may set health and speed.
  for (const auto& [password, claimed] : rows)
    TestClients().Run(2, [&](TestClient& me) {
      if (me.number == 0) {
        // Created without the menu, so that the properties can hold values the menu wouldn't
        // write.
        RoomOptions options =
            OptionsOfNewRoom({.map = "Rift", .password = password}, RoomSeeker::Local("1.0"));
        options.properties["PlayerHealth"] = 100.f;
        options.properties["TimeScale"] = 0.5f;
        options.properties["Password"] = claimed;
        RoomClient::Connect(RoomsAddress(), "1.0");
        RoomClient::Create(options, "Ours", password);
        me.Await(RoomClient::InRoom);
        me.Meet();
        return me.Meet();
      }
      BareMenu menu(me);
      EnterLobby(me);
      me.Meet();
      menu.manager->JoinPrivateRoom("Ours", password);
      me.Await([] { return Player::LocalPlayer && !BareMenu::IsLoading(); });
      const bool isPrivate = !password.empty();
      CHECK(MatchManager::InPrivateRoom() == isPrivate);
      // The room asks for 100 and half speed; where it isn't private, both have to stay at 1.
      CHECK(MatchManager::Instance->PlayerHealthMultiplier == (isPrivate ? 100 : 1));
      CHECK(menu.manager->timeScale == (isPrivate ? 0.5f : 1));
      me.Meet();
    });
}

TEST_CASE("a room whose map is no map, or whose members may do anything, is left, and nothing is loaded") {
  RoomOptions options;
  std::string reason;
  SUBCASE("no map") {
    // The version and the rights are in order here, so that the map alone is the reason to leave.
    // The other subcase turns this round.
    options = {.properties = {{"Version", "1.0"}, {"Map", "Startup"}}, .rights = MatchRights()};
    reason = "Joining room failed! ";
  }
  SUBCASE("no rights") {
    options = {.properties = {{"Version", "1.0"}, {"Map", "Rift"}}};
    reason = "The room that was found has another version of the game.";
  }
  TestClients().Run(2, [&](TestClient& me) {
    if (me.number == 0) {
      me.CreateRoom(options);
      return me.Meet();
    }
    BareMenu menu(me);
    // The reference goes empty if the menu's scene is replaced, so its surviving to the end shows
    // that no map was loaded on the way.
    const Ref<Scene> main = Scenes::Active();
    me.Meet();
    me.Connect();
    // Joins directly instead of searching, because a search could pass over such a room before
    // entering it.
    RoomClient::Join(TestClient::RoomName);
    me.Await([&] { return menu.cancellations > 0 && RoomClient::State() == Connection::Lobby; });
    me.Run(0.1f);
    CHECK(menu.status == reason);
    CHECK((main && BareMenu::IsShown()));
  });
}

TEST_CASE("the server goes away in each step of joining: the player is told, and the menu works") {
  // Each condition tells how far the search has to get before the server goes. The first holds at
  // once, since there the address already leads nowhere.
  const std::pair<std::string, std::function<bool()>> steps[] = {
      {"connecting", [] { return true; }},
      {"creating", [] { return RoomClient::State() == Connection::Joining; }},
      {"loading", RoomClient::InRoom},
      {"playing", [] { return Player::LocalPlayer.Get() != nullptr; }},
  };
  for (const auto& [step, isReached] : steps) {
    CAPTURE(step);
    TestGame game;
    BareMenu menu(game);
    // Optional, so that reset() can take the server away in the middle of the game. Port 0 lets
    // the system choose a free one, which is why the address is read back from the server.
    std::optional<RoomServer> server(std::in_place, RoomServerOptions{.port = 0});
    fixedRoomsAddress = Text("127.0.0.1:", server->Port());
    // Client and server share one thread: the server gets a millisecond before each frame. Once it
    // is gone, a sleep of the same length keeps the frames from racing past in real time.
    game.beforeFrame = [&] { server ? server->Serve(0.001f) : void(usleep(1000)); };
    if (step == "connecting") fixedRoomsAddress = "nowhere:none";
    menu.manager->PlayGame();
    REQUIRE(game.RunUntil(isReached, 60));
    server.reset();
    REQUIRE(game.RunUntil([&] { return menu.status == "Disconnected from server! " && BareMenu::IsShown(); },
                          300));
    CHECK((menu.cancellations > 0) == (step != "connecting"));  // that search only waits
    // Offline play needs no server, so it shows that the menu has recovered.
    menu.manager->BotPractice("Rift");
    CHECK(game.RunUntil([] { return BareMenu::IsOnMap("Rift"); }, 5));
  }
}

TEST_CASE("a dead player who does nothing is sent back to the menu") {
  TestClients().Run(1, [](TestClient& me) {
    BareMenu menu(me);
    GameSettings::General().afkTime = 0.5f;
    EnterMatch(me);
    for (int frame = 0; frame < 45; frame++) {
      // Reported in each frame, this keeps the player in the room. The 45 frames exceed the limit
      // of 0.5 s if a frame lasts more than about 11 ms.
      NetworkManager::NotAFK();
      me.Run(me.frameTime);
    }
    REQUIRE(RoomClient::InRoom());
    me.Await(BareMenu::IsShown, 2);
  });
}

TEST_CASE("who has driven into cover may lie there in wait, where one has a single life") {
  TestClients().Run(2, [](TestClient& me) {
    BareMenu menu(me);
    EnterMatchAlive(me, {.gamemode = Gamemode::Elimination});
    // A single press of W is enough to count as having played.
    Input::Feed({{InputEvent::KeyDown, Key::W}, {InputEvent::KeyUp, Key::W}});
    GameSettings::General().afkTime = 0.5f;
    // Four times the limit, without any further input.
    me.Run(2);
    CHECK(RoomClient::InRoom());
    me.Meet();
  });
}

TEST_CASE("who is away for good leaves also where each round or match brings them in") {
  for (const Gamemode gamemode : {Gamemode::Elimination, Gamemode::BattleRoyale})
    TestClients().Run(2, [&](TestClient& me) {
      BareMenu menu(me);
      EnterMatchAlive(me, {.gamemode = gamemode});
      me.Meet();
      // Client 0 stays in the room and keeps the usual limit, so that only the other one is sent
      // away.
      if (me.number == 0) return me.Meet();
      GameSettings::General().afkTime = 0.5f;
      // Unlike in the test before, no key was ever pressed, so being alive doesn't protect this
      // player.
      me.Await(BareMenu::IsShown, 2);
      me.Meet();
    });
}
