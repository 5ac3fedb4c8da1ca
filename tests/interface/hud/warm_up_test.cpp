/*
 * Checks that what a game draws has been prepared under its loading screen, and when that
 * preparing runs. FirstDraws gathers what is drawn in a new way, and Take hands this over, so the
 * tests call it once to drop what came before and again after the part that matters. The fixture
 * runs coarse frames of 0.1 seconds at low quality.
 */
#include <doctest/doctest.h>

#include "catalogue/weapon.h"
#include "input/pilot.h"
#include "picture/gl/shader_warm_up.h"
#include "picture/quality.h"
#include "picture/render/renderer.h"
#include "picture/surroundings.h"
#include "support/pictures.h"
#include "support/test_fight.h"
#include "support/test_garage.h"

namespace {
struct WatchedGame {
  WatchedGame() {
    game.frameTime = 0.1f;
    Quality::current = Quality::Of(QualityLevel::Low);
  }
  // Members are made in this order and taken down in reverse, so firstDraws comes after the game
  // and the display and goes before them.
  TestGame game;
  const TestDisplay display{320, 180};
  FirstDraws firstDraws;
};
}  // namespace

TEST_CASE_FIXTURE(WatchedGame, "a match draws in no way that its loading screen has not prepared") {
  StartMatch(game, {.map = "NEWMARS", .gamemode = Gamemode::Conquest, .bots = 3});
  game.Run(2 * game.frameTime);  // the last ones under the loading screen
  firstDraws.Take();

  Player& me = SpawnForFight(game);
  Player& enemy = *me.enemyList[0];
  PutAt(enemy, me.Object().World() * Pose{{2, 1, 14}});
  // Its range of 60 takes in the enemy 14 ahead, so the fight is drawn with one more light.
  me.Object().Add<Lamp>().range = 60;
  for (const WeaponType gun : {WeaponType::MachineGun, WeaponType::Sniper}) {
    me.playerCustomization->SetCustomization(PlayerCustomizables::Get(gun), 0);
    FeedFrame({{InputEvent::KeyDown, Key::Mouse0}});
    game.Run(1.5f);
    FeedFrame({{InputEvent::KeyUp, Key::Mouse0}});
  }
  Pilot::Current().ToggleAiming();
  game.Run(1);
  // First the enemy falls, then the player, and the frames in between and after draw what follows
  // either death.
  Destroy(enemy, me);
  game.Run(2);
  Destroy(me, *me.enemyList[1]);
  game.Run(6);
  CHECK(firstDraws.Take() == "");
}

TEST_CASE_FIXTURE(WatchedGame,
                  "the loading screen doesn't wait for shaders, but the first frame without it does") {
  game.Load("Main");
  game.Run(game.frameTime);
  NetworkManager::Instance->BotPractice("NEWMARS");
  REQUIRE(game.RunUntil(ShaderWarmUp::IsRunning, 1));
  // Nothing is drawn as long as the preparing runs.
  CHECK(Renderer::triangles == 0);

  NetworkManager::LeaveToMainMenu();
  REQUIRE(game.RunUntil([] { return !NetworkManager::Instance->gameLoadingScreenShowing; }, 1));
  // One frame past the loading screen, the preparing must be over and the scene drawn.
  game.Run(game.frameTime);
  CHECK_FALSE(ShaderWarmUp::IsRunning());
  CHECK(Renderer::triangles > 0);
}

TEST_CASE_FIXTURE(WatchedGame, "the garage opens without preparing what it may never draw") {
  game.Load("Main");
  game.Run(game.frameTime);
  // Drops what the menu drew, so that only the garage is judged.
  firstDraws.Take();
  OpenGarage(game);
  CHECK(firstDraws.Take().find("planet") == std::string::npos);  // a material that only a few effects wear
}
