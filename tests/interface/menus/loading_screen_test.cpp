#include "base/text.h"
#include "hud/hud_look.h"
#include "menus/loading/map_picture.h"
#include "support/screen.h"
#include "support/test_menu.h"

TEST_CASE("the loading screen names the map, counts up, and is gone once the robot is there") {
  TestGame game;
  game.Load("Main");
  NetworkManager& manager = NetworkManager::Open();
  manager.BotPractice("Rift");
  game.Run(0.5f);
  CHECK(Upper(TextAt("Safe/Name")) == "THE RIFT");
  CHECK(!IsOnScreen("Safe/Hardcore"));
  CHECK(TextAt("Safe/Goal") == "Conquest · Hold more points than the other side.");
  std::set<float> stages;
  REQUIRE(game.RunUntil(
      [&] {
        stages.insert(manager.levelLoadingProgress);
        return BareMenu::IsOnMap("Rift");
      },
      3));
  CHECK(stages.size() > 5);  // the map alone has several
  CHECK(TextAt("Safe/Percentage") == "100%");
  game.Run(0.5f);
  CHECK(!IsOnScreen("Safe/Name"));
}

TEST_CASE("every map and each side has its picture") {
  TestGame game;
  for (const MapDescription& map : Gamemodes::Maps()) CHECK_MESSAGE(PictureOfMap(map.name), map.name);
  for (const int side : {HumanTeam, AlienTeam}) CHECK_MESSAGE(PictureOfMap(TeamIcon(side)), side);
}
