/*
 * Starts offline play by its various ways, directly, from the menu or from one map to the next,
 * and checks which map, mode, robots, sound and picture quality come of it. Tests that need the
 * menu put a BareMenu on a TestGame and call its NetworkManager; the others let OfflineMatch or
 * StartMatch skip it. Loading takes simulated time, so they wait with RunUntil or run on for a
 * while before they look. Choices such as the mode, the number of bots or the team are stored
 * before the start, which reads them.
 */
#include <set>

#include "base/clock.h"
#include "base/store.h"
#include "catalogue/saved_loadout.h"
#include "core/graphics_settings.h"
#include "core/session.h"
#include "core/ui_settings.h"
#include "environment/map_scene.h"
#include "match/match_manager.h"
#include "network/rooms/room_client.h"
#include "robot/player.h"
#include "room/players.h"
#include "room/room_state.h"
#include "sound/mixer.h"
#include "sound/sound_source.h"
#include "support/test_menu.h"
#include "tuning/gamemodes.h"

TEST_CASE("a map that is started directly is an offline match with its bots") {
  OfflineMatch match({.gamemode = Gamemode::CTF, .bots = 7});
  CHECK(RoomClient::IsOffline());
  CHECK(Gamemodes::CurrentGamemode().gamemode == Gamemode::CTF);
  REQUIRE(Players::All().size() == 8);
  CHECK(Players::Find(1) == Player::LocalPlayer.Get());

  std::set<std::string> names;
  for (int id = 2; id <= 8; id++) {
    REQUIRE(Players::Find(id));
    CHECK(!Players::Find(id)->isMine);
    CHECK(RoomClient::FindMember(id)->name.starts_with("BOT "));
    names.insert(RoomClient::FindMember(id)->name);
  }
  // A set drops duplicates, so seven entries mean that no two bots share a name.
  CHECK(names.size() == 7);
}

TEST_CASE("a campaign level has its own bots, all of them enemies") {
  OfflineMatch match({.map = "FirstLight", .gamemode = Gamemode::Campaign, .bots = 2});
  // Compared with the places for bots on the map, not with the two that were asked for.
  CHECK(RoomClient::Members().size() == MapScene::Current()->Places().bots.size());
  // Bots are the members that are local only. A bot without a team would read as NoTeam and fail.
  for (const RoomMember& member : RoomClient::Members())
    if (member.isLocalOnly) CHECK(member.properties.Read("team", NoTeam) == AlienTeam);
  CHECK(Distance(Player::LocalPlayer->Object().Position(), MapScene::Current()->TeamSpawns(0)[0].position) <
        60);
}

TEST_CASE("each way into offline play brings its map, mode and bots") {
  const struct {
    std::function<void(NetworkManager&)> launch;
    std::string map;
    Gamemode mode;
    size_t robots;
  } rows[] = {
      {[](NetworkManager& manager) { manager.BotPractice("Rift"); }, "Rift", Gamemode::FFA, 3},
      {[](NetworkManager& manager) {
         Session::Current().inFirstOfflineGames = true;
         manager.BotPractice("Rift");
       },
       "NEWMARS", Gamemode::Conquest, 8},
      {[](NetworkManager& manager) {
         // Even a stored level of 99 has to lead to a map that can be played.
         PlainStore().Write("CAMPAIGN_LEVEL", 99);
         manager.Campaign();
       },
       "LastGarden", Gamemode::Campaign, 3},  // the yard that stands in has no places for bots
      {&NetworkManager::DoTutorial, "NEWWINTER", Gamemode::TeamDeathmatch, 1},
  };
  for (const auto& row : rows) {
    CAPTURE(row.map);
    TestGame game;
    BareMenu menu(game);
    // Setting 2 gives FFA, and two bots with the player make three robots, as in the first row.
    // The first offline games and the tutorial must override both with their own mode and number.
    UISettings::Set("OFFLINE_GAMEMODE", 2);
    menu.manager->BotCount = 2;
    row.launch(*menu.manager);
    REQUIRE(game.RunUntil([&] { return BareMenu::IsOnMap(row.map); }, 2.2f));
    CHECK(Gamemodes::CurrentGamemode().gamemode == row.mode);
    CHECK(Players::All().size() == row.robots);
    // As the map appears the sound is still off; within the next second it reaches the volume the
    // player has set.
    CHECK(Mixer::volume == 0);
    game.Run(1);
    CHECK(Mixer::volume == UISettings::Current().soundVolume);
  }
}

TEST_CASE("the next map keeps the robots and adds no bots; one that is unknown leads to the menu") {
  TestGame game;
  BareMenu menu(game);
  StartMatch(game, {.map = "Rift", .bots = 3});
  // Half speed is set only to show that the next map puts time back to 1.
  NetworkManager::SetTimeScale(0.5f);
  game.Run(0.1f);
  CHECK(Clock::timeScale == 0.5f);
  // The room has to name the new map before it is loaded.
  RoomState::Set(&RoomState::Map, "Needles");
  menu.manager->LoadNextMap("Needles");
  game.Run(3);
  CHECK(BareMenu::IsOnMap("Needles"));
  CHECK(Players::All().size() == 4);
  CHECK(std::ranges::none_of(Scenes::AllOf<SoundSource>(), &SoundSource::doppler));
  CHECK(Clock::timeScale == 1);

  menu.manager->LoadNextMap("Startup");
  CHECK(game.RunUntil(BareMenu::IsShown, 1));
}

TEST_CASE("a battle royale is seen once the robot is there, also on the next map") {
  TestGame game;
  BareMenu menu(game);
  UISettings::Set("OFFLINE_GAMEMODE", 7);
  menu.manager->BotCount = 2;
  menu.manager->BotPractice("Rift");
  REQUIRE(game.RunUntil([] { return BareMenu::IsOnMap("Rift"); }, 4));
  // Looked at in the very frame in which the map is first seen, without running on, so the player
  // never faces a map without a robot.
  CHECK(Player::LocalPlayer->hasSpawned);

  RoomState::Set(&RoomState::Map, "Needles");
  menu.manager->LoadNextMap("Needles");
  REQUIRE(game.RunUntil([] { return BareMenu::IsOnMap("Needles"); }, 5));
  CHECK(Player::LocalPlayer->hasSpawned);
}

TEST_CASE("leaving at any moment of the way into a match ends in the menu, with nothing left of the match") {
  // The moments lie closest together between 0.67 and 0.72 s, so that leaving also hits the short
  // steps in between.
  for (const float seconds : {0.02f, 0.3f, 0.67f, 0.68f, 0.7f, 0.72f, 1.5f, 1.8f, 3.f}) {
    CAPTURE(seconds);
    TestGame game;
    BareMenu menu(game);
    menu.manager->BotPractice("Rift");
    game.Run(seconds);
    NetworkManager::LeaveRoomSafe();
    game.Run(2.5f);
    CHECK(BareMenu::IsShown());
    CHECK(!Scenes::Named("Rift"));
    CHECK(Players::All().empty());
  }
}

TEST_CASE("a map without a place for the robot doesn't keep the player behind the loading screen") {
  TestGame game;
  BareMenu menu(game);
  // Replaces the map by one that holds the match and nothing else, hence no place to spawn.
  game.Put("scenes/Rift", R"({"objects": [{"name": "Match", "from": "Match"}]})");
  menu.manager->BotCount = 0;
  menu.manager->BotPractice("Rift");
  game.Run(3);
  // The extra parentheses are needed because doctest can't take apart an expression with &&.
  CHECK((BareMenu::IsShown() && !RoomClient::InRoom()));
}

TEST_CASE("only a machine that is too slow for the wanted pace gets a simpler picture") {
  enum Wanted { Thirty, Sixty };
  const struct {
    Wanted wanted;
    float longestFrame, frameTime;
    // A steady 30 frames a second is too slow only if 60 are wanted. In the last row a single
    // frame of 60 s comes before a smooth run, and one such hitch must not lower the quality.
    GraphicsSetting quality;
  } rows[] = {{Sixty, 1 / 30.f, 1 / 30.f, GraphicsSetting::Low},
              {Thirty, 1 / 30.f, 1 / 30.f, GraphicsSetting::High},
              {Sixty, 60, 1 / 60.f, GraphicsSetting::High}};
  for (const auto& row : rows) {
    OfflineMatch match;
    // The setting is an index, so the order of the enum has to match it.
    UISettings::Set("TARGET_FPS_DROPDOWN", int(row.wanted));
    for (const float frameTime : {row.longestFrame, row.frameTime}) {
      match.frameTime = frameTime;
      // At least 12 s, and at least one whole frame where that frame is longer.
      match.Run(std::max(frameTime, 12.f));
    }
    CHECK(GraphicsSettings::CurrentGraphicsSetting() == row.quality);
  }
}

TEST_CASE("the mode decides how the player comes in") {
  const struct {
    Gamemode mode;
    bool choosesTeam, dropsIn;
  } rows[] = {{Gamemode::Conquest, true, false},
              {Gamemode::FFA, false, false},
              {Gamemode::BattleRoyale, false, true}};
  for (const auto& row : rows) {
    CAPTURE(row.mode);
    TestGame game;
    const Trackable listener;
    MatchOpening opening;
    // Subscribed before the start, or the announcement would be over before anybody listens.
    NetworkManager::gamePrepared.Subscribe(listener, [&](const MatchOpening& told) { opening = told; });
    // The stored team tells the two cases apart: where the player can't choose, they come in with
    // it, and where they can, they begin as Human.
    SavedLoadout::ChooseTeam(AlienTeam);
    StartMatch(game, {.gamemode = row.mode});
    CHECK(opening.choosesTeam == row.choosesTeam);
    CHECK(opening.dropsIn == row.dropsIn);
    CHECK(Player::LocalPlayer->team == (row.choosesTeam ? HumanTeam : AlienTeam));
  }
}
