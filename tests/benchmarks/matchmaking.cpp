/*
 * Takes the two stretches a player waits through: from the start to the menu, and from choosing a
 * map until the loading screen has gone. The second is given both as work and as time that passes
 * on the game's clock.
 */
#include <cstdio>

#include "base/clock.h"
#include "benchmarks/benchmark.h"
#include "matchmaking/network_manager.h"
#include "objects/scene.h"
#include "support/test_game.h"

// Without drawing. What a player waits for is at most the sum of both figures.
BENCHMARK(way_into_match) {
  const auto openMenu = [](TestGame& game) {
    game.Load("Startup");
    game.RunUntil([] { return Scenes::Active().name == "Main"; }, 1);
  };
  const double toMenu = LeastMilliseconds(3, [&] {
    TestGame game;
    openMenu(game);
  });
  std::printf("%-12s %6.0f ms of work\n", "the menu", toMenu);

  for (const char* map : {"NEWMARS", "MarsBase", "Needles"}) {
    TestGame game;
    openMenu(game);
    const double chosenAt = Clock::Unscaled();
    const double work = LeastMilliseconds(1, [&] {
      NetworkManager::Instance->BotPractice(map);
      // Some time passes before the first look, so that a loading screen not yet up is not taken
      // for one that has gone.
      game.Run(0.1f);
      game.RunUntil([] { return !NetworkManager::Instance->gameLoadingScreenShowing; }, 10);
    });
    std::printf("%-12s %6.0f ms of work, %.2f s of set waits\n", map, work, Clock::Unscaled() - chosenAt);
  }
}
