#include <cstdio>

#include "benchmarks/benchmark.h"
#include "benchmarks/frame_cost.h"
#include "items/item_pickup.h"
#include "picture/quality.h"
#include "picture/render/renderer.h"
#include "support/pictures.h"
#include "support/test_match.h"

// A frame of a battle royale, with all that was spread over the map and without.
BENCHMARK(lying_items) {
  constexpr int Runs = 60;
  DrawOnAllCores();
  TestGame game;
  const TestDisplay display(1280, 720);
  Quality::current = Quality::Of(QualityLevel::Low);
  StartMatch(game, {.map = "Leviathan", .gamemode = Gamemode::BattleRoyale, .bots = 1});
  SpawnIn(game);
  game.Run(8);  // all have arrived and lie
  const auto& items = ItemPickup::Instance->droppedItems;
  for (int round = 0; round < 2; round++) {
    const FrameCost cost = FrameCost::LeastOf(Runs, [&] {
      game.Run(game.frameTime);
      Renderer::WaitForCard();
    });
    std::printf("  %zu items: %s; %d calls\n", items.size(), cost.Told().c_str(), Renderer::calls);
    ItemPickup::Instance->DespawnAll();
    game.Run(1);
  }
}
